#include <PlatformMedia/Sample.h>

#include <algorithm>

namespace media {
namespace {

constexpr int sampleRates[] = {96000, 88200, 64000, 48000, 44100, 32000, 24000, 22050, 16000, 12000, 11025, 8000, 7350};
constexpr int channelCounts[] = {0, 1, 2, 3, 4, 5, 6, 8};

} // namespace

std::optional<Format> parseAudioConfig(uint32_t codec, const Bytes &config)
{
    if (config.size() < 2)
        return {};
    const unsigned rateIndex = (config[0] & 7) << 1 | config[1] >> 7, channelIndex = config[1] >> 3 & 15;
    if (rateIndex >= std::size(sampleRates) || channelIndex >= std::size(channelCounts))
        return {};
    Format format;
    format.codec = codec;
    format.config.assign(config.begin(), config.begin() + 2);
    format.sampleRate = sampleRates[rateIndex];
    format.channels = channelCounts[channelIndex];
    return format;
}

Format makeAudioFormat(uint32_t codec, int sampleRate, int channels)
{
    constexpr int lowComplexity = 2;
    const auto rateIndex = std::find(std::begin(sampleRates), std::end(sampleRates), sampleRate) - sampleRates;
    Format format;
    format.codec = codec;
    format.config = {uint8_t(lowComplexity << 3 | rateIndex >> 1),
                     uint8_t(rateIndex << 7 | std::min(channels, 7) << 3)};
    format.sampleRate = sampleRate;
    format.channels = channels;
    return format;
}

} // namespace media
