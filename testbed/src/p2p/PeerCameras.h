#pragma once

#include "PeerViewer.h"

#include <IceServers/IceServers.h>
#include <Testbed/Relay.h>

#include <functional>
#include <map>
#include <set>

namespace testbed {

// The peer-to-peer side of all cameras: one client of the transport, which accepts channels under any camera's serial
// number, and the STUN and TURN servers that it uses. They start with the first signalling message. Thread-safe.
class PeerCameras : private KESHP2P::_KESHP2PClient
{
public:
    // Carries a camera's signalling message back to a client.
    using SignalRoute = std::function<void(const std::string &camera, const std::string &text)>;

    explicit PeerCameras(RelayServer &server);
    // Ends all sessions. No route is used afterwards.
    void stop();

    // The reply to a client's request for STUN and TURN servers.
    std::string serverList();
    void handleSignal(const std::string &clientId, std::string text, SignalRoute route);

    void addFault(const std::string &camera, const StreamFault &fault);
    bool suffers(const std::string &camera, StreamFault::Kind kind) const;
    int viewerCount(const std::string &camera) const;

private:
    void startTransport();
    void sendSignal(unsigned char type, const std::string &from, const std::string &to, std::string text);
    void onChannelStatus(const std::string &channelId, unsigned char status);
    void onSessionStatus(const std::string &channelId, KESHP2P::_p2pSessionId session, unsigned char status);
    void onSessionData(const std::string &channelId, std::uint32_t session, std::string_view bytes);

    RelayServer &m_server;

    std::mutex m_transportMutex; // guards the two below, and the transport's start and end; callbacks never take it
    std::optional<IceServers> m_iceServers;
    bool m_isStopped = false;

    mutable std::mutex m_mutex;                                            // guards all below
    std::map<std::string, SignalRoute> m_routes;                           // by client
    std::map<std::pair<std::string, std::uint32_t>, PeerViewer> m_viewers; // by channel and session
    std::set<std::pair<std::string, StreamFault::Kind>> m_faults;
};

} // namespace testbed
