/*
 * Fills a track's sample description from the samples themselves. CaptureFirstSample handles the
 * formats whose configuration comes with the first sample or from the audio parameters, while
 * ConvertAccessUnit goes through each H.264 or H.265 sample, moves parameter sets into the
 * description and rewrites the other units with lengths. Both write through the shared
 * description, and the picture size found in a sequence set replaces the configured one.
 */
#include "CodecCapture.h"

#include "../codecs/AdtsHeader.h"
#include "../codecs/HevcSets.h"
#include "../codecs/ParameterSets.h"
#include "PackerError.h"

#include <cstring>
#include <endian.h>

namespace mp4 {
namespace {

// Where the first picture begins, or the group of pictures around it.
int findMpeg4Picture(const uint8_t *data, int size)
{
    // Stops while four bytes are left, as the one behind the start code is read too. Without a
    // picture the result is the whole size, so all of the sample counts as headers.
    for (int i = 0; i + 4 <= size; ++i) {
        if (std::memcmp(data + i, "\0\0\1", 3) == 0 && (data[i + 3] == 0xB3 || data[i + 3] == 0xB6))
            return i;
    }
    return size;
}

ByteArray copyOf(const media::NalUnit &unit)
{
    return {unit.data, unit.data + unit.size};
}

} // namespace

int CodecCapture::CaptureFirstSample(const AudioParam &config, const uint8_t *data, int size)
{
    if (m_description.entryType() == code("mp4v")) {
        const int headerSize = findMpeg4Picture(data, size);
        if (headerSize > 0) // else the headers may have come as a sample of their own
            m_description.esds->decoderConfig.assign(data, data + headerSize);
        return headerSize;
    }
    // The frame type in bits 3 to 6 selects one bit of the mode set: a first byte of 0x3C holds
    // mode 7 and gives 0x80.
    if (m_description.entryType() == code("samr"))
        m_description.damr->modeSet = uint16_t(1 << (data[0] >> 3 & 15));
    if (m_description.entryType() != code("mp4a"))
        return 0;

    // With an ADTS header the configuration comes from the stream, and the header's size is
    // returned so that it can be cut off. Otherwise it is made from the caller's rate and
    // channels, and nothing is cut.
    const std::optional<AdtsHeader> header = ReadAdtsHeader(data, size_t(size));
    ByteArray &decoderConfig = m_description.esds->decoderConfig;
    decoderConfig =
        header ? header->config : media::makeAudioFormat(media::Aac, config.dwSampleRate, config.dwChannels).config;
    if (m_options & BoxStyle::LongAacConfig)
        decoderConfig.insert(decoderConfig.end(), {0x56, 0xE5, 0x00});
    return header ? header->size : 0;
}

int CodecCapture::ConvertAccessUnit(const uint8_t *data, int size, bool &isSync)
{
    if (!startCodeLength(data, size_t(size)))
        return NoStartCode;
    const bool isHevc = m_description.hvcC;
    bool hasSequenceSet = false, hasPictureSet = false;
    isSync = false;
    m_converted.clear();
    for (const media::NalUnit &unit : media::splitNalUnits(data, size_t(size))) {
        const int type = unit.type(isHevc ? media::Hevc : media::H264);
        // A unit that leaves the sample skips the sync test as well, so only sets that stay in the
        // sample count for it.
        if (isHevc ? captureHevc(unit, type) : captureAvc(unit, type))
            continue;
        if (isHevc) {
            hasSequenceSet |= type == media::HevcSps;
            hasPictureSet |= type == media::HevcPps;
            // The range from BLA to CRA includes the IDR types between them.
            isSync |= (type >= media::HevcBla && type <= media::HevcCra) || (hasSequenceSet && hasPictureSet);
        } else {
            isSync |= type == media::H264IdrSlice;
        }
        // The length is stored with its highest byte first: a unit of 5 bytes gets 00 00 00 05 in
        // front.
        const uint32_t unitSize = htobe32(uint32_t(unit.size));
        const auto *sizeBytes = reinterpret_cast<const uint8_t *>(&unitSize);
        m_converted.insert(m_converted.end(), sizeBytes, sizeBytes + sizeof unitSize);
        m_converted.insert(m_converted.end(), unit.data, unit.data + unit.size);
    }
    return 0;
}

// Returns whether the unit leaves the sample. "avcC" takes a set of each kind, "mvcC" also those of the second view.
bool CodecCapture::captureAvc(const media::NalUnit &unit, int type)
{
    const bool isSequenceSet = type == media::H264Sps || type == media::H264SubsetSps;
    if (!isSequenceSet && type != media::H264Pps)
        return (m_options & BoxStyle::SlicesOnly) && type != media::H264Slice && type != media::H264IdrSlice;
    // The boxes store a set's length in 16 bits, so a longer set stays in the sample.
    if (unit.size > UINT16_MAX)
        return false;

    CAVCConfigurationBox *const views = m_description.mvcC;
    auto &sets = isSequenceSet ? m_description.avcC->sequenceSets : m_description.avcC->pictureSets;
    std::vector<ByteArray> noSets;
    auto &viewSets = !views ? noSets : isSequenceSet ? views->sequenceSets : views->pictureSets;
    // With "mvcC", the first sequence set goes into both boxes and the subset set becomes the
    // second in "mvcC". Picture sets fill it up to two in the same way. Without "mvcC" nothing is
    // needed here, and the first set of each kind ends the search.
    const size_t neededForViews = !views ? 0 : type == media::H264Sps ? 1 : 2;
    if (!sets.empty() && viewSets.size() >= neededForViews)
        return m_dropsRepeatedSets && (!views || viewSets.size() >= 2);
    if (sets.empty())
        sets.push_back(copyOf(unit));
    if (viewSets.size() < neededForViews)
        viewSets.push_back(copyOf(unit));
    if (isSequenceSet && !m_hasSize) {
        takeSize(unit);
        // Keeps later sequence sets, such as that of the second view, from changing the size.
        m_hasSize = true;
    }
    return true;
}

bool CodecCapture::captureHevc(const media::NalUnit &unit, int type)
{
    if (!unit.isParameterSet(media::Hevc) || unit.size > UINT16_MAX)
        return false;
    if (type == media::HevcSps && !m_hasSize)
        takeSize(unit);
    // The first set of each type goes into the box; a later one stays in the sample.
    if (m_description.hvcC->hasSet(type))
        return false;
    m_description.hvcC->parameterSets.push_back(copyOf(unit));
    return true;
}

void CodecCapture::takeSize(const media::NalUnit &sequenceSet)
{
    std::optional<SpsInfo> info;
    if (m_description.hvcC)
        info = ParseHevcSps(sequenceSet);
    else
        info = ParseAvcSps(sequenceSet);
    // A set that cannot be parsed leaves the size that configure has given.
    if (!info)
        return;
    m_description.video = {uint16_t(info->width), uint16_t(info->height)};
    m_hasSize = true;
}

} // namespace mp4
