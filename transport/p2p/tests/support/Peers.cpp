/*
 * Runs two clients in one process and carries their signalling from one to the other. The
 * library's callbacks write events into each Peer's record under its lock, and the test thread
 * waits on that record and takes them out. Peers::forward sits between the clients, where it can
 * narrow the candidates and lead their traffic over the simulated link. A test picks the route
 * first, then opens a channel, then a session, and then sends data.
 */
#include "Peers.h"

#include <json/json.h>

#include <future>
#include <sstream>
#include <utility>

using namespace KESHP2P;

std::string noise(std::size_t size, unsigned seed)
{
    std::minstd_rand random(seed);
    std::string bytes(size, 0);
    for (char &byte : bytes)
        byte = static_cast<char>(random() >> 8);
    return bytes;
}

Peer::Peer(Peers &peers, std::string peerName, short maxChannels) : name(std::move(peerName)), m_peers(peers)
{
    initKESHP2PLogParams();
    setKESHP2PLevel(getenv("WENDAL_TEST_LOG") ? P2P_LOG_INFO : P2P_LOG_FATAL_ERROR);
    createP2PClient(this, maxChannels, 0);
    initP2PClient(this, "127.0.0.1", peers.servers.stunPort(), "127.0.0.1", peers.servers.relayPort());
    setP2PSignalHandler(this, [](auto *client, auto type, auto &, auto &to, auto *message, int) -> signed char {
        of(client).m_peers.forward(of(client), type, to, {message->data, message->data + message->length});
        return 0;
    });
    setP2PChanStatusCb(this, [](auto *client, auto &channelId, auto status) {
        Peer &self = of(client);
        if (self.onChannelStatus)
            self.onChannelStatus(channelId, status);
        // Statuses from 0 to 15 reach onChannelStatus only: 15 >> 4 is 0, while 16 >> 4 is 1. That
        // keeps 0 free to mean a timeout in nextChannelStatus.
        if (status >> 4)
            self.record([&] { self.m_channelStatuses.emplace(channelId, status); });
    });
    setP2PSessionStatusCb(this, [](auto *client, auto &, auto &session, auto status) {
        of(client).record([&] { of(client).m_sessionStatuses.insert({session.id, {session, status}}); });
    });
    setP2PSessionRecvCb(this, [](auto *client, auto &, auto &session, auto *data, auto length) {
        Peer &self = of(client);
        if (self.onData)
            self.onData(length);
        self.record([&] { self.m_received[session.id].append(reinterpret_cast<const char *>(data), length); });
    });
    // Started last, so that the callbacks are set before events come.
    startP2PClient(this);
}

void Peer::deliver(unsigned char type, std::string text)
{
    handleP2PSignal(this, type, reinterpret_cast<unsigned char *>(text.data()), text.size());
}

int Peer::send(Session session, std::string_view data, bool encrypt, int timeoutMs)
{
    auto *bytes = reinterpret_cast<unsigned char *>(const_cast<char *>(data.data()));
    return sendSessionData(this, session, bytes, data.size(), encrypt, timeoutMs);
}

void Peer::record(const std::function<void()> &change)
{
    const std::lock_guard lock(m_lock);
    change();
    m_changed.notify_all();
}

bool Peer::waitFor(std::unique_lock<std::mutex> &lock, const std::function<bool()> &condition)
{
    return m_changed.wait_for(lock, std::chrono::seconds(50), condition);
}

int Peer::nextChannelStatus(const std::string &channelId)
{
    std::unique_lock lock(m_lock);
    if (!waitFor(lock, [&] { return m_channelStatuses.count(channelId); }))
        return 0;
    // Equal keys stay in the order of their insertion, so lower_bound finds the oldest status.
    return m_channelStatuses.extract(m_channelStatuses.lower_bound(channelId)).mapped();
}

int Peer::nextSessionStatus(std::uint32_t sessionId, Session *session)
{
    std::unique_lock lock(m_lock);
    if (!waitFor(lock, [&] { return m_sessionStatuses.count(sessionId); }))
        return 0;
    const auto event = m_sessionStatuses.extract(m_sessionStatuses.lower_bound(sessionId)).mapped();
    if (session)
        *session = event.first;
    return event.second;
}

