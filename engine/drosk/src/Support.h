#pragma once

#include <Ardley/VoskLog.h>

#include <chrono>
#include <cstdint>

// Writes a line that starts with the tag of the file's `Module`.
#define MODULE_TRACE(format, ...) VOSK_TRACE("[%s] " format "\r\n", Module, ##__VA_ARGS__)

namespace vosk {

inline std::int64_t monotonicMs()
{
    using namespace std::chrono;
    return duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count();
}

inline bool isVolume(int volume)
{
    return volume >= 0 && volume <= 100;
}

// Above this rate there is no audio.
constexpr float MaxAudioRate = 32.0f;

// A playback rate as the clock and the audio output count it: in tenths, truncated.
inline std::int64_t rateInTenths(float rate)
{
    return std::int64_t(rate * 10);
}

} // namespace vosk
