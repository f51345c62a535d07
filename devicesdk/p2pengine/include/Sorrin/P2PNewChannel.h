#pragma once

#include <Sorrin/Export.h>
#include <Wendal/P2PClient.h>

#include <atomic>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <string>

namespace zarn {

struct SORRIN_API _P2PChannelInfo
{
    std::string localId;
    std::string peerId;
    std::string channelId;
    KESHP2P::_KESHP2PClient *client = nullptr; // the engine's
    void *context = nullptr;                   // the host's own

    // The ids as a line of JSON.
    std::string ToString() const;
};

// A session: one of the byte streams in a channel. The record that the engine hands out closes its session when the
// last holder releases it; a copy of the record does not.
struct SORRIN_API _P2PSessionInfo
{
    _P2PSessionInfo() = default;
    _P2PSessionInfo(const _P2PSessionInfo &other);
    _P2PSessionInfo &operator=(const _P2PSessionInfo &other);

    // Forgets the session, but not onRecv.
    void Reset();
    bool IsConnected() const;

    KESHP2P::_p2pSessionId id;
    std::atomic<int> status{KESHP2P::SESSION_UNKNOW};
    KESHP2P::_KESHP2PClient *client = nullptr;

    // The host's own. Set them in the callback that reports the session, before any data arrives. `onRecv` runs on the
    // transport's thread. Where callbacks for closed sessions are set, both are cleared at the end. Let them hold
    // channel and session only by weak pointers.
    std::shared_ptr<void> userData;
    std::function<void(const unsigned char *data, unsigned length)> onRecv;
};

// A connection between a local id and a peer, which carries sessions. Thread-safe. The engine creates it and forwards
// the transport's events; hosts use what comes before "for the engine".
class SORRIN_API P2PNewChannel
{
public:
    explicit P2PNewChannel(const _P2PChannelInfo &info);
    // Closes the channel and its sessions.
    ~P2PNewChannel();
    P2PNewChannel(const P2PNewChannel &) = delete;
    P2PNewChannel &operator=(const P2PNewChannel &) = delete;

    std::string LocalId() const;
    std::string PeerId() const;
    std::string GetChannelId() const;
    void *Context() const;

    // "P2P_Local", "P2P" across NAT, or "reTurn" through the relay server.
    std::string ConnectType() const;
    int GetRTT() const; // round-trip time in milliseconds

    // Both follow what the host reports with OnChannelStatus(). A status is one of the CHANNEL_ constants.
    bool IsConnected() const;
    bool NeedReconnect() const;
    void OnChannelStatus(unsigned char status, const std::string &connectType);

    // Opens a further session. The engine's callbacks report when it is ready. Returns null when the channel is not
    // connected or has 20 sessions.
    std::shared_ptr<_P2PSessionInfo> CreateSession();
    std::shared_ptr<_P2PSessionInfo> GetSession(const KESHP2P::_p2pSessionId &id) const;
    std::shared_ptr<_P2PSessionInfo> GetSession(unsigned number) const;
    std::map<unsigned, std::shared_ptr<_P2PSessionInfo>> GetSessionMap() const;
    // Lets go of the session, which closes it unless the host still holds it.
    void DestorySession(const KESHP2P::_p2pSessionId &id);

    // Waits up to 15 seconds for room, which a callback must not do: nothing makes room meanwhile. Returns how many
    // bytes were accepted, or a negative number after a failure.
    int SendSessionData(KESHP2P::_p2pSessionId &id, unsigned char *data, unsigned length);

    // Always returns 0.
    int DestroyChannel();

    // ---- for the engine ----
    void SetConnecType(const std::string &connectType);
    void SetRTT(int milliseconds);
    std::shared_ptr<_P2PSessionInfo> NewSession(const KESHP2P::_p2pSessionId &id);
    void OnSessionStatus(const KESHP2P::_p2pSessionId &id, unsigned char status);
    void OnChannelRecv(KESHP2P::_p2pSessionId &id, const unsigned char *data, unsigned length);

private:
    friend class P2PEngine;
    using SessionMap = std::map<unsigned, std::shared_ptr<_P2PSessionInfo>>;

    void DestorySession();
    std::shared_ptr<_P2PSessionInfo> makeSession(const KESHP2P::_p2pSessionId &id) const;
    void dropReceiver(_P2PSessionInfo &session);

    const _P2PChannelInfo m_info;
    mutable std::mutex m_lock; // guards the two below and the sessions' receivers
    std::string m_connectType = "P2P";
    SessionMap m_sessions;
    std::atomic<int> m_status{KESHP2P::CHANNEL_UNKNOW};
    std::atomic<bool> m_isOpen{false}; // as the transport says
    std::atomic<int> m_rtt{0};
};

} // namespace zarn
