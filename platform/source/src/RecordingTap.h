#pragma once

#include "Source.h"

#include <Ardley/GlobalConfiger.h>

#include <mutex>

namespace quillan {

// Passes frames on to the player's recorder. A recording begins with the last key frame before the frame that was on
// the screen when it was started. One thread at a time adds frames; any thread may ask for the format.
class RecordingTap
{
public:
    // What the recorder must know about the frames that it gets next. Without tracks until there is one.
    struct Format
    {
        Tracks tracks;
        int64_t startTime = 0; // of time 0, in milliseconds since 1970; 0 when not known
    };

    // `audioFormat` is that of the stream, which may have sound without this sample being any. A sample that has not
    // been shown yet has a time after `shownTime`.
    void add(vosk::GlobalConfiger &config, const Sample &sample, const FormatPointer &audioFormat, int64_t shownTime);

    // What follows cannot go into the same file, since the time has jumped.
    void interrupt();

    Format format();

private:
    bool adoptFormat(const Sample &keyFrame, const FormatPointer &audioFormat);
    void remember(const Sample &sample, int64_t shownTime);

    std::vector<Sample> m_group; // the last key frame that was shown, and the frames from its time on
    size_t m_groupBytes = 0;
    bool m_isInterrupted = true;

    std::mutex m_mutex; // guards the format, which only add() changes
    Format m_format;
};

} // namespace quillan
