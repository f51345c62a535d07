/*
 * Keeps the table of device sessions and the one websocket session behind a single mutex, and sets
 * up the stream buffer. GetSession() first prunes idle entries, then looks up the key and creates
 * what is missing. Removal takes entries out under the lock and disconnects them after releasing
 * it, so other callers can already create a successor meanwhile.
 */
#include "streams/ZdrSessionManager.h"

#include "records/Qv_DEVICE_INFO.h"
#include "streams/FieldWriter.h"
#include "streams/PlayerModuleConfig.h"
#include "streams/ZdrTcpbufferSession.h"
#include "streams/ZdrWebSocketSession.h"

#include <Corvane/Corvane.h>
#include <Pennock/Folders.h>

namespace {

constexpr std::size_t sessionsKeptWhenIdle = 30;
constexpr int stunPort = 19302;
constexpr int turnPort = 5000;

} // namespace

// Device "D1" with tag "2" gives "D1_2", or "D1_2_AP" in access-point mode. The underscore is
// there even for an empty tag, and SessionsOf() depends on it.
std::string ZdrSessionManager::KeyOf(const Qv_DEVICE_INFO &device)
{
    return std::string(device.deviceId) + '_' + device.sessionTag + (device.apMode ? "_AP" : "");
}

SessionPtr ZdrSessionManager::GetSession(const Qv_DEVICE_INFO *device, GbIds gbIds)
{
    // Must stay declared before `lock`, since locals are destroyed in reverse order.
    std::vector<SessionPtr> pruned; // destroyed, and so disconnected, after the lock is released
    const std::lock_guard lock(m_mutex);
    // Pruning precedes the lookup, so an idle session of this very device may be dropped and
    // created anew.
    pruned = PruneIdleSessions();
    const auto found = m_sessions.find(KeyOf(*device));
    if (found == m_sessions.end())
        return CreateSession(device, std::move(gbIds));
    if (gbIds)
        found->second->setGbIds(std::move(gbIds));
    return found->second;
}

// Expects m_mutex to be held. The lock also covers the connect() inside, so a second caller with
// the same key waits and then finds this session.
SessionPtr ZdrSessionManager::CreateSession(const Qv_DEVICE_INFO *device, GbIds gbIds)
{
    return m_sessions[KeyOf(*device)] = qv::CreateTcpbufferSession(device, std::move(gbIds));
}

// Expects m_mutex to be held. With 30 sessions nothing happens; with 31 every idle one that nobody
// else holds goes, not just the surplus.
std::vector<SessionPtr> ZdrSessionManager::PruneIdleSessions()
{
    std::vector<SessionPtr> pruned;
    if (m_sessions.size() <= sessionsKeptWhenIdle)
        return pruned;
    for (auto entry = m_sessions.begin(); entry != m_sessions.end();) {
        if (entry->second.use_count() == 1 && entry->second->isIdle()) {
            // Moved out before the erase, which would otherwise run the destructor under the lock.
            pruned.push_back(std::move(entry->second));
            entry = m_sessions.erase(entry);
        } else {
            ++entry;
        }
    }
    return pruned;
}

SessionPtr ZdrSessionManager::FindSession(const std::string &key) const
{
    const std::lock_guard lock(m_mutex);
    const auto found = m_sessions.find(key);
    return found == m_sessions.end() ? nullptr : found->second;
}

std::vector<SessionPtr> ZdrSessionManager::SessionsOf(const std::string &deviceId) const
{
    // The underscore keeps device "D1" from matching "D10_2". Keys are sorted, so the matches lie
    // side by side and the loop ends at the first other key.
    const std::string start = deviceId + '_';
    std::vector<SessionPtr> sessions;
    const std::lock_guard lock(m_mutex);
    for (auto entry = m_sessions.lower_bound(start);
         entry != m_sessions.end() && entry->first.compare(0, start.size(), start) == 0; ++entry)
        sessions.push_back(entry->second);
    return sessions;
}

void ZdrSessionManager::RemoveSession(const char *key)
{
    std::unique_lock lock(m_mutex);
    // The extracted node keeps the session alive past the unlock; an unknown key gives an empty
    // node.
    const auto entry = m_sessions.extract(key ? key : "");
    lock.unlock();
    if (entry)
        entry.mapped()->disConnect();
}

void ZdrSessionManager::RemoveAllSessions()
{
    std::unique_lock lock(m_mutex);
    const auto sessions = std::exchange(m_sessions, {});
    lock.unlock();
    for (const auto &[key, session] : sessions)
        session->disConnect();
}

WebSocketSessionPtr ZdrSessionManager::CreateWebSocketSession()
{
    const std::lock_guard lock(m_mutex);
    if (!m_webSocket) {
        m_webSocket = std::make_shared<ZdrWebSocketSession>();
        // Connecting under the lock means that no caller receives the session before connect() has
        // been called on it.
        m_webSocket->connect(ZdrSessionParam::forWebSocket());
    }
    return m_webSocket;
}

WebSocketSessionPtr ZdrSessionManager::FindWebSocketSession() const
{
    const std::lock_guard lock(m_mutex);
    return m_webSocket;
}

void ZdrSessionManager::RemoveWebSocketSession()
{
    std::unique_lock lock(m_mutex);
    // Moving from the member leaves it null, so FindWebSocketSession() finds nothing from here on.
    const WebSocketSessionPtr session = std::move(m_webSocket);
    lock.unlock();
    if (session)
        session->disconnect();
}

namespace qv {

void InitTcpBuffer(std::string stunServers, std::string relayServers)
{
    const std::string dataFolder = GetAppDataPath();
    KESH::_TCPBufferInitParam param{};
    FieldWriter fields("qv::InitTcpBuffer");
    fields.set("stunserver", param.stunserver, stunServers);
    fields.set("turnserver", param.turnserver, relayServers);
    fields.set("workdir", param.workdir, dataFolder);
    param.stunport = stunPort;
    param.turnport = turnPort;

    const bool isLogOn = GetPlayerModuleConfig().tcpBufferLogLevel != 0;
    KESH::KQ_player_set_log_level(isLogOn ? KESH::TCPBUFFER_LOG_ON : KESH::TCPBUFFER_LOG_OFF);
    KESH::KQ_player_set_log_path(dataFolder.c_str());
    // If `fields` is not complete, only the log settings take effect.
    if (fields.isComplete())
        KESH::KQ_player_tcpbuffer_init(&param);
}

ZdrSessionManager *GetSessionManager()
{
    // Never destroyed: sessions that are left at exit could no longer reach the cloud client.
    static auto *const manager = new ZdrSessionManager;
    return manager;
}

SessionPtr CreateTcpbufferSession(const Qv_DEVICE_INFO *device, GbIds gbIds)
{
    // The session must belong to a shared pointer before it connects, because its relay lookups
    // use weak_from_this().
    auto session = std::make_shared<ZdrTcpbufferSession>(ZdrSessionParam::forDevice(*device), std::move(gbIds));
    if (!device->nationalStandard)
        session->connect();
    return session;
}

} // namespace qv
