#include <SourceFeeds/RecordFeed.h>

#include <Ardley/Results.h>
#include <PlatformMedia/RawDemuxer.h>

#include <algorithm>
#include <utility>

namespace feeds {

using namespace std::chrono;
using namespace vosk;

namespace {

// The stream buffer must be polled. The more video is queued, the longer the next poll can wait.
constexpr milliseconds shortestPollInterval{20}, longestPollInterval{80};
// A camera goes on sending while playback is paused, and the stream buffer drops what is not read in time.
constexpr minutes maxReadAhead{30};
// The player counts milliseconds in 32 bits, which end after 49 days. Whoever plays a live view opens it again after a
// timeout.
constexpr milliseconds longestFeed = hours(40 * 24);

} // namespace

int RecordFeed::run(FeedOutput &output)
{
    const int result = m_io->IoOpen(nullptr) == 0 ? receive(output) : VERR_SOURCE_OPEN_FAILED;
    m_io->IoClose();
    return result;
}

int RecordFeed::receive(FeedOutput &output)
{
    const std::unique_ptr<char[]> block(new char[blockSize]); // not zeroed, so that unused pages cost nothing
    media::RawDemuxer demuxer(media::RawDemuxer::StreamBuffer);
    bool hasVideo = false;
    steady_clock::duration silence{};

    while (output.waitForRoom(maxReadAhead)) {
        auto silenceStart = steady_clock::now();
        const int size = std::min(m_io->IoRead(block.get(), blockSize), blockSize);
        if (const int error = std::min(size, 0); std::exchange(m_lastError, error) != error && error != 0)
            output.reportReadError(error);
        if (size == streamEnded)
            return VERR_TCPBUFFER;
        if (size > 0)
            demuxer.append(reinterpret_cast<uint8_t *>(block.get()), size);

        while (std::optional<Sample> sample = demuxer.next()) {
            if (isPastEnd(*sample))
                return VERR_NONE;
            if (sample->time > longestFeed.count())
                return VERR_RECV_TIMEOUT;
            hasVideo = true;
            output.deliver(std::move(*sample), demuxer.audioFormat());
            silence = {};
            silenceStart = steady_clock::now();
            // A few bytes that announce a static period become a minute of video.
            if (!output.waitForRoom(maxReadAhead))
                return VERR_NONE;
        }
        if (demuxer.hasEnded())
            return VERR_NONE;

        if (size < blockSize)
            output.sleep(std::clamp(output.queuedLength() / 4, shortestPollInterval, longestPollInterval));
        if (!output.isPaused())
            silence += steady_clock::now() - silenceStart;
        if (const milliseconds limit = hasVideo ? output.timeouts().receive : output.timeouts().connect;
            limit > limit.zero() && silence > limit)
            return VERR_RECV_TIMEOUT;
    }
    return VERR_NONE;
}

bool RecordFeed::isPastEnd(const Sample &sample) const
{
    return m_range.hasEnd() && sample.kind == Sample::Video &&
           (sample.utc ? sample.utc : m_range.start + sample.time) >= m_range.end;
}

} // namespace feeds
