/*
 * Links the transport's callbacks to one PeerViewer per session. A client's signalling enters
 * through handleSignal, which starts the transport when needed, and answers leave through
 * sendSignal by the route kept for that client. A new session adds a viewer, its bytes go to that
 * viewer, and its end only stops the viewer, which a later session event or stop() removes. Where
 * both mutexes are needed, m_transportMutex is taken before m_mutex; callbacks take only the
 * latter.
 */
#include "PeerCameras.h"

#include <algorithm>

namespace testbed {

using namespace KESHP2P;

namespace {

constexpr short maxChannels = 1024;

} // namespace

// The transport's log belongs to the process: a client that starts later sets its own level.
PeerCameras::PeerCameras(RelayServer &server) : m_server(server)
{
    initKESHP2PLogParams();
    setKESHP2PLevel(P2P_LOG_FATAL_ERROR);
}

// Needs m_transportMutex.
void PeerCameras::startTransport()
{
    // Once stopped, a late signalling message must not create a second client.
    if (client || m_isStopped)
        return;
    // The servers must exist before the client, which is told their ports; serverList may have
    // started them already.
    if (!m_iceServers)
        m_iceServers.emplace();
    // The transport hands back the base record that it was given, which is this object, so the
    // cast down is valid.
    static constexpr auto self = [](_KESHP2PClient *record) { return static_cast<PeerCameras *>(record); };
    createP2PClient(this, maxChannels, 0);
    initP2PClient(this, "127.0.0.1", m_iceServers->stunPort(), "127.0.0.1", m_iceServers->relayPort());
    // The text is built from pointer and length, so zero bytes in a message survive.
    setP2PSignalHandler(this, [](auto *record, auto type, auto &from, auto &to, auto *message, int) -> signed char {
        self(record)->sendSignal(type, from, to, {message->data, message->data + message->length});
        return 0;
    });
    setP2PChanStatusCb(this, [](auto *record, auto &id, auto status) { self(record)->onChannelStatus(id, status); });
    setP2PSessionStatusCb(this, [](auto *record, auto &id, auto &session, auto status) {
        self(record)->onSessionStatus(id, session, status);
    });
    setP2PSessionRecvCb(this, [](auto *record, auto &id, auto &session, auto *data, auto length) {
        self(record)->onSessionData(id, session.id, {reinterpret_cast<const char *>(data), length});
    });
    // Comes last, so that no event can arrive before its handler is set.
    startP2PClient(this);
}

void PeerCameras::stop()
{
    const std::lock_guard transport(m_transportMutex);
    m_isStopped = true;
    stopP2PClient(this, true);
    // The viewers are moved out under the lock but destroyed without it: each destructor joins a
    // thread that may be waiting for m_mutex in suffers. The client goes last, because those
    // threads still use it to send and to close their sessions.
    std::unique_lock lock(m_mutex);
    auto viewers = std::move(m_viewers);
    m_viewers.clear();
    lock.unlock();
    viewers.clear();
    destroyP2PClient(this);
}

std::string PeerCameras::serverList()
{
    const std::lock_guard transport(m_transportMutex);
    if (!m_iceServers)
        m_iceServers.emplace();
    return m_iceServers->serverList();
}

void PeerCameras::handleSignal(const std::string &clientId, std::string text, SignalRoute route)
{
    {
        // The route is stored first, as the answer may come while the message is still being
        // handled. The scope releases m_mutex before m_transportMutex is taken, which keeps the
        // lock order.
        const std::lock_guard lock(m_mutex);
        m_routes[clientId] = std::move(route);
    }
    const std::lock_guard transport(m_transportMutex);
    startTransport();
    handleP2PSignal(this, THROUGH_NAT_INFO, reinterpret_cast<unsigned char *>(text.data()), text.size());
}

void PeerCameras::sendSignal(unsigned char type, const std::string &from, const std::string &to, std::string text)
{
    // The transport asks for its own servers here and gets the list at once, without any client.
    // m_iceServers is read without its mutex, as startTransport fills it before the client exists.
    if (type == GET_SERVER) {
        text = m_iceServers->serverList();
        handleP2PSignal(this, type, reinterpret_cast<unsigned char *>(text.data()), text.size());
        return;
    }
    std::unique_lock lock(m_mutex);
    // An unknown receiver yields an empty route and the message is dropped. The route is copied so
    // that it runs without the lock.
    const SignalRoute route = m_routes[to];
    lock.unlock();
    if (route)
        route(from, text);
}

void PeerCameras::onChannelStatus(const std::string &channelId, unsigned char status)
{
    if (status != CHANNEL_CLOSED)
        return;
    destroyP2PChannel(this, channelId);
    const std::lock_guard lock(m_mutex);
    // One channel can carry several sessions, so each viewer on it is stopped. They stay in the
    // map until they are over.
    for (auto &[key, viewer] : m_viewers) {
        if (viewer.channelId == channelId)
            viewer.stop();
    }
}

void PeerCameras::onSessionStatus(const std::string &channelId, _p2pSessionId session, unsigned char status)
{
    _channelInfo channel;
    getChannelInfo(this, channelId, channel);
    const std::lock_guard lock(m_mutex);
    // Erasing joins the viewer's thread while m_mutex is held. This cannot block for long, because
    // isOver turns true only as the thread's last step.
    for (auto entry = m_viewers.begin(); entry != m_viewers.end();)
        entry = entry->second.isOver() ? m_viewers.erase(entry) : std::next(entry);
    if (status == SESSION_NEW)
        m_viewers.try_emplace({channelId, session.id}, m_server, _KESHP2PClient{client}, session, channel);
    else if (const auto found = m_viewers.find({channelId, session.id}); found != m_viewers.end())
        found->second.stop();
}

void PeerCameras::onSessionData(const std::string &channelId, std::uint32_t session, std::string_view bytes)
{
    const std::lock_guard lock(m_mutex);
    if (const auto found = m_viewers.find({channelId, session}); found != m_viewers.end())
        found->second.receive(bytes);
}

void PeerCameras::addFault(const std::string &camera, const StreamFault &fault)
{
    const std::lock_guard transport(m_transportMutex);
    const std::lock_guard lock(m_mutex);
    // A cut and a delay act on the viewers present now; later viewers start without them. Other
    // kinds are remembered until the same kind comes with the value `over`.
    if (fault.kind == StreamFault::PeerCut) {
        for (auto &[key, viewer] : m_viewers) {
            if (viewer.camera == camera)
                destroyP2PChannel(this, viewer.channelId);
        }
    } else if (fault.kind == StreamFault::PeerLate) {
        for (auto &[key, viewer] : m_viewers) {
            if (viewer.camera == camera)
                viewer.setMediaDelay(std::chrono::milliseconds(fault.value));
        }
    } else if (fault.value == StreamFault::over) {
        m_faults.erase({camera, fault.kind});
    } else {
        m_faults.emplace(camera, fault.kind);
    }
}

bool PeerCameras::suffers(const std::string &camera, StreamFault::Kind kind) const
{
    const std::lock_guard lock(m_mutex);
    return m_faults.count({camera, kind}) > 0;
}

int PeerCameras::viewerCount(const std::string &camera) const
{
    const std::lock_guard lock(m_mutex);
    // Sessions that are open but were refused, or have not asked for media yet, do not count.
    return static_cast<int>(std::count_if(m_viewers.begin(), m_viewers.end(), [&](const auto &entry) {
        return entry.second.camera == camera && entry.second.isPlaying();
    }));
}

} // namespace testbed
