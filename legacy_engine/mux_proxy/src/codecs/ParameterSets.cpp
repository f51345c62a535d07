/*
 * Finds and orders parameter sets in H.264 and H.265 data with start codes, and tells pictures
 * where decoding can begin from others. The functions share no state: they go by the start code or
 * split their input into units and compare unit types, whose numbers depend on the codec.
 */
#include "ParameterSets.h"

#include "HevcSets.h"

#include <algorithm>

// For H.264 the first sequence set decides, intact or not. For H.265 the first intact one counts,
// but a damaged first picture set voids the whole header.
std::optional<SpsInfo> ParseHeader(uint32_t codec, const uint8_t *data, size_t size)
{
    // H.265 streams with several layers go on with the sets of the others.
    std::optional<SpsInfo> info;
    bool hasPictureSet = false;
    for (const media::NalUnit &unit : media::splitNalUnits(data, size)) {
        const int type = unit.type(codec);
        if (codec == media::H264 && type == media::H264Sps)
            return ParseAvcSps(unit);
        if (codec == media::Hevc && type == media::HevcSps && !info)
            info = ParseHevcSps(unit);
        if (codec == media::Hevc && type == media::HevcPps && !hasPictureSet) {
            hasPictureSet = isHevcPps(unit);
            if (!hasPictureSet)
                return {};
        }
    }
    return info;
}

int startCodeLength(const uint8_t *data, size_t size)
{
    const uint8_t *const end = data + size;
    const auto zeros = std::find_if(data, end, [](uint8_t byte) { return byte != 0; }) - data;
    // The test against size must come before data[zeros], or data of nothing but zeros would be
    // read past its end. 00 00 01 gives 3, 00 00 00 01 gives 4.
    return zeros < 2 || size_t(zeros) == size || data[zeros] != 1 ? 0 : zeros == 2 ? 3 : 4;
}

bool hasOnlyHeaders(uint32_t codec, const uint8_t *packet, size_t size)
{
    constexpr size_t largest = 2048; // spares the search through pictures
    if (size > largest || !startCodeLength(packet, size))
        return false;
    const std::vector<media::NalUnit> units = media::splitNalUnits(packet, size);
    return std::none_of(units.begin(), units.end(),
                        [codec](const media::NalUnit &unit) { return unit.isSlice(codec); });
}

bool isEntryPoint(uint32_t codec, const uint8_t *picture, size_t size)
{
    for (const media::NalUnit &unit : media::splitNalUnits(picture, size)) {
        const int type = unit.type(codec);
        if (codec == media::Hevc ? type >= media::HevcIdr && type <= media::HevcCra : type == media::H264IdrSlice)
            return true;
        // The first slice that is not IDR settles the answer for H.264.
        if (codec == media::H264 && unit.isSlice(codec))
            return false;
    }
    return false;
}

media::Bytes missingSets(uint32_t codec, const media::Bytes &stored, const media::Bytes &sets)
{
    const auto present = media::splitNalUnits(sets.data(), sets.size());
    media::Bytes missing;
    for (const media::NalUnit &unit : media::splitNalUnits(stored.data(), stored.size())) {
        // Kind means the type alone: one picture set in `sets` keeps out all stored ones, even
        // with other ids.
        const auto isSameKind = [&](const media::NalUnit &other) { return other.type(codec) == unit.type(codec); };
        if (std::none_of(present.begin(), present.end(), isSameKind))
            media::appendUnit(missing, unit);
    }
    return missing;
}

media::Bytes completeSets(uint32_t codec, const media::Bytes &stored, const media::Bytes &sets)
{
    // No type comes from both sources, so the stable sort below just keeps the order that units of
    // one type had in theirs.
    media::Bytes all = missingSets(codec, stored, sets);
    all.insert(all.end(), sets.begin(), sets.end());
    std::vector<media::NalUnit> units = media::splitNalUnits(all.data(), all.size());
    // Both codecs number them in this order.
    std::stable_sort(units.begin(), units.end(),
                     [codec](const auto &one, const auto &other) { return one.type(codec) < other.type(codec); });
    media::Bytes ordered;
    for (const media::NalUnit &unit : units)
        media::appendUnit(ordered, unit);
    return ordered;
}
