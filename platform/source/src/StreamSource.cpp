#include "StreamSource.h"

#include <Ardley/Results.h>
#include <Ardley/VoskLog.h>
#include <Deployment/Deployment.h>
#include <PlatformOs/Threads.h>
#include <SourceFeeds/CloudFeed.h>
#include <SourceFeeds/RecordFeed.h>

#include <algorithm>
#include <cstring>
#include <strings.h>

namespace quillan {

using namespace std::chrono;
using namespace vosk;

namespace {

constexpr char cloudScheme[] = "ipcamera://";
constexpr size_t maxQueuedBytes = 64 << 20;

// In milliseconds of video. Buffering has to cover what the audio output reads ahead.
constexpr int64_t bufferingLength = 500;
constexpr int64_t liveOpeningLength = 250; // shorter, for a prompt first picture
constexpr int64_t minLiveDelayLimit = 3000;

// Live video that is queued for all of this time is not needed against an uneven line, and only makes the picture late.
constexpr int64_t sparableLength = 800;
constexpr int64_t sparableTime = 5000;
constexpr int64_t soundReserve = 150; // beyond what the player has read ahead
constexpr int64_t nearEndLength = 200;
constexpr int64_t clockTolerance = 500;

// For which a recorded picture stands still. A longer gap comes from a camera that has set its clock.
constexpr int64_t longestGap = 60000;

// Between an error and the first picture of the new connection.
constexpr milliseconds longestReconnection{15000};

// A camera may announce its sound a little later than its video at each start.
constexpr int64_t longestSoundDelay = 10000;

// How long a client has after the near-end notice to go on with the next section.
constexpr milliseconds switchGrace{700};

bool hasScheme(const std::string &url, const char *scheme)
{
    return strncasecmp(url.c_str(), scheme, std::strlen(scheme)) == 0;
}

TimeRange rangeOf(const SharedTimeline &timeline)
{
    constexpr int64_t latest = int64_t(1) << 48;
    if (!timeline || timeline->size() < 3)
        return {};
    return {std::clamp<int64_t>((*timeline)[1], 0, latest), std::clamp<int64_t>(timeline->back(), 0, latest)};
}

// Clients do not know HTTP statuses as results.
int withoutHttpStatus(int result)
{
    return result < 400 || result >= 700 ? result : result < 500 ? VERR_PLAYBACK_SOURCE : VERR_DATA_SOURCE;
}

} // namespace

class StreamSource::Output final : public FeedOutput
{
public:
    Output(StreamSource &source, unsigned number) : m_source(source), m_number(number) {}

    void deliver(Sample sample, const FormatPointer &audioFormat) override
    {
        std::unique_lock lock(m_source.m_mutex);
        if (!isCurrent())
            return;
        Sample recorded = sample;
        m_source.enqueue(std::move(sample), audioFormat);
        if (!m_source.skipsAhead() || recorded.kind == Sample::Detection)
            return;
        // The recorder's times go on where readers skip, and where video is missing. A gap that follows neither an
        // error nor a silence comes from a camera that has set its clock.
        const Clock::time_point now = Clock::now();
        const bool isMissing = now - m_lastArrival > milliseconds(recorded.gap / 2) ||
                               (m_lastError && now - *m_lastError < longestReconnection);
        if (recorded.kind == Sample::Video)
            m_lastArrival = now;
        const int64_t gap = (isMissing ? recorded.gap : 0) + recorded.closedGap;
        m_source.m_skippedLength += gap <= longestGap ? gap : 0;
        recorded.time += m_source.m_feed.origin + m_source.m_skippedLength;
        const int64_t shownTime = m_source.m_queue.position() + m_source.m_skippedLength;
        lock.unlock();
        m_source.m_recording.add(m_source.m_config, recorded, audioFormat, shownTime);
    }

    bool sleep(milliseconds time) override
    {
        std::unique_lock lock(m_source.m_mutex);
        return !m_source.m_changed.wait_for(lock, time, [this] { return !isCurrent(); });
    }

    bool waitForRoom(milliseconds length) override
    {
        std::unique_lock lock(m_source.m_mutex);
        const SampleQueue &queue = m_source.m_queue;
        // Readers do not wake this thread for every frame that they take.
        while (isCurrent() && (queue.length() > length.count() || queue.byteCount() > maxQueuedBytes))
            m_source.m_changed.wait_for(lock, 20ms);
        return isCurrent();
    }

    milliseconds queuedLength() override
    {
        const std::lock_guard lock(m_source.m_mutex);
        return milliseconds(m_source.m_queue.length());
    }

