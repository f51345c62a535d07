/*
 * Listens on a loopback port, gives each client a connection object with its own thread, and
 * routes messages and faults between callers and those connections. An accepting thread owns the
 * list of connections; a connection appears in the shared map only between enter() and leave().
 * One mutex guards that map, the waiting faults, the talkers and the recorded frames. Holding it
 * also keeps the connections in the map alive, as each must take it to leave before it is
 * destroyed.
 */
#include "RelayServer.h"

#include "../Cameras.h"
#include "../Distance.h"
#include "CameraReplies.h"
#include "RelayConnection.h"

#include <PlatformOs/Threads.h>
#include <RelayMessage.pb.h>

#include <netinet/in.h>
#include <netinet/tcp.h>
#include <openssl/rand.h>
#include <unistd.h>

#include <set>

namespace testbed {

namespace {

constexpr std::size_t framesKept = 2000; // for each camera

// These faults shape the answer to a connect request, so they are of no use to a connection that
// is already open.
bool hitsConnectRequest(const StreamFault &fault)
{
    return fault.kind == StreamFault::Refuse || fault.kind == StreamFault::HeadLength;
}

} // namespace

RelayServer::RelayServer(const std::function<void(SSL_CTX *)> &certify, Distance &distance, StateAccess stateAccess)
    : withState(std::move(stateAccess))
    , m_tls(SSL_CTX_new(TLS_server_method()))
    , m_distance(distance)
    , m_listener(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0))
{
    certify(m_tls.get());
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    auto *generic = reinterpret_cast<sockaddr *>(&address);
    socklen_t size = sizeof address;
    // The port was left at 0, so the system picks a free one, and getsockname() reads back which.
    if (bind(m_listener, generic, size) != 0 || listen(m_listener, SOMAXCONN) != 0 ||
        getsockname(m_listener, generic, &size) != 0) {
        // A constructor that throws gets no destructor call, so the socket is closed here.
        close(m_listener);
        throw std::runtime_error("the relay server gets no port");
    }
    m_port = ntohs(address.sin_port);
    m_thread = os::startThread("testbed-accept", [this] { acceptClients(); });
}

RelayServer::~RelayServer()
{
    // Shutting the listener down makes accept4() fail with EINVAL, which ends the accepting
    // thread. The descriptor is closed only at the end, so its number cannot be reused while that
    // thread might still use it.
    shutdown(m_listener, SHUT_RDWR);
    m_thread.join();
    // Joins every connection's thread. m_mutex must not be held here, because the threads need it
    // to leave.
    m_connections.clear();
    m_peers.stop();
    m_accessPoints.clear();
    close(m_listener);
}

