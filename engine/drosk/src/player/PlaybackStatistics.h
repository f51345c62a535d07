#pragma once

#include <Ardley/GlobalConfiger.h>

namespace vosk {

// Measures one playback and writes the figures to the configuration and its log collection. Thread-safe.
class PlaybackStatistics
{
public:
    PlaybackStatistics(GlobalConfiger &config, std::int64_t openTime);

    void NotePlayStarted();
    void NoteBufferingStarted();
    // Returns how long the buffering took, or -1 when none was being measured.
    int NoteBufferingEnded();
    void NoteFirstVideo();
    void NoteFrameRendered();
    // `isDrawn`: a new frame has just been drawn. Returns true once a second, when there is a new figure.
    bool ComputeRealtimeFPS(bool isPlaying, bool isDrawn);
    void ClearRealtimeFPS();

    void LogCollectionStopped(DecodeCounters decoding);
    // Begins anew, for the next source of the same player.
    void ClearLastLogCollection();

private:
    WJConfigerBaseData &m_options;
    CLogCollection &m_collection;

    std::mutex m_mutex; // guards what follows; a time of 0 is not set
    std::int64_t m_openTime = 0;
    std::int64_t m_firstPlayTime = 0;
    std::int64_t m_bufferingStart = 0;
    std::int64_t m_fpsWindowStart = 0;
    std::uint32_t m_dwFirstVideoTime = UnknownTime;
    std::uint32_t m_dwRTPlayedFrameCnt = 0;
    std::uint32_t m_renderedFrames = 0;
};

} // namespace vosk
