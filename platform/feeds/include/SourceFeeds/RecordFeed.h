#pragma once

#include <SourceFeeds/Feed.h>

#include <Ardley/ExternalCorvaneIo.h>

namespace feeds {

// Reads the records of a stream buffer: live video, or a range of the camera's memory card.
class RecordFeed : public Feed
{
public:
    // The most that a stream buffer hands out at once.
    static constexpr int blockSize = 2199552;
    // The one read error that a stream buffer does not recover from by reconnecting.
    static constexpr int streamEnded = -31;

    RecordFeed(std::shared_ptr<vosk::IExternalCorvaneIo> io, TimeRange range) : m_io(std::move(io)), m_range(range) {}

    int run(FeedOutput &output) override;

private:
    int receive(FeedOutput &output);
    bool isPastEnd(const Sample &sample) const;

    const std::shared_ptr<vosk::IExternalCorvaneIo> m_io;
    const TimeRange m_range;
    int m_lastError = 0;
};

} // namespace feeds
