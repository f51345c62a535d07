/*
 * Writes the boxes that carry a decoder's configuration, from fields that others fill before
 * packing. The H.264 and H.265 boxes refuse to be written without the parameter sets they need,
 * and they do so before any output, so a failure leaves no half box. The "esds" box nests
 * descriptors, each with its length in front.
 */
#include "CodecBoxes.h"

#include "PackerError.h"

#include <PlatformMedia/AnnexB.h>

#include <algorithm>

namespace mp4 {
namespace {

// Its length takes four bytes of seven bits.
void writeDescriptor(BoxWriter &out, uint8_t tag, const BoxWriter &content)
{
    // The content has to be complete before its length can be written. The top bit says that
    // another length byte follows: a size of 300 becomes 80 80 82 2C.
    const size_t size = content.data().size();
    out.u8(tag).u8(uint8_t(size >> 21 | 0x80)).u8(uint8_t(size >> 14 | 0x80)).u8(uint8_t(size >> 7 | 0x80));
    out.u8(size & 0x7F).bytes(content.data());
}

void writeSets(BoxWriter &out, const std::vector<ByteArray> &sets)
{
    for (const ByteArray &set : sets)
        out.u16(uint16_t(set.size())).bytes(set);
}

int hevcType(const ByteArray &unit)
{
    return media::NalUnit{unit.data(), unit.size()}.type(media::Hevc);
}

} // namespace

int CESDBox::PackBoxData(BoxWriter &out)
{
    const bool isVideo = m_entryType == code("mp4v"), isMp3 = m_entryType == code("mp3a");
    // MSNV files get fixed rates, whatever finish has measured.
    const uint32_t bitRate = !m_style.isMsnv ? averageBitRate : isVideo ? 768000 : 64000;

    BoxWriter decoderInfo, decoder, syncLayer, stream;
    decoderInfo.bytes(decoderConfig);
    decoder.u8(isVideo ? 0x20 : isMp3 ? 0x69 : 0x40).u8(isVideo ? 0x11 : 0x15).zeros(3).u32(bitRate).u32(bitRate);
    writeDescriptor(decoder, 5, decoderInfo);
    syncLayer.u8(2);
    stream.u16(isVideo ? 1 : isMp3 ? 3 : 2).u8(0x1F);
    writeDescriptor(stream, 4, decoder);
    writeDescriptor(stream, 6, syncLayer);
    out.box(m_type, [&] {
        out.u32(0);
        writeDescriptor(out, 3, stream);
    });
    return 0;
}

int CAVCConfigurationBox::PackBoxData(BoxWriter &out)
{
    // Four bytes are the least the first sequence set needs, since bytes 1 to 3 are copied below.
    if (sequenceSets.empty() || sequenceSets[0].size() < 4 || pictureSets.empty())
        return InvalidArgument;
    out.box(m_type, [&] {
        // Profile and level are in the three bytes behind the unit's header.
        out.u8(1).bytes(&sequenceSets[0][1], 3).u8(0xFF);
        // The count sits in the low five bits under three set bits: one set gives 0xE1.
        out.u8(uint8_t(0xE0 | sequenceSets.size()));
        writeSets(out, sequenceSets);
        out.u8(uint8_t(pictureSets.size()));
        writeSets(out, pictureSets);
    });
    return 0;
}

bool CHEVCConfigurationBox::hasSet(int type) const
{
    return std::any_of(parameterSets.begin(), parameterSets.end(), [=](auto &set) { return hevcType(set) == type; });
}

int CHEVCConfigurationBox::PackBoxData(BoxWriter &out)
{
    if (!hasSet(media::HevcSps))
        return InvalidArgument;
    out.box(m_type, [&] {
        // Players take profile, tier and level from the sequence parameter set.
        out.u8(1).zeros(12).u16(0xF000).u8(0xFC).u8(0xFC).u8(0xF8).u8(0xF8).u16(0).u8(3);
        out.u8(uint8_t(parameterSets.size()));
        // Each set forms an array of its own with a count of 1. The top bit marks the array as
        // complete, so a sequence set, type 33, begins with 0xA1.
        for (const ByteArray &set : parameterSets)
            out.u8(uint8_t(0x80 | hevcType(set))).u16(1).u16(uint16_t(set.size())).bytes(set);
    });
    return 0;
}

int CH263SpecificBox::PackBoxData(BoxWriter &out)
{
    out.box(m_type, [&] { out.text("none").u8(0).u8(0x46).u8(0); });
    return 0;
}

int CAMRSpecificBox::PackBoxData(BoxWriter &out)
{
    out.box(m_type, [&] { out.text("none").u8(0).u16(modeSet).u8(0).u8(1); });
    return 0;
}

} // namespace mp4
