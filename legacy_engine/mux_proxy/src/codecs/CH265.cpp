/*
 * Finds units in an H.265 stream and tells what kind of picture an access unit holds.
 * `ParseAccessUnit` goes through the units in order, stores parameter sets as they come and stops
 * at the first slice that tells its kind. `readSlice` needs those sets to find the slice type, so
 * an access unit without any is read with the ones from earlier calls.
 */
#include "CH265.h"

bool CH265::FindNal(const uint8_t *data, size_t size, int type, size_t &position) const
{
    constexpr int highestType = 47; // of those that the standard defines
    for (const media::NalUnit &unit : media::splitNalUnits(data, size)) {
        const int found = unit.type(media::Hevc);
        if (found == type || (type == 0 && found <= highestType)) {
            position = size_t(unit.data - data);
            return true;
        }
    }
    position = size;
    return false;
}

bool CH265::ParseSps(const media::NalUnit &unit)
{
    // A damaged set also replaces the one before, while width and height keep their values.
    m_sps = ParseHevcSps(unit);
    if (!m_sps)
        return false;
    m_width = m_sps->width;
    m_height = m_sps->height;
    return true;
}

CH265::FrameKind CH265::ParseAccessUnit(const uint8_t *data, size_t size)
{
    bool hasSps = false, hasPps = false;
    for (const media::NalUnit &unit : media::splitNalUnits(data, size)) {
        const int type = unit.type(media::Hevc);
        if (type == 33) {
            hasSps = ParseSps(unit);
        } else if (type == 34) {
            m_pps = ParseHevcPps(unit);
            hasPps = m_pps.has_value();
        } else if (type == 19 || type == 20) {
            return KeyFrame;
        } else if (type <= 9 || (type >= 16 && type <= 21)) {
            const FrameKind kind = readSlice(unit, type);
            if (kind != NoFrame)
                return kind == IFrame && hasSps && hasPps ? KeyFrame : kind;
        }
    }
    return NoFrame;
}

CH265::FrameKind CH265::readSlice(const media::NalUnit &unit, int type) const
{
    BitReader bits(unit.data, unit.size);
    bits.skipBits(16);
    const bool isFirst = bits.ReadFlag();
    if (type >= 16)
        bits.skipBits(1); // no_output_of_prior_pics_flag
    bits.ReadUe();        // slice_pic_parameter_set_id
    if (!isFirst) {
        // The order matters: the flag is in the stream only when the picture parameter set allows
        // dependent slices. Without a sequence parameter set the length of the address is unknown.
        if (!m_sps || (m_pps && m_pps->hasDependentSlices && bits.ReadFlag()))
            return NoFrame; // a dependent slice does not tell its kind
        int addressBits = 0;
        // The smallest number of bits that can count all blocks: 9 for 510 blocks, 0 for a single
        // one.
        while (1 << addressBits < m_sps->blockCount)
            ++addressBits;
        bits.skipBits(addressBits);
    }
    bits.skipBits(m_pps ? m_pps->extraSliceHeaderBits : 0);
    static constexpr FrameKind kinds[] = {BFrame, PFrame, IFrame};
    const uint32_t sliceType = bits.ReadUe();
    return bits.hasFailed() || sliceType >= std::size(kinds) ? NoFrame : kinds[sliceType];
}
