/*
 * Declares the boxes that describe a movie, from the file type down to the media of a track. They
 * split into containers, which group other boxes, and leaves, which write their own contents in
 * PackBoxData. A container that overrides InitBoxData receives the track's handler and entry type
 * there, which is how the choice between video and sound travels down to the sample table. The
 * public fields of the leaves are plain values with defaults, so whoever builds the movie fills
 * them in before packing.
 */
#pragma once

#include "CBox.h"

// The boxes of a movie and its tracks, down to the sample table.
namespace mp4 {

class CSampleTableBox;

class CFileTypeBox final : public CBox
{
public:
    static constexpr int maxBrandCount = 100;

    explicit CFileTypeBox(const BoxStyle &style);
    // Leaves the brands as they are when `count` is negative.
    void SetFileType(uint32_t majorBrand, uint32_t minorVersion, const uint32_t *brands, int count);
    int PackBoxData(BoxWriter &out) override;

private:
    // The file has this brand unless SetFileType says otherwise.
    uint32_t m_majorBrand = code("isom");
    uint32_t m_minorVersion = 0;
    std::vector<uint32_t> m_brands;
};

class CMovieBox final : public CContainerBox
{
public:
    explicit CMovieBox(const BoxStyle &style) : CContainerBox(code("moov"), style) {}
};

class CMovieHeaderBox final : public CBox
{
public:
    explicit CMovieHeaderBox(const BoxStyle &style) : CBox(code("mvhd"), style) {}
    int PackBoxData(BoxWriter &out) override;

    // Ticks in a second for `duration`: at 90000, a movie of 10 s lasts 900000 ticks, and 32 bits
    // are enough for about 13 hours.
    uint32_t timescale = 90000;
    uint32_t duration = 0;
};

class CTrackHeaderBox final : public CBox
{
public:
    explicit CTrackHeaderBox(const BoxStyle &style) : CBox(code("tkhd"), style) {}
    int PackBoxData(BoxWriter &out) override;

    uint32_t trackId = 1; // 1 for video, 2 for sound
    uint32_t duration = 0;
    uint32_t width = 0;
    uint32_t height = 0;
};

// An edit list: an empty time, then the media.
class CEditBox final : public CBox
{
public:
    explicit CEditBox(const BoxStyle &style) : CBox(code("edts"), style) {}
    int PackBoxData(BoxWriter &out) override;

    uint32_t emptyDuration = 0;
    uint32_t mediaDuration = 0;
};

class CMediaBox final : public CContainerBox
{
public:
    explicit CMediaBox(const BoxStyle &style) : CContainerBox(code("mdia"), style) {}
    int InitBoxData(uint32_t handler, uint32_t entryType) override;
    // Returns a reference, so it has no way to report a missing table: call it after InitBoxData.
    CSampleTableBox &sampleTable() const;
};

class CMediaHeaderBox final : public CBox
{
public:
    explicit CMediaHeaderBox(const BoxStyle &style) : CBox(code("mdhd"), style) {}
    int PackBoxData(BoxWriter &out) override;

    // The media's own ticks in a second, which may differ from those of the movie header. It has
    // to be set, as 0 gives `duration` no meaning.
    uint32_t timescale = 0;
    uint64_t duration = 0;
};

class CHandlerBox final : public CBox
{
public:
    CHandlerBox(const BoxStyle &style, uint32_t handler) : CBox(code("hdlr"), style), m_handler(handler) {}
    int PackBoxData(BoxWriter &out) override;

private:
    const uint32_t m_handler;
};

class CMediaInfoBox final : public CContainerBox
{
public:
    explicit CMediaInfoBox(const BoxStyle &style) : CContainerBox(code("minf"), style) {}
    int InitBoxData(uint32_t handler, uint32_t entryType) override;
};

class CVideoMediaHeaderBox final : public CBox
{
public:
    explicit CVideoMediaHeaderBox(const BoxStyle &style) : CBox(code("vmhd"), style) {}
    int PackBoxData(BoxWriter &out) override;
};

class CSoundMediaHeaderBox final : public CBox
{
public:
    explicit CSoundMediaHeaderBox(const BoxStyle &style) : CBox(code("smhd"), style) {}
    int PackBoxData(BoxWriter &out) override;
};

class CDataInfoBox final : public CContainerBox
{
public:
    explicit CDataInfoBox(const BoxStyle &style) : CContainerBox(code("dinf"), style) {}
    int InitBoxData(uint32_t handler, uint32_t entryType) override;
};

// Says that the media lie in the same file.
class CDataReferenceBox final : public CBox
{
public:
    explicit CDataReferenceBox(const BoxStyle &style) : CBox(code("dref"), style) {}
    int PackBoxData(BoxWriter &out) override;
};

} // namespace mp4
