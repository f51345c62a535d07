#pragma once

#include <Holvane/Holvane.h>

#include <optional>

// Places the packets of a camera on the time line of a recording. When the camera pauses, the line goes on without the
// gap. It does so for pictures and sound at once, and only when both have paused: else they would drift apart. It also
// goes on when the camera's clock is set back.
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
    // A moment by the camera's clock, which wraps around, and on the time line.
    struct Anchor
    {
        uint32_t time;
        int64_t start;

        int64_t toStart(uint32_t other) const { return start + int32_t(other - time); }
    };
    struct Packet
    {
        uint32_t time;
        Place place;
        bool isLate; // still placed by m_oldAnchor
    };

    int64_t longestStep() const;
    void measurePictures(const kesh::RecorderCBData &picture, uint32_t duration);

    Anchor m_anchor;
    // From before the last jump of the camera's clock. Packets of the other track may still be on their way then, and
    // the clock may soon be put right again: some cameras send a single packet with a wrong time.
    std::optional<Anchor> m_oldAnchor;
    bool m_hasVideoJumped = false; // rather than the sound, in the packet that came first

    // On the time line
    int64_t m_latestStart = 0;
    int64_t m_lastStep = 0; // by which the latest packet was ahead of the one before
    int64_t m_end = 0;
    int64_t m_latestPicture = 0, m_secondLatestPicture = 0;

    std::optional<Packet> m_last[2]; // of sound and pictures

    bool m_hasPlainPictures = false; // other than key frames
    uint32_t m_lastPlainTime;
    int64_t m_pictureInterval = 0; // ms, with some reserve; 0 until it is measured
};
