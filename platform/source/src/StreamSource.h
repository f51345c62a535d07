#pragma once

#include "PushedBytes.h"
#include "RecordingTap.h"

#include <string>
#include <thread>

namespace quillan {

// A source that arrives over time: a thread runs one feed after the other, and the readers take from its queue.
class StreamSource : public Source
{
public:
    static bool handles(const std::string &url);

    explicit StreamSource(vosk::GlobalConfiger &config);
    ~StreamSource() override;

    // Starts on the URL and the configuration's timeline, in place of whatever was being fetched.
    // False for a malformed URL, which changes nothing.
    bool open(const std::string &url);
    int push(const uint8_t *data, size_t size);

    std::optional<Tracks> tracks() override;
    bool isLive() override;
    SourceStatus status() override;
    std::optional<QuillanArrival> arrival() override;
    RecordingTap *recording() override;
    size_t nextSize(Sample::Kind kind) override;
    int read(Sample::Kind kind, Sample &sample) override;
    int64_t position() override;
    int nextKeyFrame(uint32_t &time) override;
    int seek(uint32_t &time) override;
    void setPaused(bool isPaused) override;
    void stop() override;

private:
    class Output;
    using Clock = std::chrono::steady_clock;

    // What the feed that was started last has done so far.
    struct Progress
    {
        int64_t offset = 0; // where in the range it began
        int64_t origin = 0; // the queue's time for its time 0
        bool hasDelivered = false;
        bool hasBeenRead = false;
        bool hasHadSound = false;
        std::optional<int> result;
        std::optional<Clock::time_point> nearEndTime;
    };

    void runFeeds();

    // These need the mutex.
    bool startFeed(const std::string &url, TimeRange range, int64_t offset);
    void cancelFeed();
    void endFeed(int result);
    bool needsReopening(const Sample &firstSound);
    bool skipsAhead() const;
    void enqueue(Sample sample, const FormatPointer &audioFormat);
    void cutLateVideo();
    int take(Sample::Kind kind, Sample &sample);
    int resultWhenEmpty(Sample::Kind kind);
    bool reachesNearEnd();
    void publishClock(const Sample &frame);

    vosk::GlobalConfiger &m_config;

    std::mutex m_mutex; // guards everything below but the thread
    std::condition_variable m_changed;
    std::string m_url;
    TimeRange m_range;
    std::shared_ptr<PushedBytes> m_pushed;
    std::unique_ptr<Feed> m_nextFeed;
    unsigned m_feedNumber = 0; // a feed with another number is cancelled
    Progress m_feed;

    SampleQueue m_queue;
    int64_t m_skippedLength = 0; // of the live video that readers never saw
    int64_t m_lastShortEnd = 0;  // where the queue ended when little was in it for the last time
    std::optional<Tracks> m_tracks;
    std::optional<int64_t> m_switchTime; // where the samples of a new URL begin, until the reader is there
    int64_t m_readRangeStart = 0;        // of the range that the reader is in
    bool m_isOpening = true;
    bool m_isBuffering = true;
    bool m_isPaused = false;
    bool m_isStopped = false;

    RecordingTap m_recording; // of live video; only the thread adds to it
    std::thread m_thread;
};

} // namespace quillan
