#pragma once

#include "manager/LinkStrategy.h"
#include "p2p/P2PBufferNew.h"
#include "relay/TCPBufferManager.h"

#include <condition_variable>

namespace KESH {

// The object behind a stream handle. It owns the relay session and, if asked for, the peer-to-peer session, and decides
// over which of them the media flows: an automatic live view starts on the relay, moves to peer-to-peer at a key frame
// and comes back when that link fails. Any thread may call it; one thread at a time reads.
class AudioVideoManager final : public SessionOwner
{
public:
    explicit AudioVideoManager(std::uint32_t flags);
    ~AudioVideoManager();

    int StartBuffer(const _tagtsParam *param);
    // Ends all waits and threads. No callback runs afterwards, and calls that are still under way fail soon.
    void Shutdown();

    int StartPlayback(bool start, long long deviceTime, EuChannelMode mode, const char *requestId,
                      const char *logParam);
    int ReadData(unsigned char *buffer, int capacity);
    long long GetIpcamTime();
    int PreSetupP2PChannel(const char *requestId);
    int SetRunningConfig(int command, const char *text);
    int SetNetworkStatus(bool isUp);
    // Empty when no link delivered an image in time.
    std::string GetLiveThumbnail(int width, int height, const char *requestId, int timeout);
    int AddAudioBuffer(void *captureBuffer);
    void RemoveAudioBuffer();
    int GetSDCardData(long long startTime, int span);
    void StopQuery();

    void SetCbUserData(void *user);
    void SetTypeCallback(PlayerTypeCallback callback);
    void SetInternalCallback(PlayerInternalCallback callback);
    // The other callbacks need nothing but storing.
    StreamCallbacks &callbacks() { return m_callbacks; }

    // Messages, queries and pushed talk audio always travel over the relay session.
    TCPBufferManager &relay() { return m_relayBuf; }
    P2PBufferNew *GetP2PBuffer() { return m_p2pBuf.get(); }

    // How the registry finds the stream that a signalling message belongs to.
    std::string GetPeerId() const;
    std::string GetLocalId() const;
    bool isServerStream() const { return m_initFlag & FLAG_WEBSOCKET; }

    void PrivateCb(PrivateCommand command, int value) override;

private:
    enum Link { Relay, P2P };

    // AudioVideoManager.cpp. The functions that start or stop a link need m_lock.
    std::unique_lock<std::recursive_mutex> lockForClient();
    void beginPlayback(long long deviceTime, EuChannelMode mode, const char *requestId);
    void forgetLink();
    void StartPlaybackWithMode(long long deviceTime, int mode, const char *requestId);
    void StopPlayback();
    void StopOnePlayback(Link link);
    void PlaybackAutomode();
    void TimerProc();
    void DealWithTypeCallback(NotificationType type, Json::Value members);
    std::string peer() const { return m_relayBuf.context().params()->dstdeviceid; }
    int p2pMode() const { return m_p2pBuf ? m_p2pBuf->GetP2PMode() : CHANNEL_MODE_NONE; }

    // AudioVideoManager_switch.cpp
    void LivePreviewAutomode(const char *requestId);
    bool NeedTryRelayFirst();
    void CheckStartP2PPlayback(const char *requestId);
    void onChannelStatus(bool isNormal);
    void ReportChannelStatus(bool isNormal);
    void requestLinkCheck(bool shouldRestart);
    void runLinkChecks();

    // AudioVideoManager_read.cpp
    int ReadDataAutoMode(unsigned char *buffer, int capacity);
    bool CheckCanSwitchP2P(int room);
    int readFromP2P(unsigned char *buffer, int capacity, Millis &switchCost);
    void ReportLinkSwitch(int from, int to, int rtt, Millis cost);

    // AudioVideoManager_thumbnail.cpp
    std::string fetchThumbnail(int width, int height, const char *requestId, int timeout);
    std::string fetchThumbnailOverP2P(int width, int height, const char *requestId, int timeout);
    void requestRelayThumbnail(int width, int height, const char *requestId, int timeout);
    std::string GetLiveThumbnailRelay(Millis timeout);

    const std::uint32_t m_initFlag;
    StreamCallbacks m_callbacks;
    TCPBufferManager m_relayBuf;
    const std::unique_ptr<P2PBufferNew> m_p2pBuf; // may be null
    LinkStrategy m_liveStrategy;
    LinkStrategy m_playbackStrategy;

    // Serialises starting, stopping and switching, and guards the plain fields that follow it. The sessions' threads
    // never take it, as stopping a session waits for them; for their callbacks see lockForClient.
    std::recursive_mutex m_lock;
    bool m_bInRelayPlaybackProc = false;
    bool m_bPreSetupPending = false;
    int m_relayLiveCount = 0;
    int m_p2pLiveCount = 0;
    int m_returnLiveCount = 0;
    Millis m_autoStartTime = 0;
    Millis m_relayStartTime = 0;
    Millis m_p2pStartTime = 0;
    Millis m_lastRttBadReport = 0;

    // Shared with the reader and the sessions' threads.
    std::atomic<bool> m_bExiting{false};
    std::atomic<bool> m_bStarted{false};
    std::atomic<bool> m_isStopHandedOver{false}; // by a callback, to the thread that was stopping its session
    std::atomic<bool> m_bAutoMode{false};
    std::atomic<bool> m_bInP2PPlaybackProc{false};
    std::atomic<bool> m_bP2PTalk{false};
    std::atomic<bool> m_bNotInLan{false};
    std::atomic<long long> m_playbackTime{0}; // 0 for live view
    std::atomic<int> m_curMode{CHANNEL_MODE_NONE};
    std::atomic<int> m_reportMode{CHANNEL_MODE_NONE};
    std::atomic<long long> m_recvDataSize{0}; // since the start or the last channel status
    std::atomic<Millis> m_lastStatusTime{0};
    std::atomic<bool> m_p2pDataRecv{false};
    std::atomic<bool> m_bCanSwitch{false};
    std::atomic<bool> m_bForceSwitch{false};
    std::atomic<std::uint32_t> m_firstP2PPts{0};
    std::atomic<std::uint32_t> m_switchTimestamp{0}; // peer-to-peer data counts from here on; 0 when no switch runs
    std::atomic<Millis> m_switchStartTime{0};

    std::mutex m_thumbnailMutex; // held by the one fetch that may run; guards m_bThumbTryRelay
    bool m_bThumbTryRelay = false;

    // A channel status only notes what is to be done; this thread does it.
    std::mutex m_linkCheckMutex; // guards the four below
    std::condition_variable m_linkCheckRequested;
    bool m_isLinkCheckPending = false;
    bool m_isRestartPending = false;
    std::thread m_linkCheckThread;
};

} // namespace KESH
