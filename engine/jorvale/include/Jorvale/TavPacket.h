#pragma once

#include <cstdint>
#include <vector>

namespace vosk {

enum TavPacketType : std::uint8_t {
    TAV_PACKET_AUDIO = 1,
    TAV_PACKET_VIDEO = 2,
    TAV_PACKET_AUDIO_CONFIG = 3, // a two-byte MPEG-4 AudioSpecificConfig, whatever the codec
    TAV_PACKET_VIDEO_CONFIG = 4, // the parameter sets
};

// Four characters, the first one in the most significant byte.
enum TavCodecID : std::uint32_t {
    TAV_CODEC_H264 = 0x32363420,
    TAV_CODEC_HEVC = 0x68657663,
    TAV_CODEC_G711A = 0x37313161,
    TAV_CODEC_G711U = 0x37313175,
    TAV_CODEC_G726 = 0x37323620,
    TAV_CODEC_AAC = 0x61616320,
    TAV_CODEC_OPUS = 0x6F707573,
};

// One compressed frame or codec configuration. Times are milliseconds.
struct TavPacket
{
    std::uint8_t type = 0;    // a TavPacketType
    std::uint8_t is_sync = 0; // non-zero for a key frame
    std::uint16_t duration = 0;
    std::uint32_t size = 0;
    std::uint32_t pts = 0;
    std::vector<std::uint8_t> payload;
};

} // namespace vosk
