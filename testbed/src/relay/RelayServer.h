#pragma once

#include "../Call.h"
#include "../OpenSslPointer.h"
#include "../p2p/AccessPoint.h"
#include "../p2p/PeerCameras.h"

#include <Testbed/Relay.h>

#include <openssl/ssl.h>

#include <atomic>
#include <condition_variable>
#include <deque>
#include <list>
#include <mutex>
#include <optional>
#include <thread>

namespace testbed {

class Distance;
class RelayConnection;

// Accepts the relay's connections, and holds what they share with each other and with the cameras' other links.
class RelayServer final : public Relay
{
public:
    // Runs a function with the service's state, under the service's lock.
    using StateAccess = std::function<void(const std::function<void(State &)> &)>;

    // Listens on any free port; the lookup service names it. Throws std::runtime_error when it gets none.
    RelayServer(const std::function<void(SSL_CTX *)> &certify, Distance &distance, StateAccess stateAccess);
    ~RelayServer();

    int port() const override { return m_port; }
    void addFault(const std::string &camera, const StreamFault &fault) override;
    void sendDeviceMessage(const std::string &camera, const std::string &text) override;
    void send(const std::string &camera, const std::string &bytes, bool isFramed) override;
    int connectionCount(const std::string &camera) const override;
    int viewerCount(const std::string &camera) const override;
    int peerViewerCount(const std::string &camera) const override { return m_peers.viewerCount(camera); }
    int openAccessPoint(const std::string &camera, const AccessPointKeys &keys, int port) override;
    std::vector<RelayFrame> frames(const std::string &camera, RelayFrame::Kind kind, int code) const override;
    std::vector<RelayFrame> waitForFrames(const std::string &camera, RelayFrame::Kind kind, int code, std::size_t count,
                                          std::chrono::milliseconds timeout) const override;

    // For the connections.
    const StateAccess withState;
    // From here on the time stamps of live streams count.
    std::int64_t clockStart() const { return m_clockStart; }
    std::optional<int> takeFault(const std::string &camera, StreamFault::Kind kind);
    void enter(RelayConnection &connection);
    void leave(RelayConnection &connection);
    void record(const std::string &camera, const std::string &clientId, RelayFrame frame);
    CameraMedia media(const std::string &camera) const;
    PeerCameras &peers() { return m_peers; }
    void sendToClient(const std::string &clientId, const std::string &body);
    // The first client to talk has the camera's speaker until it ends its talk or leaves.
    void setTalking(const RelayConnection &connection, bool isTalking);
    std::string talker(const std::string &camera) const;

private:
    void acceptClients();

    const std::int64_t m_clockStart = now() - 10 * 60 * 1000;
    const OpenSslPointer<SSL_CTX, SSL_CTX_free> m_tls;
    Distance &m_distance;
    const int m_listener;
    int m_port = 0;
    std::atomic<std::int64_t> m_downUntil{0}; // as now(); clients are turned away until then

    mutable std::mutex m_mutex;                           // guards the four below
    std::multimap<std::string, RelayConnection *> m_open; // by camera
    std::multimap<std::string, StreamFault> m_waitingFaults;
    std::map<std::string, const RelayConnection *> m_talkers;
    std::map<std::string, std::deque<RelayFrame>> m_frames;
    mutable std::condition_variable m_frameArrived;

    PeerCameras m_peers{*this};
    std::mutex m_accessPointsMutex; // guards m_accessPoints
    std::list<AccessPoint> m_accessPoints;

    std::list<RelayConnection> m_connections; // of the accepting thread, and of the destructor after it
    std::thread m_thread;
};

} // namespace testbed
