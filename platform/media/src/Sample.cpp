/*
 * Reads and writes the packed AAC configuration in Format::config. One function takes a
 * configuration apart and gives nothing when it is too short or holds an index outside the tables.
 * Another packs a rate and a channel count, and the last takes the first two bytes apart again for
 * the ADTS header before a frame. The bits hold positions in the two tables, so the order of their
 * entries must not change.
 */
#include <PlatformMedia/Sample.h>

#include <algorithm>

namespace media {
namespace {

constexpr int sampleRates[] = {96000, 88200, 64000, 48000, 44100, 32000, 24000, 22050, 16000, 12000, 11025, 8000, 7350};
constexpr int channelCounts[] = {0, 1, 2, 3, 4, 5, 6, 8};

// This index stands before a rate of 24 bits.
constexpr unsigned explicitRate = 15;

enum ObjectType { lowComplexity = 2, bandReplication = 5, parametricStereo = 29 };

} // namespace

std::optional<Format> parseAudioConfig(uint32_t codec, const Bytes &config)
{
    if (config.size() < 2)
        return {};
    // The four bits of the index straddle two bytes: 14 08 gives 4 << 1 | 0 = 8, which is 16000
    // Hz.
    const unsigned rateIndex = (config[0] & 7) << 1 | config[1] >> 7;
    const bool isExplicit = rateIndex == explicitRate;
    // The 24 bits of an explicit rate move the channel index by exactly three bytes, so it has the
    // same place in the last byte.
    const size_t size = isExplicit ? 5 : 2;
    if (config.size() < size || (!isExplicit && rateIndex >= std::size(sampleRates)))
        return {};
    const unsigned channelIndex = config[size - 1] >> 3 & 15;
    if (channelIndex >= std::size(channelCounts))
        return {};
    Format format;
    format.codec = codec;
    format.config.assign(config.begin(), config.begin() + size);
    format.sampleRate = isExplicit ? (config[1] & 127) << 17 | config[2] << 9 | config[3] << 1 | config[4] >> 7
                                   : sampleRates[rateIndex];
    format.channels = channelCounts[channelIndex];
    if (format.sampleRate == 0)
        return {};
    // What follows for HE-AAC is not needed: decoders find its extensions in the frames. Here is what their core is.
    if (const int type = config[0] >> 3; codec == Aac && (type == bandReplication || type == parametricStereo)) {
        format.config[0] = uint8_t(lowComplexity << 3 | (config[0] & 7));
        // These three bits began the extension's rate index, but for the core they would be flags.
        // Thus 2C 0A becomes 14 08.
        format.config.back() &= 0xF8;
    }
    return format;
}

Format makeAudioFormat(uint32_t codec, int sampleRate, int channels)
{
    const auto found = std::find(std::begin(sampleRates), std::end(sampleRates), sampleRate);
    // Index 7 stands for eight channels.
    const int channelIndex = std::min(channels, 7);
    Format format;
    format.codec = codec;
    if (found != std::end(sampleRates)) {
        const auto rateIndex = found - sampleRates;
        format.config = {uint8_t(lowComplexity << 3 | rateIndex >> 1), uint8_t(rateIndex << 7 | channelIndex << 3)};
    } else {
        format.config = {uint8_t(lowComplexity << 3 | explicitRate >> 1), uint8_t(128 | sampleRate >> 17),
                         uint8_t(sampleRate >> 9), uint8_t(sampleRate >> 1),
                         uint8_t(sampleRate << 7 | channelIndex << 3)};
    }
    format.sampleRate = sampleRate;
    format.channels = channels;
    return format;
}

Bytes makeAdtsHeader(const Format &format, size_t frameSize)
{
    const unsigned objectType = format.config[0] >> 3, rateIndex = (format.config[0] & 7) << 1 | format.config[1] >> 7;
    const unsigned channelIndex = format.config[1] >> 3 & 15;
    // The length counts the header's own seven bytes: 200 bytes of sound give 207, split into 0,
    // 25 and 7.
    const size_t size = 7 + frameSize;
    return {0xFF,
            0xF1,
            uint8_t((objectType - 1) << 6 | rateIndex << 2 | channelIndex >> 2),
            uint8_t(channelIndex << 6 | size >> 11),
            uint8_t(size >> 3),
            uint8_t(size << 5 | 0x1F),
            0xFC};
}

} // namespace media
