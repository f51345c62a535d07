#pragma once

#include <Ketterby/IWJ2Spliter.h>
#include <PlatformMedia/RawPacket.h>
#include <SourceFeeds/Feed.h>

#include <condition_variable>
#include <mutex>

namespace ketterby {

using feeds::FormatPointer;
using feeds::Sample;

// Null for a missing track.
struct Tracks
{
    FormatPointer video, audio;
};

// What is known of a feed before its first frame.
struct FeedTraits
{
    bool hasVideo = true;
    bool isLive = false; // frames that nobody reads are dropped for newer ones
    uint32_t duration = 0;
    uint32_t end = 0; // the limit for seeking; 0 when not known
    size_t maxFrameSize = media::RawHeader::maxPayloadSize;
    bool isSeekable = true;
};

// The frames between the thread that fetches them and the reader, who gets them as IWJ2Spliter promises. Thread-safe.
// Results are WJ2Result.
class FrameQueue
{
public:
    // For the fetching thread

    // The times of a new feed go on where the last one ended.
    void beginFeed(const FeedTraits &traits);
    // Gives the sample the time that readers see. False when they do not get it.
    bool push(Sample &sample, const FormatPointer &audioFormat);
    // Nothing more comes.
    void finish(int error);
    // Waits for the time from which frames are wanted again. Nothing once the queue is stopped.
    std::optional<int64_t> waitForSeek();

    // These two return false when the frames that are being fetched are no longer wanted.
    bool sleep(std::chrono::milliseconds time);
    bool waitForRoom(std::chrono::milliseconds length);
    bool isInterrupted() const;
    std::chrono::milliseconds length() const;
    // Whether a reader has begun to wait for frames, or no longer has to; nothing when that is as it was.
    std::optional<bool> takeBufferingChange();
    int64_t endUtc() const; // of what was fetched, in milliseconds since 1970; 0 when not known

    // For everybody else

    void stop();
    int status(uint32_t &state, uint32_t &percent) const;
    // Nothing until both are known.
    std::optional<Tracks> tracks() const;
    FeedTraits traits() const;
    int64_t startUtc() const; // of time 0; 0 when not known

    // These wait a moment for the next frame. A sound without data says that there is none until its time. When the
    // capacity does not suffice, the sample is a copy of the next one.
    int readAudio(size_t capacity, Sample &sample);
    int readVideo(size_t capacity, Sample &sample);
    std::optional<int64_t> nextKeyFrame() const;
    int seek(uint32_t &time);

private:
    struct FormatChange
    {
        int64_t time;
        Tracks tracks;
    };

    // These need the mutex.
    bool place(Sample &sample);
    bool placeMainTrack(Sample &sample);
    void adoptFormats(const Sample &sample, const FormatPointer &audioFormat);
    void makeRoom();
    void updateSeek(const Sample &sample);
    bool isMainTrack(const Sample &sample) const { return sample.kind == Sample::Video || !m_traits.hasVideo; }
    bool isCancelled() const { return m_isStopped || m_seekRequest; }
    bool isReadable() const { return m_isReady && !m_isStopped && !m_seekRequest && !m_seekTarget; }
    bool isFuller(int share) const;
    bool hasLookAhead() const;
    int takeAudio(size_t capacity, Sample &sample);
    int takeVideo(size_t capacity, Sample &sample);
    int take(const Sample &next, size_t capacity, Sample &sample);
    void adoptChange(int64_t time);
    int resultWhenEmpty(Sample::Kind kind);

    mutable std::mutex m_mutex; // guards everything below
    std::condition_variable m_changed;
    feeds::SampleQueue m_queue;
    FeedTraits m_traits;
    std::chrono::milliseconds m_room{};
    bool m_isFull = false;
    bool m_isBuffering = false;
    bool m_wasBuffering = false; // when somebody last asked
    bool m_isStopped = false;
    std::optional<int> m_result;   // of fetching, once that has ended
    bool m_hasAnsweredEnd[2] = {}; // by track

    // The place of the samples in the times that readers see. The main track is the video, if there is any.
    std::optional<int64_t> m_offset; // of the current feed
    int64_t m_firstOffset = 0;
    int64_t m_lastTime = 0; // of the main track, as the next two
    int64_t m_end = 0;
    int64_t m_endUtc = 0;
    int64_t m_startUtc = 0;
    int64_t m_lastAudioTime = 0;
    int64_t m_audioEnd = 0;
    int64_t m_repeatedAudioEnd = 0; // until there, the current feed repeats the sound of the last one
    int64_t m_soundDue = 0;         // all sound before it should have arrived
    bool m_needsKeyFrame = true;

    std::optional<Tracks> m_tracks;       // of the frames that are read now
    std::optional<Tracks> m_latestTracks; // of the frames that arrive now
    std::deque<FormatChange> m_changes;   // between the two
    bool m_isReady = false;

    std::optional<int64_t> m_seekRequest; // not noticed yet by the fetching thread
    std::optional<int64_t> m_seekTarget;  // whose key frame is being looked for
};

} // namespace ketterby
