/*
 * Hands frames from a fetching thread to readers and joins the times of successive feeds into one
 * timeline. The fetching thread calls beginFeed, then push and waitForRoom in turn, and finish at
 * the end; waitForSeek then blocks until a seek or stop. A seek cancels the feed, and frames
 * pushed meanwhile are refused until waitForSeek has taken the request over. One mutex guards the
 * state, and one condition variable serves all waits, so each checks its own condition.
 */
#include "FrameQueue.h"

#include <algorithm>
#include <utility>

namespace ketterby {

using namespace std::chrono;

namespace {

constexpr size_t maxBytes = 64 << 20;
constexpr int64_t longestGap = 24 * 60 * 60 * 1000; // anything longer is a clock that was set

// Readers that cut a recording ask for key frames up to this long after the last frame that they have read.
constexpr int64_t lookAhead = 200;
// A stream that has announced no sound until then has none.
constexpr int64_t soundAnnouncementDelay = 1000;
constexpr int64_t longestSoundDelay = 1000;

// A reader that is a little faster than the fetching thread need not come again.
constexpr milliseconds readPatience{20};
constexpr seconds seekPatience{1};

bool isSame(const FormatPointer &one, const FormatPointer &other)
{
    return one == other || (one && other && *one == *other);
}

} // namespace

// Frames already queued stay. The offset is found anew from the first frame of the main track, and
// sound up to the present end counts as repeated.
void FrameQueue::beginFeed(const FeedTraits &traits)
{
    const std::lock_guard lock(m_mutex);
    m_traits = traits;
    m_offset.reset();
    m_needsKeyFrame = true;
    m_repeatedAudioEnd = m_audioEnd;
}

bool FrameQueue::push(Sample &sample, const FormatPointer &audioFormat)
{
    const std::lock_guard lock(m_mutex);
    if (isCancelled() || sample.kind == Sample::Detection)
        return false;
    const bool isVideo = sample.kind == Sample::Video;
    if (sample.data->size() > m_traits.maxFrameSize) {
        // Later pictures build on the one left out, so none is taken before the next key frame.
        m_needsKeyFrame |= isVideo;
        return false;
    }
    // The test for a key frame comes before place, because place moves the timeline even if
    // nothing is queued afterwards.
    if ((isVideo && (!m_traits.hasVideo || (m_needsKeyFrame && !sample.isKey))) || !place(sample))
        return false;

    m_needsKeyFrame &= !isVideo;
    // Has to follow place, which knows the very first frame by m_tracks still being empty.
    adoptFormats(sample, audioFormat);
    m_queue.push(sample);
    makeRoom();
    updateSeek(sample);
    m_isReady |= !m_traits.hasVideo || audioFormat || m_queue.length() >= soundAnnouncementDelay;
    m_isBuffering &= !hasLookAhead();
    m_changed.notify_all();
    return true;
}

bool FrameQueue::place(Sample &sample)
{
    if (isMainTrack(sample))
        return placeMainTrack(sample);
    if (!m_offset)
        return false;
    sample.time += *m_offset;
    // Judged by the middle of the frame: if sound was held up to 5000, a frame of 64 ms at 4960 is
    // dropped, as its middle is 4992, and one at 4970 is kept.
    if (sample.time < 0 || sample.time + sample.duration / 2 < m_repeatedAudioEnd)
        return false;
    sample.time = m_lastAudioTime = std::max(m_lastAudioTime, sample.time);
    m_audioEnd = sample.end();
    return true;
}

bool FrameQueue::placeMainTrack(Sample &sample)
{
    const auto limited = [](int64_t gap) { return gap > 0 && gap <= longestGap ? gap : 0; };
    if (m_offset) {
        *m_offset += limited(sample.gap);
        const int64_t time = sample.time + *m_offset;
        // A clock that runs backwards or leaps by more than a day is not followed: with the end at
        // 10000, a frame of time 200 gets the offset 9800 and continues there.
        if (time < m_lastTime || time > m_end + longestGap)
            m_offset = m_end - sample.time;
    } else if (m_endUtc && sample.utc && sample.utc + sample.duration / 2 < m_endUtc) {
        // What an address begins with may be what the last one has ended with. If so, frames may follow without a
        // further key frame.
        m_needsKeyFrame &= !(sample.isKey && isSame(sample.format, m_latestTracks->video));
        // The offset stays unset, so the next frame is tested too. If the last feed ended at
        // 60000, a frame of 40 ms at 59970 is left out, and one at 59990 goes on, as its middle is
        // 60010.
        return false;
    } else if (m_seekTarget) {
        // Places the frame by its distance from the first one: with a start at 1000000, a frame at
        // 1030000 whose own time is 500 gets the offset 29500 and lands at 30000.
        const int64_t offset = sample.utc && m_startUtc ? sample.utc - m_startUtc - sample.time : m_firstOffset;
        m_offset = std::max(offset, -sample.time);
    } else {
        // Keeps the pause between two feeds: if the last one ended at 8000 and this one starts
        // 3000 ms later by UTC, it goes on at 11000.
        m_offset = m_end + (m_endUtc && sample.utc ? limited(sample.utc - m_endUtc) : 0) - sample.time;
    }

    sample.time += *m_offset;
    if (!m_tracks) {
        m_firstOffset = *m_offset;
        m_startUtc = sample.utc;
    }
    m_lastTime = sample.time;
    m_end = sample.end();
    m_endUtc = sample.utc ? sample.utc + sample.duration : 0;
    if (!sample.isRepeated)
        m_soundDue = sample.time;
    return true;
}

// A file that is written from the frames has one format for each track, so that new ones begin with a key frame.
void FrameQueue::adoptFormats(const Sample &sample, const FormatPointer &audioFormat)
{
    if (!m_tracks)
        m_tracks = m_latestTracks = Tracks{m_traits.hasVideo ? sample.format : nullptr, audioFormat};
    // Until readers have been told of the tracks, a late sound format can be filled in without
    // announcing a change.
    if (!m_isReady && m_changes.empty())
        m_tracks->audio = m_latestTracks->audio = audioFormat;
    if (sample.isKey && !(isSame(m_latestTracks->video, sample.format) && isSame(m_latestTracks->audio, audioFormat))) {
        m_latestTracks = Tracks{sample.format, audioFormat};
        // Only noted here. Readers keep the old m_tracks until takeVideo reaches this time.
        m_changes.push_back({sample.time, *m_latestTracks});
    }
}

// A live stream goes on although nobody reads it, and a callback may still want its frames.
void FrameQueue::makeRoom()
{
    if (!m_traits.isLive || !isFuller(1))
        return;
    // Gives up about half, cutting at a key frame so that the rest can be decoded. If none lies
    // behind the start, all goes and the next key frame is awaited.
    const int64_t start = m_queue.position();
    if (const std::optional<int64_t> keyFrame = m_queue.keyFrameBefore(start + m_queue.length() / 2);
        keyFrame && *keyFrame > start) {
        m_queue.dropBefore(*keyFrame);
    } else {
        m_queue.reset(m_queue.end());
        m_needsKeyFrame = true;
    }
}

void FrameQueue::updateSeek(const Sample &sample)
{
    if (!m_seekTarget || !isMainTrack(sample))
        return;
    // Each key frame up to the target drops what came before it. With a target of 5000 and key
    // frames at 2000, 4000 and 6000, the queue ends up beginning at 4000.
    if (sample.time <= *m_seekTarget && (sample.isKey || !m_traits.hasVideo))
        m_queue.dropBefore(sample.time);
    if (sample.time >= *m_seekTarget)
        m_seekTarget.reset();
}

void FrameQueue::finish(int error)
{
    const std::lock_guard lock(m_mutex);
    if (isCancelled())
        return;
    m_result = error == WJ2_ERR_NONE && !m_tracks ? int(WJ2_ERR_OPEN_FAILED) : error;
    m_isReady = m_tracks.has_value();
    m_isBuffering = false;
    m_seekTarget.reset();
    m_changed.notify_all();
}

std::optional<int64_t> FrameQueue::waitForSeek()
{
    std::unique_lock lock(m_mutex);
    m_changed.wait(lock, [this] { return isCancelled(); });
    if (m_isStopped)
        return {};
    // Taking the request ends the cancelled state, while the target keeps seek waiting until the
    // frame is found.
    m_seekTarget = std::exchange(m_seekRequest, std::nullopt);
    m_queue.reset(*m_seekTarget);
    m_changes.clear();
    m_latestTracks = m_tracks;
    m_result.reset();
    m_isFull = m_hasAnsweredEnd[0] = m_hasAnsweredEnd[1] = false;
    // m_startUtc and m_firstOffset are kept, since they anchor the times after a seek. The old
    // m_offset stays too, so beginFeed has to come before the next push.
    m_lastTime = m_end = m_endUtc = m_lastAudioTime = m_audioEnd = m_soundDue = 0;
    return m_seekTarget;
}

bool FrameQueue::sleep(milliseconds time)
{
    std::unique_lock lock(m_mutex);
    return !m_changed.wait_for(lock, time, [this] { return isCancelled(); });
}

bool FrameQueue::waitForRoom(milliseconds length)
{
    std::unique_lock lock(m_mutex);
    // makeRoom uses this limit for live feeds, which are not held up here.
    m_room = length;
    if (!m_traits.isLive && isFuller(1)) {
        // This also ends what readers wait for, since nothing more comes before they go on.
        m_isFull = m_isReady = true;
        m_seekTarget.reset();
        m_changed.notify_all();
        m_changed.wait(lock, [this] { return isCancelled() || !m_isFull; });
    }
    return !isCancelled();
}

bool FrameQueue::isFuller(int share) const
{
    // Either limit is enough. With room for 10000 ms, share 2 asks for more than 5000 ms or 32
    // MiB; take resumes fetching only below that, so the thread does not wake for every frame.
    return m_queue.length() > m_room.count() / share || m_queue.byteCount() > maxBytes / share;
}

bool FrameQueue::isInterrupted() const
{
    const std::lock_guard lock(m_mutex);
    return isCancelled();
}

milliseconds FrameQueue::length() const
{
    const std::lock_guard lock(m_mutex);
    return milliseconds(m_queue.length());
}

std::optional<bool> FrameQueue::takeBufferingChange()
{
    const std::lock_guard lock(m_mutex);
    // Compares with the last call only, so buffering that began and ended in between goes
    // unreported.
    if (std::exchange(m_wasBuffering, m_isBuffering) == m_isBuffering)
        return {};
    return m_isBuffering;
}

int64_t FrameQueue::endUtc() const
{
    const std::lock_guard lock(m_mutex);
    return m_endUtc;
}

void FrameQueue::stop()
{
    const std::lock_guard lock(m_mutex);
    m_isStopped = true;
    m_changed.notify_all();
}

int FrameQueue::status(uint32_t &state, uint32_t &percent) const
{
    const std::lock_guard lock(m_mutex);
    const bool isEmpty = !m_queue.front(m_traits.hasVideo ? Sample::Video : Sample::Audio);
    // A failure is held back while frames of the leading track can still be read.
    if (!m_isStopped && isEmpty && m_result.value_or(WJ2_ERR_NONE) != WJ2_ERR_NONE)
        return *m_result;
    percent = 100;
    if (m_isStopped)
        state = WJ2_SOURCE_STOPPED;
    else if (!m_isReady)
        state = WJ2_SOURCE_OPENING;
    else if (m_result)
        state = (m_hasAnsweredEnd[Sample::Video] || !m_tracks->video) &&
                        (m_hasAnsweredEnd[Sample::Audio] || !m_tracks->audio)
                    ? WJ2_SOURCE_STOPPED
                    : WJ2_SOURCE_ENDING;
    else if (hasLookAhead())
        state = WJ2_SOURCE_STREAMING;
    else {
        state = WJ2_SOURCE_BUFFERING;
        percent = uint32_t(m_queue.length() * 100 / lookAhead);
    }
    return WJ2_ERR_NONE;
}

std::optional<Tracks> FrameQueue::tracks() const
{
    const std::lock_guard lock(m_mutex);
    return m_isReady ? m_tracks : std::nullopt;
}

FeedTraits FrameQueue::traits() const
{
    const std::lock_guard lock(m_mutex);
    return m_traits;
}

int64_t FrameQueue::startUtc() const
{
    const std::lock_guard lock(m_mutex);
    return m_startUtc;
}

bool FrameQueue::hasLookAhead() const
{
    return m_result || m_isFull || !m_traits.hasVideo || m_queue.length() >= lookAhead;
}

int FrameQueue::readAudio(size_t capacity, Sample &sample)
{
    std::unique_lock lock(m_mutex);
    int result = WJ2_ERR_NOT_AVAILABLE;
    // The condition itself takes the frame, so no other reader can get it between the wait and the
    // return.
    m_changed.wait_for(lock, readPatience,
                       [&] { return (result = takeAudio(capacity, sample)) != WJ2_ERR_NOT_AVAILABLE; });
    return result;
}

int FrameQueue::readVideo(size_t capacity, Sample &sample)
{
    std::unique_lock lock(m_mutex);
    int result = WJ2_ERR_NOT_AVAILABLE;
    m_changed.wait_for(lock, readPatience,
                       [&] { return (result = takeVideo(capacity, sample)) != WJ2_ERR_NOT_AVAILABLE; });
    m_isBuffering |= result == WJ2_ERR_NOT_AVAILABLE && isReadable();
    return result;
}

// Sound is handed out in step with the pictures, so that both can be cut at one time.
int FrameQueue::takeAudio(size_t capacity, Sample &sample)
{
    if (!isReadable())
        return WJ2_ERR_NOT_AVAILABLE;
    const Sample *sound = m_tracks->audio ? m_queue.front(Sample::Audio) : nullptr;
    // While a change is pending, sound of another format may belong to it and has to stay.
    while (sound && m_changes.empty() && !isSame(sound->format, m_tracks->audio)) {
        m_queue.pop(Sample::Audio);
        sound = m_queue.front(Sample::Audio);
    }
    const Sample *picture = m_queue.front(Sample::Video);
    const int64_t limit = picture ? picture->time : m_result || !m_traits.hasVideo ? INT64_MAX : m_queue.position();
    if (sound && sound->time <= limit && isSame(sound->format, m_tracks->audio))
        return take(*sound, capacity, sample);
    if (!m_tracks->audio || (!sound && m_result))
        return resultWhenEmpty(Sample::Audio);
    // With a picture at 4000 and no sound queued, readers wait until m_soundDue reaches 5000. Only
    // then does the empty sample say that no sound comes before 4000.
    if (!picture || (!sound && !m_isFull && m_soundDue < picture->time + longestSoundDelay))
        return WJ2_ERR_NOT_AVAILABLE;
    sample = {};
    sample.time = picture->time;
    return WJ2_ERR_NONE;
}

int FrameQueue::takeVideo(size_t capacity, Sample &sample)
{
    if (!isReadable())
        return WJ2_ERR_NOT_AVAILABLE;
    const Sample *picture = m_queue.front(Sample::Video);
    if (!picture)
        return resultWhenEmpty(Sample::Video);
    if (!hasLookAhead())
        return WJ2_ERR_NOT_AVAILABLE;
    // The picture stays queued, so the call after the announcement returns it.
    if (!m_changes.empty() && m_changes.front().time <= picture->time) {
        adoptChange(picture->time);
        return WJ2_ERR_SPLITER_CODEINFO_CHANGED;
    }
    return take(*picture, capacity, sample);
}

int FrameQueue::take(const Sample &next, size_t capacity, Sample &sample)
{
    // Copied before the size is checked, so that a caller whose buffer is too small learns the
    // size. The frame then stays queued.
    sample = next;
    if (sample.data->size() > capacity)
        return WJ2_ERR_INVALID_PARAM;
    m_queue.pop(sample.kind);
    if (m_isFull && !isFuller(2)) {
        m_isFull = false;
        m_changed.notify_all();
    }
    return WJ2_ERR_NONE;
}

void FrameQueue::adoptChange(int64_t time)
{
    for (; !m_changes.empty() && m_changes.front().time <= time; m_changes.pop_front())
        m_tracks = m_changes.front().tracks;
    // The new tracks may bring sound again after its end was answered, and status must not count
    // that answer any more.
    m_hasAnsweredEnd[Sample::Audio] = false;
    for (const Sample *sound;
         (sound = m_queue.front(Sample::Audio)) && sound->time < time && !isSame(sound->format, m_tracks->audio);)
        m_queue.pop(Sample::Audio);
}

int FrameQueue::resultWhenEmpty(Sample::Kind kind)
{
    const bool isMissing = !(kind == Sample::Video ? m_tracks->video : m_tracks->audio);
    if (!m_result && !isMissing)
        return WJ2_ERR_NOT_AVAILABLE;
    // Sound does not report a failure while pictures are left, so both tracks can be read to the
    // end.
    if (m_result.value_or(WJ2_ERR_NONE) != WJ2_ERR_NONE && !m_queue.front(Sample::Video))
        return *m_result;
    m_hasAnsweredEnd[kind] = true;
    return WJ2_ERR_END_OF_DATA;
}

std::optional<int64_t> FrameQueue::nextKeyFrame() const
{
    const std::lock_guard lock(m_mutex);
    return m_queue.nextKeyFrame();
}

int FrameQueue::seek(uint32_t &time)
{
    std::unique_lock lock(m_mutex);
    if (!m_isReady || m_isStopped)
        return WJ2_ERR_NOT_AVAILABLE;
    if (m_traits.end > 0 && time >= m_traits.end)
        return WJ2_ERR_END_OF_DATA;
    m_seekRequest = time;
    m_changed.notify_all();
    const auto isFound = [this] { return m_isStopped || !(m_seekRequest || m_seekTarget); };
    // After a second the caller is let go, but request and target stay, so the search continues.
    if (!m_changed.wait_for(lock, seekPatience, isFound))
        return WJ2_ERR_WAITING;
    const Sample *first = m_queue.front(m_traits.hasVideo ? Sample::Video : Sample::Audio);
    if (!first)
        return WJ2_ERR_END_OF_DATA;
    // The key frame found may lie before the time asked for.
    time = uint32_t(first->time);
    return WJ2_ERR_NONE;
}

} // namespace ketterby
