#pragma once

#include "../CameraMedia.h"

#include <chrono>
#include <deque>

namespace testbed {

// The media packages of one viewer, in real time: the two configurations, then video and audio in order of time from
// a key frame on. Used by one thread.
class CameraStream
{
public:
    using Clock = std::chrono::steady_clock;

    struct Package
    {
        int type; // 1 audio, 2 video, 3 and 4 their configurations
        bool isKey;
        std::uint32_t time;
        std::uint32_t duration;
        std::uint32_t sequence;
        std::int64_t utc;
        std::string payload;
    };

    // Starts with the key frame at or before `start` (by the camera's clock). Time stamps count from `clockStart`.
    CameraStream(CameraMedia camera, footage::Quality quality, std::int64_t start, std::int64_t clockStart);

    // The card holds the standard quality. Its time stamps start a little before the first key frame.
    static CameraStream fromMemoryCard(const CameraMedia &camera, std::int64_t start);

    // Everything up to `start` becomes due at once, so that the stream does not lag by the age of its first key frame.
    void catchUpWith(std::int64_t start);

    Clock::time_point nextDue() const;
    // Whether next() gives a key frame, the only place where the quality can change.
    bool isAtKeyFrame() const;
    // The configurations are sent again when the quality differs.
    void setQuality(footage::Quality quality);
    Package next();

private:
    bool isAudioNext() const;
    Package packageOf(int type, const footage::Clip &clip, std::uint64_t index) const;
    void queueConfigurations();

    const CameraMedia m_camera;
    const std::int64_t m_clockStart;
    const footage::Clip *m_video;
    const footage::Clip *const m_audio;
    std::uint64_t m_videoIndex;
    std::uint64_t m_audioIndex = 0;
    const std::uint64_t m_firstTime; // in the endless clip
    Clock::time_point m_startedAt = Clock::now();
    std::deque<Package> m_configurations;
};

} // namespace testbed
