#pragma once

#include "FrameQueue.h"
#include "Settings.h"

#include <LegacyCommon/CWJ2Thread.h>

#include <atomic>

namespace vosk {
class IExternalCorvaneIo;
}

namespace ketterby {

// Fetches an address, and those that follow it, on a thread of its own. Any thread may call it.
class Source final : private CWJ2Thread, private feeds::FeedOutput
{
public:
    explicit Source(Settings &settings) : CWJ2Thread("source-parser"), m_settings(settings) {}
    ~Source() override { close(); }

    // What IWJ2Spliter::Open returns for it. Called once.
    int open(const std::string &address);
    // Waits until no callback runs any more.
    void close();

    FrameQueue &frames() { return m_frames; }
    bool isSeekable() const { return !m_frames.traits().isLive && m_frames.traits().isSeekable; }
    void setPaused(bool isPaused) { m_isPaused = isPaused; }

private:
    int Run() override;
    bool setAddress(const std::string &address);
    // These return like Feed::run. `start` is a time of the reader.
    int fetch(int64_t start);
    int fetchStream();
    int fetchRecordings(int64_t start);
    int fetchFile(int64_t start);
    std::string awaitNextAddress();
    void reportBuffering();

    void deliver(Sample sample, const FormatPointer &audioFormat) override;
    bool sleep(std::chrono::milliseconds time) override;
    bool waitForRoom(std::chrono::milliseconds length) override { return m_frames.waitForRoom(length); }
    std::chrono::milliseconds queuedLength() override { return m_frames.length(); }
    bool isCancelled() override;
    bool isPaused() override { return m_isPaused; }
    feeds::Timeouts timeouts() override { return m_settings.timeouts(); }
    feeds::HttpOptions httpOptions() override { return m_settings.httpOptions(); }
    void beginLastRecording() override;
    void log(const std::string &line) override;

    Settings &m_settings;
    FrameQueue m_frames;
    std::atomic<bool> m_isPaused{false};

    // Only the thread uses these once it runs.
    std::string m_address;
    std::shared_ptr<vosk::IExternalCorvaneIo> m_stream; // null unless the address names one
    bool m_isLastRange = false;
    std::optional<std::chrono::steady_clock::time_point> m_nearEndTime; // when the address came to its last recording
};

} // namespace ketterby
