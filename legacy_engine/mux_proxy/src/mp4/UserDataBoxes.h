#pragma once

#include "CBox.h"

// Descriptions of the recording for people and for certain players.
namespace mp4 {

struct CameraInfo
{
    int width = 0;
    int height = 0;
    float frameRate = 0;
};

class CUserDataBox final : public CContainerBox
{
public:
    explicit CUserDataBox(const BoxStyle &style) : CContainerBox(code("udta"), style) {}
};

class CCopyrightBox final : public CBox
{
public:
    CCopyrightBox(const BoxStyle &style, std::string text) : CBox(code("cprt"), style), m_text(std::move(text)) {}
    int PackBoxData(BoxWriter &out) override;

private:
    const std::string m_text;
};

// What a video camera leaves in its movies.
class CUDTA_CAMERA final : public CBox
{
public:
    CUDTA_CAMERA(const BoxStyle &style, const CameraInfo &info) : CBox(code("udta"), style), m_info(info) {}
    int PackBoxData(BoxWriter &out) override;

private:
    const CameraInfo m_info;
};

// What a still camera leaves in its movies. It needs a copyright text.
class CUDAT_STILLCAM final : public CBox
{
public:
    CUDAT_STILLCAM(const BoxStyle &style, const CameraInfo &info, std::string copyright)
        : CBox(code("udta"), style), m_info(info), m_copyright(std::move(copyright))
    {
    }
    int PackBoxData(BoxWriter &out) override;

private:
    const CameraInfo m_info;
    const std::string m_copyright;
};

// The profile of a file for MSNV players; it lies ahead of the media.
class CUuidBox final : public CBox
{
public:
    explicit CUuidBox(const BoxStyle &style) : CBox(code("uuid"), style) {}
    int PackBoxData(BoxWriter &out) override;

    bool isSlow = false; // below 20 pictures a second
};

// Encoder, title and date for MSNV players.
class CMovieUuidBox final : public CBox
{
public:
    CMovieUuidBox(const BoxStyle &style, std::string title) : CBox(code("uuid"), style), m_title(std::move(title)) {}
    int PackBoxData(BoxWriter &out) override;

private:
    const std::string m_title;
};

class CTrackUuidBox final : public CBox
{
public:
    explicit CTrackUuidBox(const BoxStyle &style) : CBox(code("uuid"), style) {}
    int PackBoxData(BoxWriter &out) override;
};

} // namespace mp4
