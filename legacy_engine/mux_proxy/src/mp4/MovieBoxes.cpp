/*
 * Writes the file type box and the header boxes of movie, track and media. The container boxes add
 * their children in InitBoxData and then call the base method; the plain boxes only turn their
 * fields into bytes in PackBoxData. Durations, sizes and ids are therefore read at packing time
 * and have to be set by then.
 */
#include "MovieBoxes.h"

#include "SampleTables.h"

#include <algorithm>
#include <ctime>

namespace mp4 {
namespace {

// The number 1 in 16.16 fixed point.
constexpr uint32_t fixedOne = 0x10000;

// Seconds since 1904.
uint32_t currentTime(const BoxStyle &style)
{
    constexpr int64_t from1904To1970 = 2082844800;
    const time_t now = std::time(nullptr);
    tm local{};
    if (style.options & BoxStyle::LocalTime)
        localtime_r(&now, &local);
    // The offset from UTC is 0 unless LocalTime had it filled in.
    return uint32_t(from1904To1970 + now + local.tm_gmtoff);
}

void writeMatrix(BoxWriter &out)
{
    // The identity matrix, nine values row by row. The last one has 30 fraction bits instead of
    // 16, so its 1 is 0x40000000.
    out.u32(fixedOne).zeros(12).u32(fixedOne).zeros(12).u32(0x40000000);
}

} // namespace

CFileTypeBox::CFileTypeBox(const BoxStyle &style) : CBox(code("ftyp"), style)
{
    // The order of the tests decides when several options are set: QuickTime goes before
    // LocalTime, and that before FrontLayout.
    if (style.options & BoxStyle::QuickTime) {
        m_majorBrand = code("qt  ");
        m_brands = {m_majorBrand, 0};
    } else if (style.options & BoxStyle::LocalTime) {
        m_majorBrand = code("mp42");
        m_brands = {m_majorBrand, code("avc1")};
    } else if (style.options & BoxStyle::FrontLayout) {
        m_majorBrand = code("3gr6");
        m_brands = {m_majorBrand, code("isom")};
    } else {
        m_minorVersion = 0x200;
        m_brands = {m_majorBrand, code("iso2")};
    }
}

void CFileTypeBox::SetFileType(uint32_t majorBrand, uint32_t minorVersion, const uint32_t *brands, int count)
{
    m_majorBrand = majorBrand ? majorBrand : code("3gp4");
    m_minorVersion = minorVersion;
    // A negative count keeps the brands chosen by the constructor, 0 removes them, and those
    // beyond maxBrandCount are dropped.
    if (count >= 0)
        m_brands.assign(brands, brands + std::min(count, maxBrandCount));
}

int CFileTypeBox::PackBoxData(BoxWriter &out)
{
    out.box(m_type, [&] {
        // MSNV files have a fixed content, so brands given to SetFileType do not show there.
        if (m_style.isMsnv)
            out.text("MSNV").u32(0x0100002C).text("MSNVisommp42");
        else
            out.u32(m_majorBrand).u32(m_minorVersion).table(m_brands);
    });
    return 0;
}

int CMovieHeaderBox::PackBoxData(BoxWriter &out)
{
    out.box(m_type, [&] {
        const uint32_t now = currentTime(m_style);
        out.u32(0).u32(now).u32(now).u32(timescale).u32(duration);
        out.u32(fixedOne).u16(0x100).zeros(10); // normal rate and volume
        writeMatrix(out);
        // Tracks use the ids 1 and 2, so 3 is the next free one even if a track is left out.
        out.zeros(24).u32(3); // the next track's id
    });
    return 0;
}

int CTrackHeaderBox::PackBoxData(BoxWriter &out)
{
    out.box(m_type, [&] {
        const uint32_t now = currentTime(m_style);
        out.u32(0xF).u32(now).u32(now).u32(trackId).u32(0).u32(duration).zeros(12);
        // The upper 16 bits are the volume in 8.8 fixed point, 1.0 for the audio track; the lower
        // ones are reserved.
        out.u32(trackId == 2 ? 0x1000000 : 0); // the volume
        writeMatrix(out);
        // 16.16 fixed point again: a width of 640 becomes 0x2800000.
        out.u32(width * fixedOne).u32(height * fixedOne);
    });
    return 0;
}

int CEditBox::PackBoxData(BoxWriter &out)
{
    out.box(m_type, [&] {
        out.box(code("elst"), [&] {
            out.u32(0).u32(2);
            // A media time of -1 makes this an empty edit, which delays the track by
            // emptyDuration. The entry after it then plays the media from its beginning.
            out.u32(emptyDuration).u32(UINT32_MAX).u32(fixedOne);
            out.u32(mediaDuration).u32(0).u32(fixedOne);
        });
    });
    return 0;
}

int CMediaBox::InitBoxData(uint32_t handler, uint32_t entryType)
{
    AddChild(std::make_unique<CMediaInfoBox>(m_style));
    AddChild(std::make_unique<CHandlerBox>(m_style, handler));
    AddChild(std::make_unique<CMediaHeaderBox>(m_style));
    return CContainerBox::InitBoxData(handler, entryType);
}

CSampleTableBox &CMediaBox::sampleTable() const
{
    // Valid only after InitBoxData, since neither lookup is tested for null.
    const auto &info = static_cast<const CMediaInfoBox &>(*FindChild(nullptr, code("minf")));
    return static_cast<CSampleTableBox &>(*info.FindChild(nullptr, code("stbl")));
}

int CMediaHeaderBox::PackBoxData(BoxWriter &out)
{
    out.box(m_type, [&] {
        const uint32_t now = currentTime(m_style);
        // At 90000 ticks a second, 32 bits last for about 13 hours. Beyond that, version 1 stores
        // the times and the duration in 64 bits.
        if (duration <= UINT32_MAX)
            out.u32(0).u32(now).u32(now).u32(timescale).u32(uint32_t(duration)).u32(0);
        else // the box's version 1
            out.u32(0x1000000).u64(now).u64(now).u32(timescale).u64(duration).u32(0);
    });
    return 0;
}

int CHandlerBox::PackBoxData(BoxWriter &out)
{
    out.box(m_type, [&] {
        // The name is written with its length in front, 12 for both names. Any handler but "vide"
        // counts as sound.
        const std::string name = m_handler == code("vide") ? "VideoHandler" : "SoundHandler";
        out.u32(0).u32(0).u32(m_handler).zeros(12).u8(uint8_t(name.size())).text(name);
    });
    return 0;
}

int CMediaInfoBox::InitBoxData(uint32_t handler, uint32_t entryType)
{
    AddChild(std::make_unique<CSampleTableBox>(m_style));
    AddChild(std::make_unique<CDataInfoBox>(m_style));
    // The media header has to match the handler, as a player expects "vide" tracks to have the
    // video one.
    if (handler == code("vide"))
        AddChild(std::make_unique<CVideoMediaHeaderBox>(m_style));
    else
        AddChild(std::make_unique<CSoundMediaHeaderBox>(m_style));
    return CContainerBox::InitBoxData(handler, entryType);
}

int CVideoMediaHeaderBox::PackBoxData(BoxWriter &out)
{
    out.box(m_type, [&] { out.u32(1).zeros(8); });
    return 0;
}

int CSoundMediaHeaderBox::PackBoxData(BoxWriter &out)
{
    out.box(m_type, [&] { out.zeros(8); });
    return 0;
}

int CDataInfoBox::InitBoxData(uint32_t handler, uint32_t entryType)
{
    AddChild(std::make_unique<CDataReferenceBox>(m_style));
    return CContainerBox::InitBoxData(handler, entryType);
}

int CDataReferenceBox::PackBoxData(BoxWriter &out)
{
    out.box(m_type, [&] {
        out.u32(0).u32(1);
        // The flag 1 says that the samples are in this same file, so no address follows.
        out.box(code("url "), [&] { out.u32(1); });
    });
    return 0;
}

} // namespace mp4
