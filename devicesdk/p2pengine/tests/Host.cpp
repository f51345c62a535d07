/*
 * Links the engine of the test process with that of a forked camera process over a socket pair.
 * Signals from one engine cross the socket into the other's HandleSignal(), and events are queued
 * under m_lock until next() takes them. A receiver thread reads the socket until the other end
 * closes and then queues "end". The camera side uses the same class, but echoes session data and
 * reports its events across the socket.
 */
#include "Host.h"

#include <json/json.h>

#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <sstream>

using namespace KESHP2P;
using namespace zarn;

namespace {

constexpr char signalKind = 's', eventKind = 'e';

} // namespace

int Host::startCamera()
{
    std::filesystem::current_path(getenv("HOME")); // the logs of both go into the test's folder
    int sockets[2];
    if (socketpair(AF_UNIX, SOCK_SEQPACKET, 0, sockets) != 0)
        std::abort();
    if (fork() == 0) {
        // The child closes its copy of the test's end, or recv() would never report that the test
        // has closed it.
        close(sockets[0]);
        runCamera(sockets[1]);
        std::exit(0);
    }
    close(sockets[1]);
    return sockets[0];
}

void Host::runCamera(int socket)
{
    // The first message names the servers.
    std::string servers(65536, '\0');
    servers.resize(std::size_t(recv(socket, servers.data(), servers.size(), 0)));
    // After the two leading bytes, "5000 5001 {}" gives length 10, so the list starts at 12.
    int stunPort = 0, relayPort = 0, length = 0;
    std::sscanf(servers.c_str() + 2, "%d %d %n", &stunPort, &relayPort, &length);

    Host host(socket, stunPort, relayPort, servers.substr(2 + std::size_t(length)));
    host.engine.SetOnAccept([&](const auto &channel, const auto &session, auto &, auto &) {
        // Weak, because the session owns this handler and a strong reference to it would form a
        // cycle.
        const std::weak_ptr carrier = std::static_pointer_cast<P2PNewChannel>(channel);
        const std::weak_ptr record = std::static_pointer_cast<_P2PSessionInfo>(session);
        record.lock()->onRecv = [&host, carrier, record](const unsigned char *data, unsigned size) {
            host.record({"data", carrier.lock(), record.lock(), {data, data + size}});
        };
        host.sendEvent("accepted");
    });
    host.engine.SetOnClose([&](auto &&...) { host.sendEvent("closed"); });
    host.start();
    host.sendEvent("started");
    // After an hour without events the name is empty and the loop waits again.
    for (Event event; (event = host.next("")).name != "end";) {
        if (event.name == "data") {
            KESHP2P::_p2pSessionId id = event.session->id;
            event.channel->SendSessionData(id, reinterpret_cast<unsigned char *>(event.data.data()), event.data.size());
        } else if (event.name == "restart") {
            event = {};
            host.engine.Uninit();
            host.start();
            host.sendEvent("started");
        }
    }
    host.engine.Uninit();
}

Host::Host(int socket, int stunPort, int relayPort, std::string serverList)
    : m_socket(socket), m_stunPort(stunPort), m_relayPort(relayPort), m_serverList(std::move(serverList))
{
    engine.SetSendSignalCb(
        [this](const std::string &, const std::string &to, unsigned char type, const char *data, int length) {
            if (to == "offline")
                refuse({data, std::size_t(length)});
            else if (to != "nobody")
                send(signalKind, type, {data, std::size_t(length)});
        });
    engine.SetUpdateIce([this](std::string &servers) { servers = m_serverList; });
    const auto recorded = [this](const char *name) {
        return
            [this, name](const std::shared_ptr<void> &channel, const std::shared_ptr<void> &session, auto &, auto &) {
                record({name, std::static_pointer_cast<P2PNewChannel>(channel),
                        std::static_pointer_cast<_P2PSessionInfo>(session), ""});
            };
    };
    engine.SetOnAccept(recorded("accepted"));
    engine.SetOnConnected(recorded("connected"));
    engine.SetOnClose(recorded("closed"));
    // Last, since an arriving signal goes straight into the engine, whose callbacks must be set by
    // then.
    m_receiver = std::thread([this] { receive(); });
}

Host::~Host()
{
    // The engine outlives this host and its callbacks use the members, so it stops first.
    // shutdown() wakes the blocked recv(), and close() waits until the reader has gone.
    engine.Uninit();
    shutdown(m_socket, SHUT_RDWR);
    m_receiver.join();
    close(m_socket);
}

// Answers in the peer's place: a message from a to b returns as one from b to a.
void Host::refuse(const std::string &message)
{
    Json::Value answer;
    std::istringstream(message) >> answer;
    std::swap(answer["srcId"], answer["dstId"]);
    answer["type"] = 0;
    answer["failflag"] = 1;
    const std::string text = answer.toStyledString();
    engine.HandleSignal(KESHP2P::THROUGH_NAT_INFO, text.data(), int(text.size()));
}

int Host::start()
{
    return engine.Init("127.0.0.1", m_stunPort, "127.0.0.1", m_relayPort);
}

void Host::send(char kind, unsigned char type, const std::string &text)
{
    // The event "closed" becomes 8 bytes: kind, type and six letters.
    const std::string packet = std::string{kind, char(type)} + text;
    ::send(m_socket, packet.data(), packet.size(), MSG_NOSIGNAL);
}

void Host::sendEvent(const std::string &name)
{
    send(eventKind, 0, name);
}

void Host::receive()
{
    std::string packet(65536, '\0');
    // Two bytes or fewer end the loop like a closed socket, so an event needs a name.
    for (ssize_t size; (size = recv(m_socket, packet.data(), packet.size(), 0)) > 2;) {
        if (packet[0] == signalKind)
            engine.HandleSignal(static_cast<unsigned char>(packet[1]), packet.data() + 2, int(size - 2));
        else
            record({packet.substr(2, std::size_t(size - 2)), nullptr, nullptr, ""});
    }
    record({"end", nullptr, nullptr, ""});
}

void Host::record(Event event)
{
    const std::lock_guard lock(m_lock);
    m_events.push_back(std::move(event));
    m_changed.notify_all();
}

// Takes the oldest match and leaves the rest queued. "end" matches every name, so a lost peer ends
// the wait early. The iterator stays valid because the lock is held until the erasure.
Host::Event Host::next(const std::string &name)
{
    std::unique_lock lock(m_lock);
    auto found = m_events.end();
    m_changed.wait_for(lock, name.empty() ? std::chrono::hours(1) : std::chrono::seconds(60), [&] {
        found = std::find_if(m_events.begin(), m_events.end(), [&](const Event &event) {
            return name.empty() || event.name == name || event.name == "end";
        });
        return found != m_events.end();
    });
    if (found == m_events.end())
        return {};
    Event event = std::move(*found);
    m_events.erase(found);
    return event;
}

void Host::forget()
{
    const std::lock_guard lock(m_lock);
    m_events.clear();
}
