/*
 * Builds and writes the "stsd" box with its single entry, which tells a decoder how to read a
 * track's samples. InitBoxData checks the type of entry and adds the child box that its codec
 * needs; the caller then fills in that child and the public format fields. PackBoxData writes the
 * fields for sound or video first and the children behind them, inside the entry. ADPCM sound has
 * no child: its format goes into a "wave" box that is written by hand.
 */
#include "SampleDescription.h"

#include "PackerError.h"

namespace mp4 {
namespace {

enum class EntryKind { Unknown, Sound, Video };

// A type that is missing here is refused by InitBoxData, so a new codec has to be added to this
// list first.
EntryKind kindOf(uint32_t entryType)
{
    switch (entryType) {
    case code("alaw"):
    case code("raw "):
    case code("sowt"):
    case code("twos"):
    case code("ulaw"):
    case code("mp4a"):
    case code("mp3a"):
    case code("samr"):
    case imaAdpcm:
    case msAdpcm:
        return EntryKind::Sound;
    case code("avc1"):
    case code("hvc1"):
    case code("mp4v"):
    case code("s263"):
    case code("jpeg"):
        return EntryKind::Video;
    default:
        return EntryKind::Unknown;
    }
}

bool isAdpcm(uint32_t entryType)
{
    return entryType == imaAdpcm || entryType == msAdpcm;
}

constexpr uint8_t entryUuid[] = {0x6B, 0x68, 0x40, 0xF2, 0x5F, 0x24, 0x4F, 0xC5,
                                 0xBA, 0x39, 0xA5, 0x1B, 0xCF, 0x03, 0x23, 0xF3};

} // namespace

CSampleDescriptionBox::CSampleDescriptionBox(const BoxStyle &style, uint32_t entryType)
    : CContainerBox(code("stsd"), style), m_entryType(entryType)
{
}

int CSampleDescriptionBox::InitBoxData(uint32_t handler, uint32_t entryType)
{
    // Checked ahead of the rest, so that an unknown type leaves no children behind.
    if (kindOf(entryType) == EntryKind::Unknown)
        return UnknownEntryType;
    if (entryType == code("mp4a") || entryType == code("mp3a") || entryType == code("mp4v")) {
        esds = &AddChild(std::make_unique<CESDBox>(m_style, entryType));
    } else if (entryType == code("samr")) {
        damr = &AddChild(std::make_unique<CAMRSpecificBox>(m_style));
    } else if (entryType == code("s263")) {
        AddChild(std::make_unique<CH263SpecificBox>(m_style));
    } else if (entryType == code("hvc1")) {
        hvcC = &AddChild(std::make_unique<CHEVCConfigurationBox>(m_style));
    } else if (entryType == code("avc1")) {
        // A multi-view track gets both boxes; otherwise mvcC stays null.
        if (m_style.isMultiView)
            mvcC = &AddChild(std::make_unique<CAVCConfigurationBox>(code("mvcC"), m_style));
        avcC = &AddChild(std::make_unique<CAVCConfigurationBox>(code("avcC"), m_style));
    }
    return CContainerBox::InitBoxData(handler, entryType);
}

int CSampleDescriptionBox::PackBoxData(BoxWriter &out)
{
    int result = 0;
    out.box(m_type, [&] {
        out.u32(0).u32(1);
        // MP3 is stored under the name of MPEG-4 sound. "mp3a" is only used inside the program, to
        // tell the two apart.
        out.box(m_entryType == code("mp3a") ? code("mp4a") : m_entryType, [&] {
            out.u32(0).u32(1); // reserved, and the media's place: this file
            if (kindOf(m_entryType) == EntryKind::Sound)
                writeAudioEntry(out);
            else
                writeVideoEntry(out);
            // The lambda returns nothing, so the children's result leaves through the captured
            // variable.
            result = PackChildren(out);
            if (m_entryType == code("avc1") || m_entryType == code("mp4v"))
                out.box(code("uuid"), [&] { out.bytes(entryUuid, sizeof entryUuid).u32(0); });
        });
    });
    return result;
}

void CSampleDescriptionBox::writeAudioEntry(BoxWriter &out) const
{
    const bool hasBlocks = isAdpcm(m_entryType);
    const bool isMpeg = m_entryType == code("mp4a") || m_entryType == code("mp3a");
    const uint32_t adpcmRate = adpcm.sampleRate ? adpcm.sampleRate : 48000;
    const uint16_t channels = hasBlocks ? adpcm.channels : audio.channels;
    const uint16_t sampleSize = hasBlocks ? 0 : audio.sampleSize;

    // ADPCM uses version 1 of the entry, which promises the four extra numbers written below; the
    // others use version 0.
    out.u16(hasBlocks).u16(0).u32(0); // the entry's version
    out.u16(channels ? channels : 2).u16(sampleSize ? sampleSize : 16);
    out.u32(isMpeg ? 0xFFFE0000 : m_entryType == imaAdpcm ? 0xFFFF0000 : 0);
    // The field is 16.16. `audio.sampleRate` already has that form, while the ADPCM rate is in Hz
    // and has to be below 65536 to survive the shift.
    out.u32(hasBlocks ? adpcmRate << 16 : audio.sampleRate);
    if (!hasBlocks)
        return;

    // Samples and bytes in a block for one channel, bytes for all channels, bytes in a decoded
    // sample. Stereo blocks of 2048 bytes give 1024 and 2048.
    out.u32(adpcm.samplesPerBlock).u32(adpcm.blockAlign / (channels ? channels : 2)).u32(adpcm.blockAlign).u32(2);
    out.box(code("wave"), [&] {
        out.box(code("frma"), [&] { out.u32(m_entryType); });
        out.box(m_entryType, [&] { writeAdpcmFormat(out); });
        // An empty box of type 0 ends the list in "wave".
        out.u32(8).u32(0);
    });
}

void CSampleDescriptionBox::writeAdpcmFormat(BoxWriter &out) const
{
    // A wave format header, hence little-endian. The low half of the entry type is the format's
    // tag: 0x11 for IMA, 2 for MS ADPCM.
    out.littleEndian16(m_entryType & 0xFFFF).littleEndian16(adpcm.channels).littleEndian32(adpcm.sampleRate);
    out.littleEndian32(adpcm.bytesPerSecond).littleEndian16(adpcm.blockAlign).littleEndian16(adpcm.bitsPerSample);
    // `extraSize` is written as given and has to count the bytes behind it: 2 for IMA, 32 for MS
    // ADPCM with 7 pairs.
    out.littleEndian16(adpcm.extraSize).littleEndian16(adpcm.samplesPerBlock);
    if (m_entryType != msAdpcm)
        return;
    out.littleEndian16(uint16_t(adpcm.coefficients.size() / 2));
    for (const uint16_t coefficient : adpcm.coefficients)
        out.littleEndian16(coefficient);
}

// Both styles fill the same space, which keeps the later fields in place: 4 + 4 + 4 = 12 bytes
// here, and 1 + 4 + 27 = 32 for the compressor.
void CSampleDescriptionBox::writeVideoEntry(BoxWriter &out) const
{
    out.u32(0);
    if (m_style.isMsnv)
        out.text("FFMP").u32(0x200).u32(0x200);
    else
        out.zeros(12);
    out.u16(video.width).u16(video.height).u32(0x480000).u32(0x480000).u32(0); // 72 dpi
    out.u16(1);                                                                // frames in a sample
    // The name of the compressor, with its length in front.
    if (m_style.isMsnv)
        out.u8(4).text("xvid").zeros(27);
    else
        out.zeros(32);
    out.u16(0x18).u16(0xFFFF); // 24 bits a pixel, no colour table
}

} // namespace mp4
