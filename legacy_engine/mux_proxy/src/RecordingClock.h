#pragma once

#include <Holvane/Holvane.h>

#include <optional>

// Places the packets of a camera on the time line of a recording. When the camera pauses, the line goes on without the
// gap. It does so for pictures and sound at once, and only when both have paused: else they would drift apart.
class RecordingClock
{
public:
    // The recording begins with this picture.
    explicit RecordingClock(const kesh::RecorderCBData &firstPicture);

    struct Place
    {
        int64_t start; // ms; below 0 for a packet from before the first picture
        int64_t end;
    };
    Place place(const kesh::RecorderCBData &packet);

private:
    int64_t longestStep() const;
    void measurePictures(const kesh::RecorderCBData &picture, uint32_t duration);

    // The packet that is furthest ahead, by the camera's clock and on the time line.
    uint32_t m_newestTime;
    int64_t m_newestStart = 0;
    int64_t m_lastStep = 0; // by which it was ahead of the one before
    int64_t m_end = 0;

    std::optional<uint32_t> m_lastTimes[2]; // of sound and pictures

    bool m_hasPlainPictures = false; // other than key frames
    uint32_t m_lastPlainTime;
    int64_t m_pictureInterval = 0; // ms, with some reserve; 0 until it is measured
};
