#pragma once

#include <cstdint>
#include <memory>
#include <string>

namespace media {

// The bytes of a file that is not on this machine.
class InputStream
{
public:
    virtual ~InputStream() = default;

    // Waits for bytes. 0 at the end, negative after a failure.
    virtual int read(uint8_t *buffer, int capacity) = 0;
    virtual bool seek(int64_t position) = 0;
    virtual bool isSeekable() const { return true; }
    virtual int64_t size() = 0; // -1 when not known
};

// Where a demuxer gets its file from, and what that refers to, such as the segments of a playlist.
class InputOpener
{
public:
    virtual ~InputOpener() = default;

    virtual std::unique_ptr<InputStream> open(const std::string &url) = 0; // null when it cannot be opened
    // Polled while the demuxer waits for anything else than a stream.
    virtual bool isInterrupted() = 0;
};

} // namespace media
