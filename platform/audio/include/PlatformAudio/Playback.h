#pragma once

#include <PlatformAudio/Export.h>

#include <chrono>
#include <cstdint>
#include <functional>
#include <memory>

namespace audio {

// Interleaved PCM: unsigned with 8 bits, signed little-endian with 16.
struct PcmFormat
{
    unsigned rate = 8000;
    unsigned channels = 1;
    unsigned bits = 16;

    std::uint64_t bytesPerSecond() const { return std::uint64_t(rate) * channels * (bits / 8); }
};

// An output stream that pulls its samples block by block. All streams of a kind share one thread.
// One thread at a time controls a stream; it must not hold a lock that the pull function takes.
class PLATFORMAUDIO_API Playback
{
public:
    // Fills the block and returns the number of bytes in it. `delay` is the time until they will be heard.
    // It must return promptly and must not control a stream.
    using Pull = std::function<std::size_t(std::uint8_t *block, std::size_t capacity, std::chrono::milliseconds delay)>;

    // Null when there is no sound server, no real output, or the format is refused. Waits only 2 seconds for a server
    // that does not respond.
    static std::unique_ptr<Playback> openDevice(const PcmFormat &format, std::size_t blockSize, Pull pull);
    // Pulls at the pace of the sample rate and discards the samples.
    static std::unique_ptr<Playback> openSilent(const PcmFormat &format, std::size_t blockSize, Pull pull);

    // No pull is running, and none follows, once the destructor, pause or stop has returned.
    virtual ~Playback() = default;
    virtual void play() = 0;
    // Keeps what was pulled but not heard yet.
    virtual void pause() = 0;
    virtual void stop() = 0;

    // The sound server has gone away: nothing is pulled any more.
    virtual bool hasFailed() const { return false; }
};

} // namespace audio
