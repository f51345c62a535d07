#include "RecordFeed.h"

#include <Ardley/Results.h>
#include <Ardley/VoskLog.h>
#include <PlatformMedia/RawDemuxer.h>

#include <algorithm>
#include <utility>

namespace quillan {

using namespace std::chrono;
using namespace vosk;

namespace {

// A stream buffer hands out all that it holds or nothing, so this must be its whole size.
constexpr int blockSize = 2 << 20;
// The stream buffer must be polled. The more video is queued, the longer the next poll can wait.
constexpr milliseconds shortestPollInterval{20}, longestPollInterval{80};
// A camera goes on sending while playback is paused, and the stream buffer drops what is not read in time.
constexpr minutes maxReadAhead{30};
// The one read error that the stream buffer does not recover from by reconnecting.
constexpr int streamEndedByRelay = -31;

} // namespace

bool PushedBytes::push(const uint8_t *data, size_t size)
{
    std::unique_lock lock(m_mutex);
    m_hasRoom.wait(lock, [this] { return m_isClosed || m_bytes.size() < size_t(blockSize); });
    if (!m_isClosed)
        m_bytes.insert(m_bytes.end(), data, data + size);
    return !m_isClosed;
}

int PushedBytes::IoClose()
{
    const std::lock_guard lock(m_mutex);
    m_isClosed = true;
    m_hasRoom.notify_all();
    return 0;
}

int PushedBytes::IoRead(char *buffer, int capacity)
{
    const std::lock_guard lock(m_mutex);
    const size_t size = std::min<size_t>(capacity, m_bytes.size());
    std::copy_n(m_bytes.begin(), size, buffer);
    m_bytes.erase(m_bytes.begin(), m_bytes.begin() + size);
    m_hasRoom.notify_all();
    return int(size);
}

int RecordFeed::run(FeedOutput &output)
{
    const int result = m_io->IoOpen(nullptr) == 0 ? receive(output) : VERR_SOURCE_OPEN_FAILED;
    m_io->IoClose();
    return result;
}

int RecordFeed::receive(FeedOutput &output)
{
    const WJConfigerBaseData &options = m_config.GetConfigBaseData();
    const std::unique_ptr<char[]> block(new char[blockSize]); // not zeroed, so that unused pages cost nothing
    media::RawDemuxer demuxer(media::RawDemuxer::StreamBuffer);
    bool hasVideo = false;
    steady_clock::duration silence{};

    while (output.waitForRoom(maxReadAhead)) {
        auto silenceStart = steady_clock::now();
        const int size = std::min(m_io->IoRead(block.get(), blockSize), blockSize);
        reportError(std::min(size, 0));
        if (size == streamEndedByRelay)
            return VERR_TCPBUFFER;
        if (size > 0)
            demuxer.append(reinterpret_cast<uint8_t *>(block.get()), size);

        while (std::optional<Sample> sample = demuxer.next()) {
            if (isPastEnd(*sample))
                return VERR_NONE;
            hasVideo = true;
            output.deliver(std::move(*sample), demuxer.audioFormat());
            silence = {};
            silenceStart = steady_clock::now();
        }
        if (demuxer.hasEnded())
            return VERR_NONE;

        if (size < blockSize)
            output.sleep(std::clamp(output.queuedLength() / 4, shortestPollInterval, longestPollInterval));
        if (!output.isPaused())
            silence += steady_clock::now() - silenceStart;
        if (const milliseconds limit(hasVideo ? options.dwRecvTimeout : options.dwConnTimeout);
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

void RecordFeed::reportError(int error)
{
    if (std::exchange(m_lastError, error) == error || error == 0)
        return;
    VOSK_TRACE("[Quillan] the stream buffer reports error %d\n", error);
    m_config.SendSourceMessage({MESSAGE_KIND_STREAM, Vosk_PLAYER_MESSAGE_STREAMSDK_ERROR, error, 0, {}});
}

} // namespace quillan
