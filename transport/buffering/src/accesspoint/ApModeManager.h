#pragma once

#include "accesspoint/Cipher.h"
#include "common/MsgListManager.h"

#include <Corvane/Types.h>

#include <atomic>

namespace Json {
class Value;
}

namespace KESH {

struct APModeStartParam
{
    std::string localId;
    std::string peerId;
    std::string keyText;
    std::string ivText;
    std::string deviceKey;
    std::string serverAddress;
    int port = 0;
};

// The UDP link to a camera that is its own access point. It takes the place of the relay connection: each datagram is
// one encrypted JSON object. The media flows peer-to-peer, with the signalling on this link.
class ApModeManager
{
public:
    enum MessageKind { DeviceMessage = 1, Timeline = 2, LinkStatus = 3 };
    using Callback = std::function<void(MessageKind kind, const Json::Value &message)>;

    // Both before the link starts. The callback runs on the link's thread.
    void SetMsgCallback(Callback callback) { m_pfnMsgCb = std::move(callback); }
    void SetMsgListManager(MsgListManager *list);

    // Runs the link on the calling thread until Stop.
    int startAPModeProc(const APModeStartParam &param);

    // Any thread may call these.
    void Stop();
    // The link reconnects at once with the new address and keys.
    int UpdateAPModeParam(const _APModeUpdateParam &param);

private:
    enum MessageType { Ping = 2, P2PCommand = 3, ClientMessage = 4, TimelineQuery = 5 };

    void DeriveKey();
    int createUDPConnectToAPServer() const;
    void loopWithAPServer(int socket);
    bool checkCanWrite(std::string &datagram);
    void releaseHeldMessage(bool wasSent);
    bool receive(int socket);
    std::string SerializeXmppMsg(const OutgoingMessage &message) const;
    std::string encryptAPRequestMessage(MessageType type, Json::Value request) const;
    bool decryptAPResponseMessage(std::string_view datagram);
    bool handleResponse(const Json::Value &response);
    void reportLinkState(bool isLinked) const;
    void report(MessageKind kind, const Json::Value &message) const;

    Callback m_pfnMsgCb;
    MsgListManager *m_msgList = nullptr;
    std::atomic<bool> m_bStop{false};
    std::atomic<bool> m_bParamUpdated{false};

    // Of the link's thread.
    std::string m_peerId;
    MsgListManager::Taken m_held;
    Millis m_lastPingTime = 0;
    bool m_bWaitPong = false;
    bool m_bLinked = false;

    mutable std::mutex m_lock; // guards all below
    std::condition_variable m_interrupted;
    APModeStartParam m_param;
    bool m_hasNewerAddress = false; // than the start's
    AesBlock m_key{};
    AesBlock m_iv{};
};

} // namespace KESH
