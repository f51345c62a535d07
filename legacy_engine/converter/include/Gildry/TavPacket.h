#pragma once

#include <cstdint>
#include <vector>

namespace vosk {

enum TavPacketType : std::uint8_t {
    TAV_PACKET_AUDIO = 1,        // AAC without ADTS headers
    TAV_PACKET_VIDEO = 2,        // one frame, with start codes
    TAV_PACKET_AUDIO_CONFIG = 3, // a two-byte MPEG-4 AudioSpecificConfig, whatever the codec
    TAV_PACKET_VIDEO_CONFIG = 4, // the parameter sets, with start codes
};

// Four characters, the first one in the most significant byte.
enum TavCodecID : std::uint32_t {
    TAV_CODEC_H264 = 0x32363420,
    TAV_CODEC_HEVC = 0x68657663,
    TAV_CODEC_AAC = 0x61616320,
    TAV_CODEC_G711A = 0x37313161,
    TAV_CODEC_G711U = 0x37313175,
    TAV_CODEC_G726 = 0x37323620,
    TAV_CODEC_PCM = 0x70636D20, // 16 bits, little-endian
};

struct TavPacket
{
    std::uint8_t type = 0;    // a TavPacketType
    std::uint8_t is_sync = 0; // 1 for a key frame
    std::uint64_t pts = 0;    // milliseconds
    std::vector<std::uint8_t> data;
};

} // namespace vosk