    bool isCancelled() override
    {
        const std::lock_guard lock(m_source.m_mutex);
        return !isCurrent();
    }

    bool isPaused() override
    {
        const std::lock_guard lock(m_source.m_mutex);
        return m_source.m_isPaused;
    }

    Timeouts timeouts() override
    {
        const WJConfigerBaseData &options = m_source.m_config.GetConfigBaseData();
        return {milliseconds(options.dwConnTimeout), milliseconds(options.dwRecvTimeout)};
    }

    HttpOptions httpOptions() override
    {
        const SharedString caFile = m_source.m_config.GetHttpsCertFile();
        return {m_source.m_config.GetConfigBaseData().dwReconnectCount,
                {caFile ? *caFile : std::string(), deployment::extraCertificateFile()},
                {}};
    }

    void reportReadError(int error) override
    {
        log("the stream buffer reports error " + std::to_string(error));
        m_lastError = Clock::now();
        m_source.m_config.SendSourceMessage({MESSAGE_KIND_STREAM, Vosk_PLAYER_MESSAGE_STREAMSDK_ERROR, error, 0, {}});
    }

    void log(const std::string &line) override { VOSK_TRACE("[Quillan] %s\n", line.c_str()); }

    // Needs the mutex.
    bool isCurrent() const { return m_number == m_source.m_feedNumber; }

private:
    StreamSource &m_source;
    const unsigned m_number;
    // Used on the feed's thread.
    Clock::time_point m_lastArrival = Clock::now(); // of a picture
    std::optional<Clock::time_point> m_lastError;
};

bool StreamSource::handles(const std::string &url)
{
    return hasScheme(url, "tcpliveview://") || hasScheme(url, "rtpliveview://") || hasScheme(url, cloudScheme);
}

StreamSource::StreamSource(GlobalConfiger &config)
    : m_config(config), m_thread(os::startThread("source", [this] { runFeeds(); }))
{
}

StreamSource::~StreamSource()
{
    StreamSource::stop();
    m_thread.join();
}

void StreamSource::runFeeds()
{
    std::unique_lock lock(m_mutex);
    for (;;) {
        m_changed.wait(lock, [this] { return m_isStopped || m_nextFeed; });
        if (m_isStopped)
            return;
        const std::unique_ptr<Feed> feed = std::move(m_nextFeed);
        Output output(*this, m_feedNumber);
        lock.unlock();
        m_recording.interrupt();
        const int result = withoutHttpStatus(feed->run(output));
        if (result != VERR_NONE && !output.isCancelled())
            VOSK_TRACE("[Quillan] the source of player %d failed with %d\n",
                       m_config.GetConfigBaseData().dwPlayerIndex.load(), result);
        lock.lock();
        if (output.isCurrent())
            endFeed(result == VERR_NONE && !m_feed.hasDelivered ? VERR_PLAYBACK_SOURCE : result);
    }
}

bool StreamSource::open(const std::string &url)
{
    const TimeRange range = rangeOf(m_config.GetTimelineList());
    const std::lock_guard lock(m_mutex);
    const bool isSwitch = !m_url.empty(), wasLive = m_range.start == 0;
    if (m_isStopped || !startFeed(url, range, 0))
        return false;
    // Times go on from where they are, since a live player does not move its clock.
    if (wasLive || range.start == 0) {
        m_queue.reset(m_queue.position());
        m_isBuffering = true;
    }
    m_feed.origin = m_lastShortEnd = m_queue.end();
    if (isSwitch)
        m_switchTime = m_feed.origin;
    else
        m_readRangeStart = range.start;
    return true;
}

bool StreamSource::startFeed(const std::string &url, TimeRange range, int64_t offset)
{
    std::unique_ptr<Feed> feed;
    std::shared_ptr<PushedBytes> pushed;
    if (hasScheme(url, cloudScheme)) {
        const std::optional<CloudAccess> access = CloudAccess::parse(url.substr(std::strlen(cloudScheme)));
        if (!access || range.start == 0)
            return false;
        feed = std::make_unique<CloudFeed>(*access, TimeRange{range.start + offset, range.end});
    } else if (IExternalCorvaneIo *io = m_config.GetConfigBaseData().pCorvaneIo) {
        feed = std::make_unique<RecordFeed>(std::shared_ptr<IExternalCorvaneIo>(io, [](auto *) {}), range);
    } else {
        pushed = std::make_shared<PushedBytes>();
        feed = std::make_unique<RecordFeed>(pushed, range);
    }

    cancelFeed();
    m_url = url;
    m_range = range;
    m_pushed = std::move(pushed);
    m_nextFeed = std::move(feed);
    m_feed = {};
    m_feed.offset = offset;
    return true;
}

void StreamSource::cancelFeed()
{
    ++m_feedNumber;
    if (m_pushed)
        m_pushed->IoClose();
    m_changed.notify_all();
}

void StreamSource::endFeed(int result)
{
    m_feed.result = result;
    m_isOpening = m_isBuffering = false;
}

void StreamSource::enqueue(Sample sample, const FormatPointer &audioFormat)
{
    if (!m_tracks)
        m_tracks = Tracks{sample.format, audioFormat};
    if (audioFormat && !std::exchange(m_feed.hasHadSound, true) && needsReopening(sample)) {
        cancelFeed();
        return endFeed(VERR_RECV_TIMEOUT);
    }
    if (!std::exchange(m_feed.hasDelivered, true) && m_isOpening)
        publishClock(sample);
    sample.time += m_feed.origin;
    m_queue.push(std::move(sample));

    if (m_queue.length() >= (m_isOpening && m_range.start == 0 ? liveOpeningLength : bufferingLength))
        m_isOpening = m_isBuffering = false;

    if (skipsAhead())
        cutLateVideo();
}

void StreamSource::cutLateVideo()
{
    const int64_t limit = std::max<int64_t>(minLiveDelayLimit, m_config.GetConfigBaseData().dwLiveMaxDynamicBufLen);
    std::optional<int64_t> keyFrame;
    if (m_queue.length() > limit) {
        keyFrame = m_queue.keyFrameBefore(m_queue.end() - bufferingLength);
    } else if (m_queue.end() > m_lastShortEnd + sparableTime) {
        // The first key frame from then on, as soon as enough is queued behind it.
        keyFrame =
            m_queue.keyFrameBefore(m_queue.end() - std::max(liveOpeningLength, m_queue.audioLead() + soundReserve));
        if (keyFrame < m_lastShortEnd + sparableTime)
            return;
    }
    if (!keyFrame)
        return;
    const int64_t distance = m_queue.cutTo(*keyFrame);
    m_feed.origin -= distance;
    m_skippedLength += distance;
    m_lastShortEnd = m_queue.end();
}

// The player has chosen its tracks when it opened the source. It opens a live view again after a timeout. That is no
// use with a camera that announces its sound late at each start.
bool StreamSource::needsReopening(const Sample &firstSound)
{
    if (!skipsAhead())
        return false;
    auto &isReopened = m_config.GetConfigBaseData().bReopenedForSound;
    if (m_tracks->audio)
        isReopened = 0;
    return !m_tracks->audio && firstSound.time > longestSoundDelay && isReopened.exchange(1) == 0;
}

// Live video that has fallen behind, by a pause or a slow decoder, skips ahead.
bool StreamSource::skipsAhead() const
{
    return m_range.start == 0 && !m_pushed;
}

int StreamSource::push(const uint8_t *data, size_t size)
{
    std::unique_lock lock(m_mutex);
    const std::shared_ptr<PushedBytes> pushed = m_pushed;
    lock.unlock();
    if (!pushed)
        return VERR_UNSUPPORTED;
    return pushed->push(data, size) ? VERR_NONE : VERR_WRONG_STATE;
}

std::optional<Tracks> StreamSource::tracks()
{
    const std::lock_guard lock(m_mutex);
    return m_tracks;
}

bool StreamSource::isLive()
{
    const std::lock_guard lock(m_mutex);
    return m_range.start == 0;
}

SourceStatus StreamSource::status()
{
    const std::lock_guard lock(m_mutex);
    const int error = m_queue.front(Sample::Video) ? VERR_NONE : m_feed.result.value_or(VERR_NONE);
    if (m_isStopped || error != VERR_NONE)
        return {Vosk_SOURCE_PLAY_STATUS_STOPPED, 0, error};
    if (m_isOpening)
        return {Vosk_SOURCE_PLAY_STATUS_OPENING, 0};
    if (m_isBuffering)
        return {Vosk_SOURCE_PLAY_STATUS_BUFFERING, uint32_t(m_queue.length() * 100 / bufferingLength)};
    return {};
}

std::optional<QuillanArrival> StreamSource::arrival()
{
    const std::lock_guard lock(m_mutex);
    return skipsAhead() ? std::optional(QuillanArrival{m_queue.end(), m_queue.audioEnd()}) : std::nullopt;
}

RecordingTap *StreamSource::recording()
{
    const std::lock_guard lock(m_mutex);
    return skipsAhead() ? &m_recording : nullptr;
}

size_t StreamSource::nextSize(Sample::Kind kind)
{
    const std::lock_guard lock(m_mutex);
    const Sample *next = m_queue.front(kind);
    return next ? next->data->size() : 0;
}

int StreamSource::read(Sample::Kind kind, Sample &sample)
{
    std::unique_lock lock(m_mutex);
    const int result = take(kind, sample);
    const bool isNearEnd = reachesNearEnd();
    lock.unlock();
    if (isNearEnd)
        m_config.SendSourceMessage({MESSAGE_KIND_SOURCE, Vosk_PLAYER_MESSAGE_TIMELINE_NEAR_END, 0, 0, {}});
    return result;
}

int StreamSource::take(Sample::Kind kind, Sample &sample)
{
    const Sample *next = m_queue.front(kind);
    if (!next)
        return resultWhenEmpty(kind);
    if (kind == Sample::Video) {
        if (m_switchTime && next->time >= *m_switchTime) {
            m_switchTime.reset();
            m_readRangeStart = m_range.start;
            return VERR_SPLITER_SOURCE_CHANGED;
        }
        if (const Sample *detection = m_queue.front(Sample::Detection); detection && detection->time <= next->time)
            next = detection;
        else
            publishClock(*next);
    }
    sample = *next;
    m_queue.pop(sample.kind);
    if (m_queue.length() < sparableLength)
        m_lastShortEnd = m_queue.end();
    m_feed.hasBeenRead = true;
    return VERR_NONE;
}

int StreamSource::resultWhenEmpty(Sample::Kind kind)
{
    if (!m_feed.result) {
        m_isBuffering |= kind == Sample::Video;
        return VERR_NOT_READY;
    }
    const bool maySwitch =
        m_range.start > 0 && (!m_feed.nearEndTime || Clock::now() < *m_feed.nearEndTime + switchGrace);
    const bool hasEnded = m_feed.result == VERR_NONE && !m_queue.front(Sample::Video) && !maySwitch;
    return hasEnded ? VERR_SPLITER_DATA_END : VERR_NOT_READY;
}

bool StreamSource::reachesNearEnd()
{
    if (m_range.start == 0 || m_feed.result != VERR_NONE || m_feed.nearEndTime || m_queue.length() > nearEndLength)
        return false;
    m_feed.nearEndTime = Clock::now();
    return true;
}

// The samples' times have no gaps, and begin at a key frame before the wanted start. The configuration says how they
// relate to the wall clock.
void StreamSource::publishClock(const Sample &frame)
{
    const int64_t origin = frame.utc ? frame.utc - frame.time : m_readRangeStart;
    const int64_t start = m_readRangeStart ? m_readRangeStart : origin;
    if (std::abs(start - m_config.GetStartTime4WaterMarker()) > (m_readRangeStart ? 0 : clockTolerance))
        m_config.SetStartTime4WaterMarker(start);
    m_config.SetStartTimeDiff(int(std::clamp<int64_t>(origin - start, INT32_MIN, INT32_MAX)));
}

int64_t StreamSource::position()
{
    const std::lock_guard lock(m_mutex);
    return m_queue.position();
}

int StreamSource::nextKeyFrame(uint32_t &time)
{
    const std::lock_guard lock(m_mutex);
    time = uint32_t(m_queue.nextKeyFrame().value_or(UnknownTime));
    return VERR_NONE;
}

int StreamSource::seek(uint32_t &time)
{
    const std::lock_guard lock(m_mutex);
    if (m_range.hasEnd() && time >= m_range.end - m_range.start)
        return VERR_SPLITER_BEYOND_END;
    // A camera can only be asked for its whole range again, and pushed bytes cannot be asked for at all.
    if (m_isStopped || m_range.start == 0 || (time != 0 && !hasScheme(m_url, cloudScheme)))
        return VERR_SOURCE_SEEK_FAILED;

    const bool isFeedAtTarget = m_feed.offset == time;
    if (isFeedAtTarget && m_feed.origin == time && m_feed.hasDelivered && !m_feed.hasBeenRead && !m_switchTime)
        return VERR_NONE;
    if (!isFeedAtTarget || m_feed.hasDelivered) {
        if (m_pushed)
            return VERR_SOURCE_SEEK_FAILED;
        startFeed(m_url, m_range, time);
    }
    m_queue.reset(time);
    m_feed.origin = time;
    m_isBuffering = !m_feed.result;
    if (m_switchTime)
        m_switchTime = time;
    return VERR_ASYNC;
}

void StreamSource::setPaused(bool isPaused)
{
    const std::lock_guard lock(m_mutex);
    m_isPaused = isPaused;
}

void StreamSource::stop()
{
    const std::lock_guard lock(m_mutex);
    m_isStopped = true;
    cancelFeed();
}

} // namespace quillan
