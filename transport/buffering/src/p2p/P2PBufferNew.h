#pragma once

#include "common/CLiveThumbInfo.h"
#include "common/ConnectParams.h"
#include "common/SessionOwner.h"
#include "common/StreamCallbacks.h"
#include "p2p/CallbackGate.h"
#include "p2p/P2PAudioTalkNew.h"
#include "p2p/P2PMediaBuffer.h"
#include "p2p/P2PMessage.h"

namespace Json {
class Value;
}

namespace KESH {

// The peer-to-peer session of a stream. While a playback or a pre-setup is in force, a worker thread keeps a channel
// to the camera and, for a playback, a session in it. The channel outlasts the playback. Starting, pre-setup and
// stopping must not overlap; any thread may call the rest.
class P2PBufferNew
{
public:
    P2PBufferNew(SessionOwner &owner, const StreamCallbacks &callbacks);
    ~P2PBufferNew();

    int StartBuffer(const ConnectParams &params);
    // No callback runs once it has returned.
    void Stop();
    // `time` is 0 for live view. A start during a playback repeats the start message on the same session.
    int StartPlayback(bool start, long long time, int mode, const char *requestId);
    // Tries `count` times to open the channel, without playing.
    int PreSetupChannel(int count, const char *requestId);
    void UpdatePbParam(const std::string &text);
    void UpdateConnectParam(const ConnectUpdate &update);
    void SetTimeOffset(int offset) { m_media.SetTimeOffset(offset); }
    int SetNetworkStatus(bool up);
    // For the worker's callbacks: whether the caller is the worker, and whether a stop is waiting for it to end.
    bool IsWorkerThread() const;
    bool IsWorkerAwaited() const { return m_waiter->IsCancelled(); }

    int ReadData(unsigned char *buffer, int capacity);
    void setLongestDelay(Millis limit) { m_media.setLongestDelay(limit); }
    void qualityChanged() { m_media.qualityChanged(); }
    std::uint32_t GetPlayPts() const { return m_media.GetPlayPts(); }
    long long GetIpcamTime() const { return m_media.GetIpcamTime(); }
    // CHANNEL_MODE_NONE and -1 without a channel.
    int GetP2PMode() const;
    int GetChannelRTT() const;
    bool GetChannelInfo(KESHP2P::_channelInfo &info) const;

    int StartAudioTalk(void *audioBuffer);
    void StopAudioTalk() { m_talk.Stop(); }

    // Thumbnail requests travel on the playback's session.
    bool HasSession() const { return m_hasSession; }
    void SetLiveThumbnailParam(int width, int height, const char *requestId, int timeout);
    CLiveThumbInfo &thumbnails() { return m_thumbnails; }
    void StopThumbnailWait() { m_thumbnails.Disable(); }

    // For the channel manager: they find the stream between the two ends.
    static bool sOnP2PMsg(unsigned char signalType, const std::string &fromId, const std::string &toId,
                          const std::string &payload);
    static void sOnRTT(const std::string &channelId, const std::string &localId, const std::string &peerId, int rtt);

private:
    // P2PBufferNew.cpp
    void beginPlayback(long long time, int mode, const char *requestId);
    void endPlayback();
    void StartP2PThread();
    void StopP2PThread();
    void onRoundTrip(const std::string &channelId, int rtt);
    void OnSessionData(const RelayMessage &message, std::string_view payload);
    void notify(NotificationType type, Json::Value members) const;
    ConnectParams params() const;
    P2PChannelPtr channel() const;

    // P2PBufferNew_worker.cpp
    void P2PBufferNewProc();
    bool shouldWorkerGoOn();
    P2PChannelPtr connect(bool shouldReport);
    bool refusesChannelMode();
    void play(P2PChannel &channel);
    bool sendDueMessage(P2PSession &session);
    std::string ConstructPlaybackMsg();
    std::string constructUpdateParamMsg();

    SessionOwner &m_owner;
    const StreamCallbacks &m_callbacks;
    const std::shared_ptr<Waiter> m_waiter = std::make_shared<Waiter>();
    const std::shared_ptr<CallbackGate> m_gate = std::make_shared<CallbackGate>();
    P2PMediaBuffer m_media;
    P2PAudioTalkNew m_talk;
    P2PMessage m_messages;
    CLiveThumbInfo m_thumbnails;
    std::atomic<bool> m_hasSession{false};
    std::atomic<bool> m_isSessionLate{false};   // the next one begins with the newest key frame
    std::atomic<bool> m_hasFallenBehind{false}; // until a reader knows
    std::thread m_worker;

    mutable std::mutex m_lock; // guards all below
    ConnectParams m_params;
    P2PChannelPtr m_p2pChannel;
    bool m_isPlaying = false;
    int m_preSetupsLeft = 0;
    bool m_isWorkerRunning = false;
    bool m_needsStart = false;
    long long m_playbackTime = 0;
    int m_requestedMode = CHANNEL_MODE_NONE;
    std::string m_playbackParam;
    bool m_isParamPending = false;
    std::string m_requestId;
    std::string m_deviceLogRequestId;
    std::string m_statisticsRequestId;
};

} // namespace KESH
