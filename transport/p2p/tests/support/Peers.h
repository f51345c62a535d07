#pragma once

#include "Link.h"

#include <IceServers/IceServers.h>
#include <Wendal/P2PClient.h>

#include <condition_variable>
#include <vector>

class Peers;

// One client, driven through the exported functions, with a record of what its callbacks reported.
class Peer : public KESHP2P::_KESHP2PClient
{
public:
    using Session = KESHP2P::_p2pSessionId;

    Peer(Peers &peers, std::string name, short maxChannels);
    ~Peer() { KESHP2P::destroyP2PClient(this); }

    void deliver(unsigned char type, std::string text);
    int send(Session session, std::string_view data, bool encrypt = false, int timeoutMs = 60000);

    // Each waits for its event. The statuses leave the record when they are returned; 0 means that none came.
    int nextChannelStatus(const std::string &channelId);
    int nextSessionStatus(std::uint32_t sessionId, Session *session = nullptr);
    std::string receive(std::uint32_t sessionId, std::size_t size);
    // Drops the record.
    void forget();

    const std::string name;
    // Set these before the first channel. The handler may call the library.
    std::string offeredCandidateType; // empty for all
    std::function<void(const std::string &channelId, int status)> onChannelStatus;
    std::function<void(std::size_t size)> onData;

private:
    static Peer &of(KESHP2P::_KESHP2PClient *record) { return static_cast<Peer &>(*record); }
    void record(const std::function<void()> &change);
    bool waitFor(std::unique_lock<std::mutex> &lock, const std::function<bool()> &condition);

    Peers &m_peers;
    std::mutex m_lock; // guards the containers
    std::condition_variable m_changed;
    std::multimap<std::string, int> m_channelStatuses;
    std::multimap<std::uint32_t, std::pair<Session, int>> m_sessionStatuses;
    std::map<std::uint32_t, std::string> m_received;
};

// A viewer and a camera whose signalling is crossed, with the testbed's servers.
class Peers
{
public:
    enum class Route { Local, Stun, Relay };

    struct Stream
    {
        std::string channelId;
        int channelStatus = 0;
        Peer::Session atViewer, atCamera;
    };

    explicit Peers(short maxChannels = 32) : viewer(*this, "viewer", maxChannels), camera(*this, "camera", maxChannels)
    {
    }
    ~Peers();

    // Hides all candidates but those of one route, and leads that route over `link`.
    void useOnly(Route route);
    std::string openChannel(int timeoutMs = 60000);
    // `atCamera` stays invalid when it fails.
    Stream openSession(const std::string &channelId, unsigned char limitMode = KESHP2P::SESSION_NO_LIMIT);
    Stream connect();
    // Sends in both directions at once, an eighth of `size` to the camera, and compares what arrives.
    bool carriesIntact(const Stream &stream, std::size_t size);

    void forward(Peer &sender, unsigned char type, const std::string &to, std::string text);

    testbed::IceServers servers;
    Link link;

private:
    std::mutex m_lock; // guards m_isForwarding
    bool m_isForwarding = true;

public:
    Peer viewer, camera;
};

// Different for each seed, and without a short period.
std::string noise(std::size_t size, unsigned seed = 1);
