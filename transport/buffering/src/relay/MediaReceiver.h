#pragma once

#include "common/SessionOwner.h"
#include "common/StreamStatistics.h"
#include "relay/SessionContext.h"

#include <StreamDelay/DelayWatch.h>

class MediaPackage;

namespace KESH {

// Turns the media packages of a relay connection into the records that the player reads, and buffers them. The session
// thread feeds it; any thread may call the rest.
class MediaReceiver
{
public:
    MediaReceiver(const SessionContext &session, SessionOwner &owner);

    void start(const std::string &requestId);
    void stop();
    void connectionStarted();

    // All buffered records, or nothing when they do not fit.
    int read(unsigned char *buffer, int capacity);
    bool hasBuffer() const;
    bool hasSeenKeyFrame() const;
    // The camera's UTC of the newest video frame, and that frame's time stamp; 0 before any.
    long long deviceTime() const;
    std::uint32_t newestVideoTime() const;
    void setTimeOffset(int offset);

    // For DelayWatch.
    void setLongestDelay(Millis limit);
    void qualityChanged();
    transport::DelayWatch::Reason takeReconnect();

    void MediaPackageTypeAudioVideo(const MediaPackage &package);
    void MediaPackageTypeDetectInfo(const MediaPackage &package);
    void addPlaybackMark(std::uint8_t type);

    // Between these the relay sends the video it had buffered, which the player shall catch up with at once.
    void beginBufferedVideo();
    void endBufferedVideo();

private:
    struct BufferedVideo
    {
        Millis start = 0;
        std::uint32_t forcedTime = 0;
        long long bytes = 0;
        long long duration = 0;
    };

    // What has to be told once the lock is released.
    struct Effects
    {
        std::optional<int> newTimeOffset;
        bool isFirstKeyFrame = false;
    };

    _TCPRelayHeader headerOf(const MediaPackage &package) const;
    void followCameraClock(const MediaPackage &package, _TCPRelayHeader &header, Effects &effects);
    bool passesConfigurationGate(const _TCPRelayHeader &header);
    bool store(const MediaPackage &package, _TCPRelayHeader &header, bool hasStreamCallback, Effects &effects);
    void addKeyFrameTime(const MediaPackage &package, const _TCPRelayHeader &header, Effects &effects);
    void trackDeviceTime(const MediaPackage &package, const _TCPRelayHeader &header);
    bool hasRoomFor(std::size_t payloadSize) const;
    void append(const _TCPRelayHeader &header, std::string_view payload = {});

    const SessionContext &m_session;
    SessionOwner &m_owner;

    mutable std::mutex m_mutex; // guards all below
    bool m_isPlaying = false;
    std::optional<std::string> m_buffer; // while playing, unless a stream callback takes the media
    bool m_hasVideoConfig = false;
    bool m_hasAudioConfig = false;
    bool m_hasKeyFrame = false;
    Millis m_playStart = 0;
    int m_timeOffset = 0;
    std::uint32_t m_lastVideoTime = 0;
    std::uint32_t m_deliveredVideoTime = 0;
    long long m_deviceUtc = 0;
    std::uint32_t m_deviceUtcStamp = 0; // the raw time stamp that m_deviceUtc belongs to
    std::optional<BufferedVideo> m_bufferedVideo;
    transport::DelayWatch m_delay;
    StreamStatistics m_statistics;
};

} // namespace KESH
