#pragma once

#include "p2p/CMsgList.h"
#include "p2p/P2PChannel.h"

#include <optional>
#include <string>

namespace KESH {

// A signalling message that waited for the websocket stream to connect.
struct P2PCacheMsg
{
    int type = 0;
    std::string fromId;
    std::string toId;
    std::string payload;
};

// True when a stream took the message.
using P2PMsgCallback = bool (*)(unsigned char signalType, const std::string &fromId, const std::string &toId,
                                const std::string &payload);
using P2PRttCallback = void (*)(const std::string &channelId, const std::string &localId, const std::string &peerId,
                                int rtt);

// The process's one client of the peer-to-peer transport, and its channels. It carries the signalling between the
// transport and the streams. Thread-safe, but set-up and Uninit must not overlap.
class P2PChannelMgr
{
public:
    static P2PChannelMgr &GetInstance();

    void SetMsgCallback(P2PMsgCallback onMessage, P2PRttCallback onRtt);
    // Only the first call with two hosts counts, until Uninit.
    void SetServerAddr(const std::string &stunHost, int stunPort, const std::string &turnHost, int turnPort);
    void Init();
    int StartP2PClient();
    // Channels that streams still hold stop working.
    void Uninit();

    // The working channel between these two, opened if there is none. Null after the time-out or when the waiter is
    // cancelled. With `shouldReport` a new channel's outcome goes into the statistics.
    P2PChannelPtr CheckCreateChannel(const std::string &localId, const std::string &peerId, Millis timeout,
                                     bool shouldReport, const std::shared_ptr<Waiter> &waiter);

    // `type` is a P2PMsgType.
    void HandleP2PMsg(int type, const std::string &message);
    std::optional<P2PCacheMsg> GetCacheP2PMsg();

    CMsgList &msgList() { return m_msgList; }

private:
    P2PClientPtr client() const;
    P2PChannelPtr FindChannel(const std::string &channelId) const;
    P2PChannelPtr findOrCreateChannel(const std::string &localId, const std::string &peerId, bool &isNew);
    bool closePeersChannel(const std::string &channelId);
    void OnChannelStatus(const std::string &channelId, unsigned char status);

    // The transport's callbacks.
    using Client = KESHP2P::_KESHP2PClient;
    static signed char SendP2PMsg(Client *, unsigned char type, const std::string &fromId, const std::string &toId,
                                  KESHP2P::_uint8Array *message, int);
    static void onP2pChannelStatus(Client *, const std::string &channelId, unsigned char status);
    static void onSessionStatusCb(Client *, const std::string &channelId, KESHP2P::_p2pSessionId &id,
                                  unsigned char status);
    static void onSessionDataCb(Client *, const std::string &channelId, KESHP2P::_p2pSessionId &id,
                                const unsigned char *data, unsigned length);
    static void onRTTCb(Client *, const std::string &channelId, int rtt);

    CMsgList m_msgList;
    std::atomic<P2PMsgCallback> m_pfnMsgCb{nullptr};
    std::atomic<P2PRttCallback> m_pfnRttCb{nullptr};

    // Of the thread that sets up.
    bool m_bStarted = false;
    std::string m_stunServer;
    std::string m_turnServer;
    int m_stunPort = 0;
    int m_turnPort = 0;

    mutable std::mutex m_lock; // guards all below
    P2PClientPtr m_client;     // null unless initialised
    std::map<std::string, std::weak_ptr<P2PChannel>> m_channelMap;
    std::optional<P2PCacheMsg> m_cacheMsg;
};

} // namespace KESH
