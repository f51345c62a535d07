#pragma once

#include "p2p/P2PSession.h"
#include "p2p/Waiter.h"

#include <map>
#include <set>

namespace KESH {

// The transport's connection between this client and one camera, shared by all streams between the two. It closes with
// its last user. Thread-safe.
class P2PChannel
{
public:
    P2PChannel(P2PClientPtr client, std::string localId, std::string peerId, std::string channelId);
    ~P2PChannel() { DestroyChannel(); }

    const std::string localId;
    const std::string peerId;
    const std::string channelId;

    bool IsCreating() const { return m_isCreating; }
    bool IsWorking() const;
    // One of the CHANNAL_TYPE_… values of the transport.
    int connectType() const { return m_connectType; }
    KESHP2P::_channelInfo GetChannelInfo() const;

    // The waiter is woken by every status of the channel and of its sessions.
    void Watch(const std::shared_ptr<Waiter> &waiter);

    // Null unless the session works within the time-out.
    P2PSessionPtr CreateSession(Millis timeout, const std::shared_ptr<Waiter> &waiter);
    void DestroySession(const P2PSessionPtr &session);
    void DestroyChannel();

    // What the transport reports. SESSION_NEW adopts a session that the camera has opened.
    void OnChannelStatus(unsigned char status);
    void OnSessionStatus(const KESHP2P::_p2pSessionId &id, unsigned char status);
    void OnSessionData(std::uint32_t number, std::string_view bytes);

private:
    P2PSessionPtr GetSession(std::uint32_t number) const;
    void DestroyAllSessions();
    void wakeWatchers();

    const P2PClientPtr m_client;
    std::atomic<bool> m_isCreating{true};
    std::atomic<bool> m_isDestroyed{false};
    std::atomic<int> m_status{KESHP2P::CHANNEL_CLOSED};
    std::atomic<int> m_connectType{0};

    mutable std::mutex m_lock; // guards the two below
    std::map<std::uint32_t, P2PSessionPtr> m_sessionMap;
    std::set<std::weak_ptr<Waiter>, std::owner_less<>> m_watchers;
};

using P2PChannelPtr = std::shared_ptr<P2PChannel>;

} // namespace KESH
