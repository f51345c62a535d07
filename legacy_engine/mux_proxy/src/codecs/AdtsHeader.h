#pragma once

#include <PlatformMedia/Sample.h>

// What stands in front of an AAC frame that travels without a separate configuration.
struct AdtsHeader
{
    media::Bytes config; // the same as an AudioSpecificConfig
    int size = 0;
};

inline std::optional<AdtsHeader> ReadAdtsHeader(const uint8_t *data, size_t size)
{
    if (size < 7 || data[0] != 0xFF || data[1] < 0xF0)
        return {};
    const int objectType = (data[2] >> 6) + 1, rateIndex = data[2] >> 2 & 15;
    const int channelIndex = (data[2] & 1) << 2 | data[3] >> 6;
    const bool hasChecksum = !(data[1] & 1);
    return AdtsHeader{{uint8_t(objectType << 3 | rateIndex >> 1), uint8_t(rateIndex << 7 | channelIndex << 3)},
                      hasChecksum ? 9 : 7};
}
