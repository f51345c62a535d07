#pragma once

#include "common/CLiveThumbInfo.h"
#include "common/ConnectParams.h"
#include "common/SessionOwner.h"
#include "common/StreamCallbacks.h"

namespace KESH {

// The peer-to-peer session of a stream.
// PLACEHOLDER: it never gets a channel.
class P2PBufferNew
{
public:
    struct ChannelState
    {
        std::string localNatType;
        std::string peerNatType;
        int rtt = 0;
    };

    P2PBufferNew(SessionOwner &, const StreamCallbacks &) {}

    int StartBuffer(const ConnectParams &) { return 0; }
    // No callback runs once it has returned.
    void Stop() {}
    int StartPlayback(bool /*start*/, long long /*time*/, int /*mode*/, const char * /*requestId*/) { return 0; }
    int PreSetupChannel(int /*count*/, const char * /*requestId*/) { return 0; }
    void UpdatePbParam(const std::string &) {}
    void UpdateConnectParam(const ConnectUpdate &) {}
    void SetTimeOffset(int) {}
    int SetNetworkStatus(bool /*up*/) { return 0; }

    int ReadData(unsigned char * /*buffer*/, int /*capacity*/) { return 0; }
    std::uint32_t GetPlayPts() const { return 0; }
    long long GetIpcamTime() const { return 0; }
    int GetP2PMode() const { return CHANNEL_MODE_NONE; }
    int GetChannelRTT() const { return -1; }
    bool GetChannelInfo(ChannelState &) const { return false; }

    int StartAudioTalk(void * /*audioBuffer*/) { return 0; }
    void StopAudioTalk() {}

    void SetLiveThumbnailParam(int width, int height, const char *requestId, int timeout)
    {
        m_thumbnails.SetLiveThumbnailParam(width, height, requestId, timeout);
    }
    CLiveThumbInfo &thumbnails() { return m_thumbnails; }
    void StopThumbnailWait() { m_thumbnails.Disable(); }

private:
    CLiveThumbInfo m_thumbnails;
};

} // namespace KESH
