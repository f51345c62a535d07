/*
 * Turns playback events into figures: the time to the first picture, the number and length of
 * bufferings, frame rates and the average decoding time. The Note methods stamp or count events
 * under one mutex, and LogCollectionStopped derives the totals from these stamps and counts. The
 * live frame rate has a window of its own, which a call with isPlaying false resets and
 * ClearLastLogCollection leaves alone.
 */
#include "player/PlaybackStatistics.h"

#include "Support.h"

#include <algorithm>
#include <utility>

namespace vosk {
namespace {

constexpr char Module[] = "PlayerMain";

} // namespace

PlaybackStatistics::PlaybackStatistics(GlobalConfiger &config, std::int64_t openTime)
    : m_options(config.GetConfigBaseData()), m_collection(config.GetLogCollection()), m_openTime(openTime)
{
}

void PlaybackStatistics::NotePlayStarted()
{
    std::lock_guard lock(m_mutex);
    // Later plays keep the first start, so the duration in LogCollectionStopped includes pauses.
    if (m_firstPlayTime == 0)
        m_firstPlayTime = monotonicMs();
}

void PlaybackStatistics::NoteBufferingStarted()
{
    // Without log collection no start is stamped here, which leaves NoteBufferingEnded nothing to
    // measure.
    if (!m_options.bLogCollect)
        return;
    std::lock_guard lock(m_mutex);
    ++m_collection.GetLCData().dwBufferCount;
    m_bufferingStart = monotonicMs();
}

int PlaybackStatistics::NoteBufferingEnded()
{
    std::lock_guard lock(m_mutex);
    if (m_bufferingStart == 0)
        return -1;
    // The exchange clears the start, so a second call returns -1 instead of adding the same span
    // twice.
    const int duration = int(monotonicMs() - std::exchange(m_bufferingStart, 0));
    m_collection.GetLCData().dwBufferTimeLen += duration;
    return duration;
}

void PlaybackStatistics::NoteFirstVideo()
{
    std::lock_guard lock(m_mutex);
    if (m_dwFirstVideoTime != UnknownTime)
        return;
    m_dwFirstVideoTime = std::uint32_t(monotonicMs() - m_openTime);
    MODULE_TRACE("CVoskPlayerMain::SendVideoSizeChange m_dwFirstVideoTime: %u", m_dwFirstVideoTime);
    if (m_options.bLogCollect)
        m_collection.GetLCData().dwFirstVideo = m_dwFirstVideoTime;
}

void PlaybackStatistics::NoteFrameRendered()
{
    std::lock_guard lock(m_mutex);
    ++m_renderedFrames;
}

bool PlaybackStatistics::ComputeRealtimeFPS(bool isPlaying, bool isDrawn)
{
    std::lock_guard lock(m_mutex);
    if (!isPlaying) {
        m_dwRTPlayedFrameCnt = 0;
        m_fpsWindowStart = 0;
    }
    if (!isPlaying || !isDrawn)
        return false;

    const std::int64_t now = monotonicMs();
    // The frame that opens the window is not counted. With frames 40 ms apart the window closes at
    // 1040 ms with 26 counted, and 26 * 1000 / 1040 gives 25.
    if (m_fpsWindowStart == 0) {
        m_fpsWindowStart = now;
        return false;
    }
    ++m_dwRTPlayedFrameCnt;
    if (now - m_fpsWindowStart <= 1000)
        return false;
    if (m_options.bRealtimeFpsEnable) {
        const auto uiRealTimeFPS = std::uint32_t(m_dwRTPlayedFrameCnt * 1000 / (now - m_fpsWindowStart));
        MODULE_TRACE("CVoskPlayerMain::ComputeRealtimeFPS m_dwRTPlayedFrameCnt %u, uiRealTimeFPS %u ",
                     m_dwRTPlayedFrameCnt, uiRealTimeFPS);
        m_options.dwRealtimeFps = uiRealTimeFPS;
    }
    m_dwRTPlayedFrameCnt = 0;
    m_fpsWindowStart = now;
    return true;
}

void PlaybackStatistics::ClearRealtimeFPS()
{
    ComputeRealtimeFPS(false, false);
    m_options.dwRealtimeFps = 0;
}

void PlaybackStatistics::LogCollectionStopped(DecodeCounters decoding)
{
    std::lock_guard lock(m_mutex);
    // The lower bound of 1 avoids a division by zero when nothing was decoded.
    const float fVDPerformance = float(decoding.dwTotalTime) / std::max(decoding.dwCount, 1u);
    const auto dwPlayDuration = std::uint32_t(m_firstPlayTime ? monotonicMs() - m_firstPlayTime : 0);
    MODULE_TRACE("CVoskPlayerMain::LogCollectionStopped  fVDPerformance:%f ", fVDPerformance);
    MODULE_TRACE("CVoskPlayerMain::LogCollectionStopped dwPlayDuration:%u ", dwPlayDuration);

    LogCollectionData &data = m_collection.GetLCData();
    data.fVideoDec = fVDPerformance;
    data.dwDuration = dwPlayDuration;
    // 250 frames in 10000 ms give 25; one second or less gives 0.
    data.fFps = dwPlayDuration > 1000 ? m_renderedFrames / (dwPlayDuration / 1000.0f) : 0;
}

void PlaybackStatistics::ClearLastLogCollection()
{
    std::lock_guard lock(m_mutex);
    m_collection.ClearLCData();
    m_openTime = monotonicMs();
    m_firstPlayTime = m_bufferingStart = 0;
    m_dwFirstVideoTime = UnknownTime;
    m_renderedFrames = 0;
}

} // namespace vosk
