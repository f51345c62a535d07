#pragma once

#include <SourceFeeds/SampleQueue.h>

#include <chrono>
#include <string>

namespace feeds {

using FormatPointer = std::shared_ptr<const media::Format>;

// A range of a recording, in milliseconds since 1970.
struct TimeRange
{
    int64_t start = 0; // 0: live
    int64_t end = 0;   // open unless it lies after the start

    bool hasEnd() const { return start > 0 && end > start; }
};

struct Timeouts
{
    std::chrono::milliseconds connect{15000};
    std::chrono::milliseconds receive{30000};
};

struct HttpOptions
{
    int retryCount = 3;
    std::vector<std::string> caFiles; // trusted in addition to the system's CAs
    std::vector<std::string> headers; // "name: value", for each HTTP request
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
    virtual Timeouts timeouts() = 0;
    virtual HttpOptions httpOptions() = 0;

    // The service has no recording after the one that is fetched next.
    virtual void beginLastRecording() {}
    // A stream buffer has reported an error, which it may recover from.
    virtual void reportReadError(int) {}
    virtual void log(const std::string &line) = 0;

protected:
    ~FeedOutput() = default;
};

// Fetches a stream on a thread of its owner.
class Feed
{
public:
    virtual ~Feed() = default;

    // Returns 0 at the end of the stream, an error of <Ardley/Results.h>, or the HTTP status of a refused request.
    virtual int run(FeedOutput &output) = 0;
};

} // namespace feeds
