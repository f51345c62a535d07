#pragma once

#include "SampleQueue.h"

#include <Ardley/GlobalConfiger.h>

namespace quillan {

// Passes the frames that are read on to the player's recorder. A recording begins with the last key frame before it
// was started, so that it contains the frame on the screen. Not thread-safe.
class RecordingTap
{
public:
    void add(vosk::GlobalConfiger &config, const Sample &sample);

    // What follows cannot go into the same file: the format has changed, or the time has jumped.
    void interrupt();

private:
    void remember(const Sample &sample);

    std::vector<Sample> m_group; // the last key frame, and the frames from its time on
    size_t m_groupBytes = 0;
    bool m_isInterrupted = false;
};

} // namespace quillan
