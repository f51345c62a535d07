#include <udt_trans/Peers.h>

#include "Session.h"

#include <algorithm>
#include <cstring>
#include <set>

namespace {

constexpr std::size_t longestName = 63;

struct Library
{
    std::mutex lock; // guards the rest
    UDTT_SessionState callback = nullptr;
    int lastHandle = 0;
    std::set<int> peers;
    std::map<int, std::shared_ptr<Session>> sessions;
};

// It is never destroyed, since other threads may still use it while the process exits.
Library &library()
{
    static Library &library = *new Library;
    return library;
}

std::shared_ptr<Session> findSession(int session)
{
    std::lock_guard lock(library().lock);
    const auto found = library().sessions.find(session);
    return found == library().sessions.end() ? nullptr : found->second;
}

std::shared_ptr<Link> findLink(int session, int channel)
{
    const auto found = findSession(session);
    return found ? found->find(channel) : nullptr;
}

struct Address
{
    const char *host;
    int port;
};

int connectTo(int peer, const char *deviceName, std::initializer_list<Address> addresses, int *session)
{
    if (!deviceName || std::strlen(deviceName) > longestName || !session)
        return -1;
    UDTT_SessionState callback;
    {
        std::lock_guard lock(library().lock);
        if (!library().peers.count(peer))
            return -1;
        callback = library().callback;
    }
    const auto connected = std::make_shared<Session>(deviceName, callback);
    const bool isConnected = std::any_of(addresses.begin(), addresses.end(), [&](const Address &address) {
        return address.host && connected->connect(address.host, address.port);
    });
    if (!isConnected)
        return -1;
    std::lock_guard lock(library().lock);
    if (!library().peers.count(peer)) // destroyed meanwhile
        return -1;
    *session = ++library().lastHandle;
    library().sessions[*session] = connected;
    return 0;
}

} // namespace

int UDTT_Init(int)
{
    return 0;
}

int UDTT_DeInit()
{
    std::map<int, std::shared_ptr<Session>> sessions;
    {
        std::lock_guard lock(library().lock);
        library().callback = nullptr;
        library().peers.clear();
        sessions.swap(library().sessions);
    }
    for (const auto &[handle, session] : sessions)
        session->close();
    return 0;
}

int UDTT_SetCallBack(UDTT_SessionState callback)
{
    std::lock_guard lock(library().lock);
    library().callback = callback;
    return 0;
}

int UDTT_GetDevList(char *buffer, int size)
{
    if (!buffer || size <= 0)
        return -1;
    std::set<std::string> names;
    {
        std::lock_guard lock(library().lock);
        for (const auto &[handle, session] : library().sessions)
            names.insert(session->deviceName);
    }
    std::string list;
    for (const std::string &name : names) {
        if (list.size() + name.size() + 1 < std::size_t(size))
            list += name + '\n';
    }
    std::memcpy(buffer, list.c_str(), list.size() + 1);
    return 0;
}

int UDTT_CreatePeer(int *peer, int)
{
    if (!peer)
        return -1;
    std::lock_guard lock(library().lock);
    *peer = ++library().lastHandle;
    library().peers.insert(*peer);
    return 0;
}

int UDTT_DestoryPeer(int peer)
{
    std::lock_guard lock(library().lock);
    return library().peers.erase(peer) ? 0 : -1;
}

int UDTT_Connect(int peer, const char *deviceName, const char *serverAddress, int *session)
{
    return connectTo(peer, deviceName, {{serverAddress, 0}}, session);
}

int UDTT_Connect_Fast_EX(int peer, const char *deviceName, const char *directAddress, int directPort,
                         const char *serverAddress, int serverPort, const char *, int, int *session)
{
    return connectTo(peer, deviceName, {{directAddress, directPort}, {serverAddress, serverPort}}, session);
}

int UDTT_SetSessionCallback_UserData(int session, void *userData)
{
    const auto found = findSession(session);
    return found && found->watch(userData) ? 0 : -1;
}

int UDTT_Session_Close(int session)
{
    std::shared_ptr<Session> closed;
    {
        std::lock_guard lock(library().lock);
        const auto found = library().sessions.find(session);
        if (found == library().sessions.end())
            return -1;
        closed = std::move(found->second);
        library().sessions.erase(found);
    }
    closed->close();
    return 0;
}

int UDTT_Session_Channel_ON(int session, int channel)
{
    const auto found = findSession(session);
    return found && found->open(channel) ? 0 : -1;
}

int UDTT_Session_Channel_OFF(int session, int channel)
{
    const auto found = findSession(session);
    if (!found)
        return -1;
    found->close(channel);
    return 0;
}

int UDTT_Session_ReadData(int session, void *buffer, int length, int channel)
{
    const auto link = findLink(session, channel);
    return link && buffer && length > 0 ? link->read(buffer, length) : -1;
}

int UDTT_Session_WriteData(int session, const void *buffer, int length, int channel)
{
    const auto link = findLink(session, channel);
    return link && buffer && length > 0 ? link->write(static_cast<const char *>(buffer), length) : -1;
}
