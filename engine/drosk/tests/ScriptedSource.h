#pragma once

#include <Ardley/Atomic.h>
#include <Ardley/Results.h>

#include <cstdint>
#include <deque>
#include <vector>

// What the fake splitter and readers of ScriptedSource.cpp deliver, and what was asked of them.
// Video has a key frame every second; audio is 8 kHz mono.
struct ScriptedSource
{
    bool hasVideo = true;
    bool hasAudio = false;
    bool sendsAudio = true; // false: the track is only announced
    bool isLive = false;
    std::uint32_t duration = 60000;
    std::uint32_t frameSpan = 40;
    std::uint32_t shownWidth = 640;
    int openResult = vosk::VERR_NONE;
    int hardwareInitResult = vosk::VERR_NONE;
    std::deque<int> videoResults; // returned in place of the next frames

    // A source with a status has a source control. Both may change while a player runs.
    vosk::Atomic<std::uint32_t> status = 0;
    vosk::Atomic<int> error = 0;

    std::uint32_t slowFrameTime = 0; // the frame with this time takes 400 ms to decode

    std::uint32_t videoTime = 0;         // of the next frame
    std::vector<std::int64_t> readTimes; // monotonic, of each video frame
    double cameraSpeed = 0;              // of a live camera's clock: its audio is there only when that has reached it
    std::int64_t cameraStart = 0;
    std::uint32_t audioTime = 0;
    std::vector<std::int64_t> audioReadTimes;
    std::vector<int> createdReaders;
    int seeks = 0;
    bool hasReaderSplitterMutex = false;
};

extern ScriptedSource source;
