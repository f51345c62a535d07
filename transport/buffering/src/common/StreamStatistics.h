#pragma once

#include "common/Clock.h"

#include <Corvane/Types.h>

#include <string>

namespace KESH {

// Counts the packets of one playback and reports them when it ends. Its session serialises the calls.
class StreamStatistics
{
public:
    void Begin(const std::string &action, int channelNo, long long playbackTime, const std::string &peerId,
               const std::string &requestId);
    void AddPacket(const _TCPRelayHeader &header);
    // Calls the client: hold no lock.
    void Report();

private:
    struct Track
    {
        void add(const _TCPRelayHeader &header);

        std::uint32_t count = 0;
        std::uint32_t gaps = 0;
        std::uint64_t bytes = 0;
        std::uint32_t lastSequence = 0;
    };

    Track m_audio;
    Track m_video;
    std::uint32_t m_keyFrames = 0;
    bool m_isActive = false;
    Millis m_start = 0;
    Millis m_firstKeyFrame = 0;
    long long m_playbackTime = 0;
    int m_channelNo = -1;
    std::string m_action;
    std::string m_requestId;
    std::string m_peerId;
};

} // namespace KESH
