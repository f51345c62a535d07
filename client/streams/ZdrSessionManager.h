#pragma once

#include "streams/GbSubscription.h"

#include <map>
#include <mutex>
#include <vector>

struct Qv_DEVICE_INFO;
class ZdrTcpbufferSession;
class ZdrWebSocketSession;

using SessionPtr = std::shared_ptr<ZdrTcpbufferSession>;
using WebSocketSessionPtr = std::shared_ptr<ZdrWebSocketSession>;

// The stream sessions of the process: one for each device, session tag and kind of link, and one websocket session.
// Any thread may call it. A session that has been removed stays valid for those who hold it, but has no stream.
class ZdrSessionManager
{
public:
    // "<device id>_<session tag>", followed by "_AP" for a device in access-point mode.
    static std::string KeyOf(const Qv_DEVICE_INFO &device);

    // Creates the session when there is none; never null. `gbIds`, unless null, replaces those of the session.
    SessionPtr GetSession(const Qv_DEVICE_INFO *device, GbIds gbIds = nullptr);
    // Null when there is none.
    SessionPtr FindSession(const std::string &key) const;
    // Those of all windows that show the device.
    std::vector<SessionPtr> SessionsOf(const std::string &deviceId) const;
    void RemoveSession(const char *key);
    void RemoveAllSessions();

    // Both create and connect the session when there is none.
    WebSocketSessionPtr GetWebSocketSession() { return CreateWebSocketSession(); }
    WebSocketSessionPtr CreateWebSocketSession();
    // Null when there is none. For callbacks, which may come during the shutdown.
    WebSocketSessionPtr FindWebSocketSession() const;
    void RemoveWebSocketSession();

private:
    SessionPtr CreateSession(const Qv_DEVICE_INFO *device, GbIds gbIds);
    std::vector<SessionPtr> PruneIdleSessions();

    // Guards both members. Never held while a session disconnects, which may take a request to the cloud.
    mutable std::mutex m_mutex;
    std::map<std::string, SessionPtr> m_sessions;
    WebSocketSessionPtr m_webSocket;
};

namespace qv {

// Starts the stream buffer, once per process.
void InitTcpBuffer(std::string stunServers, std::string relayServers);

ZdrSessionManager *GetSessionManager();

// A session that is not in the table. That of a national-standard device connects only when it starts streaming.
SessionPtr CreateTcpbufferSession(const Qv_DEVICE_INFO *device, GbIds gbIds = nullptr);

} // namespace qv
