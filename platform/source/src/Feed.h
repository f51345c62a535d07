#pragma once

#include "Source.h"

#include <chrono>

namespace quillan {

// A range of a recording, in milliseconds since 1970.
struct TimeRange
{
    int64_t start = 0; // 0: live
    int64_t end = 0;   // open unless it lies after the start

    bool hasEnd() const { return start > 0 && end > start; }
};

// Takes what one feed fetches. Once the feed is cancelled, nothing here waits or has an effect.
class FeedOutput
{
public:
    // The first sample is a key frame at time 0. `audioFormat` is what the stream has announced, if anything.
    virtual void deliver(Sample sample, const FormatPointer &audioFormat) = 0;

    // Both return false when the feed is cancelled.
    virtual bool sleep(std::chrono::milliseconds time) = 0;
    // Waits while more than `length` of video, or too many bytes, are queued.
    virtual bool waitForRoom(std::chrono::milliseconds length) = 0;

    virtual std::chrono::milliseconds queuedLength() = 0;
    virtual bool isCancelled() = 0;
    virtual bool isPaused() = 0;

protected:
    ~FeedOutput() = default;
};

// Fetches a stream on the thread of a StreamSource.
class Feed
{
public:
    virtual ~Feed() = default;

    // Returns 0 at the end of the stream, or an error.
    virtual int run(FeedOutput &output) = 0;
};

} // namespace quillan
