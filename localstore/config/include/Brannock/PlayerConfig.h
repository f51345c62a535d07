#pragma once

#include <Brannock/Export.h>

#include <cstdint>

// The player's settings, which config/player_config.json may override. The file is read once, at the first call, from
// any thread.
namespace qv {

enum _PLAYER_DECODE_MODE : std::int32_t { PLAYER_DECODE_DEFAULT = 0 };

enum _TCPBUFFER_STREAM_MODE : std::int32_t {
    TCPBUFFER_STREAM_ALTERNATING = 0, // tries direct links and the relay in turn
    TCPBUFFER_STREAM_STEADY = 1
};

BRANNOCK_API _PLAYER_DECODE_MODE GetDecodeMode();
BRANNOCK_API _TCPBUFFER_STREAM_MODE GetStreamMode();

// How often a live view that receives nothing opens its stream again, until a picture comes.
BRANNOCK_API std::uint32_t PlayerRetryTime();

// In seconds.
BRANNOCK_API std::uint32_t PlayerPlayTimeout();

// With more windows than this on the wall, video is played in standard definition, unless CheckAutoHDSD returns 0.
BRANNOCK_API std::uint32_t GetSplitModeToHDSD();
BRANNOCK_API std::uint16_t CheckAutoHDSD();

} // namespace qv