std::string Peer::receive(std::uint32_t sessionId, std::size_t size)
{
    std::unique_lock lock(m_lock);
    std::string &received = m_received[sessionId];
    // The 50 seconds count anew after each arrival. With 120000 of 300000 bytes there, the first
    // wait returns at once and the second needs more than 120000. Silence ends the loop, and the
    // caller gets the part that came. forget() must not run meanwhile, as it would destroy the
    // string behind `received`.
    for (std::size_t before = 0; received.size() < size && waitFor(lock, [&] { return received.size() > before; });)
        before = received.size();
    return std::exchange(received, {});
}

void Peer::forget()
{
    record([&] {
        m_channelStatuses.clear();
        m_sessionStatuses.clear();
        m_received.clear();
    });
}

Peers::~Peers()
{
    // Waits for a forward that is under way. Later signals are dropped, so none is delivered while
    // the two clients are being destroyed.
    const std::lock_guard lock(m_lock);
    m_isForwarding = false;
}

void Peers::useOnly(Route route)
{
    viewer.offeredCandidateType = route == Route::Local ? "local" : "stun";
    // For Relay the viewer still offers its stun candidates, so only the camera's end is relayed.
    camera.offeredCandidateType = route == Route::Relay ? "relay" : viewer.offeredCandidateType;
}

void Peers::forward(Peer &sender, unsigned char type, const std::string &to, std::string text)
{
    // Held during the delivery too, so handleP2PSignal must not signal again on this thread:
    // m_lock isn't recursive.
    const std::lock_guard lock(m_lock);
    if (!m_isForwarding)
        return;
    if (type == GET_SERVER)
        return sender.deliver(type, servers.serverList());

    if (!sender.offeredCandidateType.empty() && text.find("\"candidates\"") != std::string::npos) {
        Json::Value message, offered;
        std::istringstream(text) >> message;
        for (Json::Value &candidate : message["candidates"]) {
            // The alias replaces the port, so the other peer sends to the link and not straight to
            // the candidate.
            if (candidate["type"] == sender.offeredCandidateType)
                offered.append(candidate)["port"] = link.aliasOf(candidate["port"].asInt());
        }
        // Without a candidate of the wanted type, the whole message is dropped.
        if (offered.empty())
            return;
        message["candidates"] = offered;
        text = message.toStyledString();
    }
    for (Peer *receiver : {&viewer, &camera}) {
        if (receiver->name == to)
            receiver->deliver(type, text);
    }
}

std::string Peers::openChannel(int timeoutMs)
{
    std::string channelId;
    createP2PChannel(&viewer, viewer.name, camera.name, nullptr, timeoutMs, channelId);
    return channelId;
}

Peers::Stream Peers::openSession(const std::string &channelId, unsigned char limitMode)
{
    Stream stream;
    stream.channelId = channelId;
    // Both ends know the session by the same id, so the viewer's id finds the camera's event.
    if (createP2PSession(&viewer, channelId, nullptr, limitMode, stream.atViewer) == 0 &&
        viewer.nextSessionStatus(stream.atViewer.id) == SESSION_CREATE_OK)
        camera.nextSessionStatus(stream.atViewer.id, &stream.atCamera);
    return stream;
}

Peers::Stream Peers::connect()
{
    const std::string channelId = openChannel();
    const int status = viewer.nextChannelStatus(channelId);
    Stream stream = openSession(channelId);
    stream.channelStatus = status;
    return stream;
}

bool Peers::carriesIntact(const Stream &stream, std::size_t size)
{
    const auto carry = [&](Peer &sender, Peer::Session session, Peer &receiver, const std::string &data) {
        const std::size_t step = 100000;
        for (std::size_t at = 0; at < data.size(); at += step) {
            const auto part = std::string_view(data).substr(at, step);
            if (sender.send(session, part, true) != static_cast<int>(part.size()))
                return false;
        }
        return receiver.receive(session.id, data.size()) == data;
    };
    // The other seed keeps one direction's bytes from passing for the other's. If the download
    // fails, get() is skipped, but the future's destructor still waits for the thread, which uses
    // locals by reference.
    auto upstream =
        std::async(std::launch::async, [&] { return carry(viewer, stream.atViewer, camera, noise(size / 8, 2)); });
    return carry(camera, stream.atCamera, viewer, noise(size)) && upstream.get();
}
