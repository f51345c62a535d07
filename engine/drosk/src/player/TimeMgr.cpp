/*
 * Keeps the playing time in tenths of a millisecond and brings it up to date on demand, without a
 * timer. The public methods take m_mutex, and those that depend on the elapsed time call Advance
 * before they read or change anything.
 */
#include "player/TimeMgr.h"

#include <algorithm>

namespace vosk {

CVoskTimeMgr::CVoskTimeMgr(std::function<std::int64_t()> now) : m_now(std::move(now)) {}

// The caller must hold m_mutex. At a speed of 15 tenths, 40 ms add 600 tenths, which is 60 ms.
// m_lastTick moves on during a pause too, so Resume does not count the pause.
void CVoskTimeMgr::Advance()
{
    const std::int64_t now = std::max(m_now(), m_lastTick);
    if (m_isStarted && !m_isPaused)
        m_currentTenths = std::max<std::int64_t>(0, m_currentTenths + (now - m_lastTick) * m_speedTenths);
    m_lastTick = now;
}

void CVoskTimeMgr::Start(std::uint32_t time, bool paused)
{
    std::lock_guard lock(m_mutex);
    m_currentTenths = std::int64_t(time) * 10;
    m_lastTick = m_now();
    m_isPaused = paused;
    m_isStarted = true;
}

void CVoskTimeMgr::Reset()
{
    std::lock_guard lock(m_mutex);
    m_currentTenths = 0;
    m_isStarted = m_isPaused = false;
}

void CVoskTimeMgr::Pause()
{
    std::lock_guard lock(m_mutex);
    Advance();
    m_isPaused = true;
}

void CVoskTimeMgr::Resume()
{
    std::lock_guard lock(m_mutex);
    Advance();
    m_isPaused = false;
}

std::uint32_t CVoskTimeMgr::GetCurrentTime()
{
    std::lock_guard lock(m_mutex);
    Advance();
    return m_isStarted ? std::uint32_t(m_currentTenths / 10) : 0;
}

void CVoskTimeMgr::SetCurrentTime(std::uint32_t time)
{
    std::lock_guard lock(m_mutex);
    m_currentTenths = std::int64_t(time) * 10;
    m_lastTick = m_now();
}

std::int64_t CVoskTimeMgr::GetTimeUntil(std::int64_t time)
{
    std::lock_guard lock(m_mutex);
    Advance();
    if (!m_isStarted || m_isPaused || m_speedTenths <= 0)
        return 0;
    // Rounds up, or the caller would wake too early: 10 ms ahead at speed 15 gives (100 + 14) / 15
    // = 7, not 6.
    return std::max<std::int64_t>(0, (time * 10 - m_currentTenths + m_speedTenths - 1) / m_speedTenths);
}

void CVoskTimeMgr::SetSpeed(float rate)
{
    std::lock_guard lock(m_mutex);
    // Counts the time up to now at the old speed.
    Advance();
    m_speedTenths = rateInTenths(rate == 0 ? 1.0f : rate);
}

} // namespace vosk