void RelayServer::acceptClients()
{
    for (;;) {
        const int client = accept4(m_listener, nullptr, nullptr, SOCK_CLOEXEC | SOCK_NONBLOCK);
        if (client < 0 && errno == EINVAL) // the listener was shut down
            return;
        // Ended connections are cleared away only when accept4() returns, so they may linger until
        // the next client comes.
        m_connections.remove_if([](const RelayConnection &connection) { return connection.isOver(); });
        if (client < 0)
            continue;
        // During a simulated restart clients are accepted and closed at once.
        if (now() < m_downUntil) {
            close(client);
            continue;
        }
        const int on = 1;
        setsockopt(client, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
        // A list never moves its elements, which the pointers in m_open and the connections' own
        // threads depend on.
        m_connections.emplace_back(*this, m_distance.lengthen(client), m_tls.get());
    }
}

void RelayServer::addFault(const std::string &camera, const StreamFault &fault)
{
    // Relies on the order of the enumeration: PeerCut and the kinds after it belong to the peer
    // links.
    if (fault.kind >= StreamFault::PeerCut)
        return m_peers.addFault(camera, fault);
    const std::lock_guard lock(m_mutex);
    auto [entry, end] = m_open.equal_range(camera);
    if (fault.kind == StreamFault::Cut && fault.value > 0) { // the whole server restarts
        // A Cut with a value reaches the connections of all cameras, whichever was named; with 0
        // it cuts only those of the given camera.
        m_downUntil = now() + fault.value;
        unsigned char keys[80]; // the former TLS sessions are forgotten
        RAND_bytes(keys, sizeof keys);
        SSL_CTX_set_tlsext_ticket_keys(m_tls.get(), keys, sizeof keys);
        entry = m_open.begin();
        end = m_open.end();
    } else if (entry == end || hitsConnectRequest(fault)) {
        // Kept until a connection for this camera asks for it, in takeFault() or enter().
        m_waitingFaults.emplace(camera, fault);
        return;
    }
    for (; entry != end; ++entry)
        entry->second->addFault(fault);
}

std::optional<int> RelayServer::takeFault(const std::string &camera, StreamFault::Kind kind)
{
    const std::lock_guard lock(m_mutex);
    for (auto [entry, end] = m_waitingFaults.equal_range(camera); entry != end; ++entry) {
        if (entry->second.kind == kind)
            return m_waitingFaults.extract(entry).mapped().value;
    }
    return std::nullopt;
}

void RelayServer::enter(RelayConnection &connection)
{
    const std::lock_guard lock(m_mutex);
    m_open.emplace(connection.camera(), &connection);
    std::set<StreamFault::Kind> taken;
    for (auto [entry, end] = m_waitingFaults.equal_range(connection.camera()); entry != end;) {
        // A new connection gets the oldest fault of each kind. If two Stalls and an Error wait, it
        // takes one Stall and the Error, and the second Stall is left for the next connection.
        if (hitsConnectRequest(entry->second) || !taken.insert(entry->second.kind).second)
            ++entry;
        else
            connection.addFault(m_waitingFaults.extract(entry++).mapped());
    }
}

void RelayServer::leave(RelayConnection &connection)
{
    // Called before the lock, since setTalking() takes the same mutex.
    setTalking(connection, false);
    const std::lock_guard lock(m_mutex);
    const auto [first, end] = m_open.equal_range(connection.camera());
    // Several connections may share a camera, so the entry is found by its address. One that was
    // refused has no entry, and nothing is erased.
    const auto entry = std::find_if(first, end, [&](const auto &each) { return each.second == &connection; });
    if (entry != end)
        m_open.erase(entry);
}

void RelayServer::sendDeviceMessage(const std::string &camera, const std::string &text)
{
    // The message goes to all message streams either way, as they are filed under the empty camera
    // name.
    RelayMessage message = serverCommand(camera.empty() ? 38 : 33);
    if (!camera.empty())
        message.mutable_server_cmd()->set_device_id(camera);
    message.mutable_server_cmd()->set_content(text);
    send("", message.SerializeAsString(), false);
}

void RelayServer::send(const std::string &camera, const std::string &bytes, bool isFramed)
{
    const std::lock_guard lock(m_mutex);
    for (auto [entry, end] = m_open.equal_range(camera); entry != end; ++entry)
        entry->second->send(bytes, isFramed);
}

void RelayServer::sendToClient(const std::string &clientId, const std::string &body)
{
    // Message streams sort first, and a client's other streams only get what it has no message stream for.
    const std::lock_guard lock(m_mutex);
    const auto entry = std::find_if(m_open.begin(), m_open.end(),
                                    [&](const auto &each) { return each.second->clientId() == clientId; });
    // Without a stream of that client the body is dropped.
    if (entry != m_open.end())
        entry->second->send(body, false);
}

int RelayServer::connectionCount(const std::string &camera) const
{
    const std::lock_guard lock(m_mutex);
    return static_cast<int>(m_open.count(camera));
}

int RelayServer::viewerCount(const std::string &camera) const
{
    // Asked before locking, so m_mutex is not held during the call into the peer links.
    const int peerViewers = peerViewerCount(camera);
    const std::lock_guard lock(m_mutex);
    const auto [first, end] = m_open.equal_range(camera);
    return peerViewers +
           static_cast<int>(std::count_if(first, end, [](const auto &entry) { return entry.second->isPlaying(); }));
}

int RelayServer::openAccessPoint(const std::string &camera, const AccessPointKeys &keys, int port)
{
    const std::lock_guard lock(m_accessPointsMutex);
    return m_accessPoints.emplace_back(*this, camera, keys, port).port();
}

CameraMedia RelayServer::media(const std::string &camera) const
{
    // Optional, because the media can only be built inside the callback; withState must have run
    // it by the time it returns.
    std::optional<CameraMedia> media;
    withState([&](State &state) { media.emplace(state, cameraWith(state, camera)); });
    return *media;
}

void RelayServer::setTalking(const RelayConnection &connection, bool isTalking)
{
    const std::lock_guard lock(m_mutex);
    const auto current = m_talkers.find(connection.camera());
    // emplace() leaves an existing talker in place. If A talks and then B, A stays, and B ending
    // its talk changes nothing; once A ends, B's next package with data claims the speaker.
    if (isTalking)
        m_talkers.emplace(connection.camera(), &connection);
    else if (current != m_talkers.end() && current->second == &connection)
        m_talkers.erase(current);
}

std::string RelayServer::talker(const std::string &camera) const
{
    const std::lock_guard lock(m_mutex);
    const auto current = m_talkers.find(camera);
    return current != m_talkers.end() ? current->second->clientId() : "";
}

void RelayServer::record(const std::string &camera, const std::string &clientId, RelayFrame frame)
{
    frame.clientId = clientId;
    const std::lock_guard lock(m_mutex);
    std::deque<RelayFrame> &frames = m_frames[camera];
    frames.push_back(std::move(frame));
    // The oldest frame goes once a camera has more than 2000, so a long test may no longer find
    // its first ones.
    if (frames.size() > framesKept)
        frames.pop_front();
    m_frameArrived.notify_all();
}

std::vector<RelayFrame> RelayServer::frames(const std::string &camera, RelayFrame::Kind kind, int code) const
{
    // A count of 0 is satisfied at once, so this never waits for a frame.
    return waitForFrames(camera, kind, code, 0, {});
}

std::vector<RelayFrame> RelayServer::waitForFrames(const std::string &camera, RelayFrame::Kind kind, int code,
                                                   std::size_t count, std::chrono::milliseconds timeout) const
{
    std::vector<RelayFrame> found;
    std::unique_lock lock(m_mutex);
    m_frameArrived.wait_for(lock, timeout, [&] {
        // The check runs again at each wake-up and collects from scratch, or earlier matches would
        // appear twice.
        found.clear();
        if (const auto all = m_frames.find(camera); all != m_frames.end())
            std::copy_if(
                all->second.begin(), all->second.end(), std::back_inserter(found),
                [&](const RelayFrame &frame) { return frame.kind == kind && (code < 0 || frame.code == code); });
        return found.size() >= count;
    });
    // After a timeout this holds what was found, possibly fewer than `count`; it can also hold
    // more.
    return found;
}

} // namespace testbed
