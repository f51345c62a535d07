#pragma once

#include <PlatformMedia/RawPacket.h>

#include <optional>

namespace media {

// Places the packets of a camera on the time line of a recording, which goes on when the camera's clock is set back or
// is wrong for a while. When the camera pauses, the line can go on without the gap. It does so for pictures and sound
// at once, and only when both have paused: else they would drift apart.
class PLATFORMMEDIA_API RecordingClock
{
public:
    struct Packet
    {
        Packet(bool isVideo, bool isKey, uint32_t time, uint32_t duration)
            : isVideo(isVideo), isKey(isKey), time(time), duration(duration)
        {
        }
        explicit Packet(const RawHeader &header)
            : Packet(header.type == RawHeader::VideoFrame, header.type == RawHeader::VideoFrame && header.kind != 0,
                     header.time, header.duration)
        {
        }

        bool isVideo, isKey;
        uint32_t time, duration;   // ms
        bool followsPause = false; // the time without packets before it stays, also where pauses are left out
    };
    enum Pauses {
        LeftOut,
        Kept, // all times stay as they are until the clock is changed
    };

    // The recording begins with this picture.
    RecordingClock(const Packet &firstPicture, Pauses pauses);

    struct Place
    {
        int64_t start; // ms; below 0 for a packet from before the first picture
        int64_t end;
    };
    Place place(const Packet &packet);

private:
    // A moment by the camera's clock, which wraps around, and on the time line.
    struct Anchor
    {
        uint32_t time;
        int64_t start;

        int64_t toStart(uint32_t other) const { return start + int32_t(other - time); }
    };
    struct Last
    {
        uint32_t time;
        Place place;
        bool isLate; // still placed by m_oldAnchor
    };

    int64_t longestStep() const;
    void measurePictures(const Packet &picture, uint32_t duration);

    Pauses m_pauses;
    int64_t m_soundTolerance; // some cameras time their sound badly; where pauses are kept, that stays as it is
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

    std::optional<Last> m_last[2]; // of sound and pictures

    bool m_hasPlainPictures = false; // other than key frames
    uint32_t m_lastPlainTime;
    int64_t m_pictureInterval = 0; // ms, with some reserve; 0 until it is measured
};

} // namespace media
