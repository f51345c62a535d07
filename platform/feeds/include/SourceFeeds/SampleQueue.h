#pragma once

#include <PlatformMedia/Sample.h>

#include <deque>

namespace feeds {

using media::Sample;

// The samples that wait to be read, in one queue per kind. Not thread-safe.
class SampleQueue
{
public:
    void push(Sample sample);
    // Null when there is none.
    const Sample *front(Sample::Kind kind) const;
    void pop(Sample::Kind kind);
    // Empties the queue; the next frame is expected at `position`.
    void reset(int64_t position);

    size_t byteCount() const { return m_byteCount; }
    // Where the queued video begins and ends.
    int64_t position() const;
    int64_t end() const;
    int64_t length() const { return end() - position(); }
    // Where the queued audio ends, and how far the audio has been read ahead of the video.
    int64_t audioEnd() const;
    int64_t audioLead() const { return m_audioReadEnd - position(); }

    // The first queued key frame, and the last one at or before `time`.
    std::optional<int64_t> nextKeyFrame() const;
    std::optional<int64_t> keyFrameBefore(int64_t time) const;

    void dropBefore(int64_t time);
    void dropVideoBefore(int64_t time);
    // Drops everything before a key frame and moves the rest up, so that the reader sees no gap. Returns the distance.
    int64_t cutTo(int64_t keyFrameTime);

private:
    void dropBefore(Sample::Kind kind, int64_t time);

    std::deque<Sample> m_samples[3];
    size_t m_byteCount = 0;
    int64_t m_videoReadEnd = 0;
    int64_t m_audioReadEnd = 0;
    int64_t m_lastAudioRead = 0; // where the video was then
};

} // namespace feeds
