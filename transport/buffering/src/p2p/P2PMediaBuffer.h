#pragma once

#include "common/StreamStatistics.h"

#include <StreamDelay/DelayWatch.h>

#include <mutex>
#include <optional>
#include <string_view>

class MediaPackage;

namespace KESH {

// Turns the packages of a peer-to-peer playback into the records that the player reads. Thread-safe.
class P2PMediaBuffer
{
public:
    // What a package has caused. The caller passes it on, as no lock is held then.
    struct Effects
    {
        std::optional<long long> baseTime; // the UTC of the first key frame
        std::optional<int> newTimeOffset;
        transport::DelayWatch::Reason newSession = transport::DelayWatch::NotDue;
    };

    // Both return the statistics of the playback that has ended. `playbackTime` is 0 for live view.
    StreamStatistics start(long long playbackTime, const StreamStatistics &statistics);
    StreamStatistics stop();
    // The next key frame gives a new base time.
    void sessionStarted();

    Effects OnMediaPackageData(const MediaPackage &package, std::string_view payload);
    // All that is buffered, or nothing when that does not fit.
    int ReadData(unsigned char *buffer, int capacity);

    // For DelayWatch.
    void setLongestDelay(Millis limit);
    void qualityChanged();

    void SetTimeOffset(int offset);
    std::uint32_t GetPlayPts() const;
    long long GetIpcamTime() const;
    Millis startTick() const;

private:
    bool passesConfigurationGate(const _TCPRelayHeader &header);
    void followCameraClock(std::uint32_t cameraTime, _TCPRelayHeader &header, Effects &effects);
    void append(const _TCPRelayHeader &header, std::string_view payload);

    mutable std::mutex m_mutex; // guards all below
    bool m_isStarted = false;
    bool m_isLive = false;
    bool m_hasVideoConfig = false;
    bool m_hasKeyFrame = false;
    std::string m_records;
    Millis m_startTick = 0;
    int m_timeOffset = 0;
    std::uint32_t m_lastVideoTime = 0; // with the offset
    long long m_baseUtc = 0;
    std::uint32_t m_baseTime = 0; // without the offset
    long long m_deviceTime = 0;
    transport::DelayWatch m_delay;
    StreamStatistics m_statistics;
};

} // namespace KESH
