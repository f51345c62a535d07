#pragma once

#include "Support.h"

#include <functional>
#include <mutex>

namespace vosk {

// The player's clock, in milliseconds of the stream. The audio output corrects it; video follows it. Thread-safe.
class CVoskTimeMgr
{
public:
    explicit CVoskTimeMgr(std::function<std::int64_t()> now = monotonicMs);

    void Start(std::uint32_t time, bool paused);
    void Reset();
    void Pause();
    void Resume();
    // 0 until the clock is started.
    std::uint32_t GetCurrentTime();
    void SetCurrentTime(std::uint32_t time);
    // In real milliseconds. 0 when the clock has passed `time`, stands still or runs backwards.
    std::int64_t GetTimeUntil(std::int64_t time);
    // 0 means normal speed.
    void SetSpeed(float rate);

private:
    void Advance();

    const std::function<std::int64_t()> m_now;
    std::mutex m_mutex;
    std::int64_t m_currentTenths = 0; // tenths of a millisecond, so that slow rates lose nothing
    std::int64_t m_lastTick = 0;
    std::int64_t m_speedTenths = 10;
    bool m_isStarted = false;
    bool m_isPaused = false;
};

} // namespace vosk
