#pragma once

#include "CBox.h"

// What a decoder has to know before the first sample.
namespace mp4 {

using ByteArray = std::vector<uint8_t>;

// MPEG-4 video and MPEG audio.
class CESDBox final : public CBox
{
public:
    CESDBox(const BoxStyle &style, uint32_t entryType) : CBox(code("esds"), style), m_entryType(entryType) {}
    int PackBoxData(BoxWriter &out) override;

    ByteArray decoderConfig;
    uint32_t averageBitRate = 0;

private:
    const uint32_t m_entryType; // "mp4v", "mp4a" or "mp3a"
};

// H.264. The type is "avcC", or "mvcC" for the configuration of a second view.
class CAVCConfigurationBox final : public CBox
{
public:
    using CBox::CBox;
    int PackBoxData(BoxWriter &out) override;

    std::vector<ByteArray> sequenceSets, pictureSets;
};

// H.265.
class CHEVCConfigurationBox final : public CBox
{
public:
    explicit CHEVCConfigurationBox(const BoxStyle &style) : CBox(code("hvcC"), style) {}
    int PackBoxData(BoxWriter &out) override;
    bool hasSet(int type) const; // a media::NalType

    std::vector<ByteArray> parameterSets;
};

class CH263SpecificBox final : public CBox
{
public:
    explicit CH263SpecificBox(const BoxStyle &style) : CBox(code("d263"), style) {}
    int PackBoxData(BoxWriter &out) override;
};

class CAMRSpecificBox final : public CBox
{
public:
    explicit CAMRSpecificBox(const BoxStyle &style) : CBox(code("damr"), style) {}
    int PackBoxData(BoxWriter &out) override;

    uint16_t modeSet = 0x80;
};

} // namespace mp4
