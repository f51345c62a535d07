#include "tunnel/tunnelChannel.h"

#include "base/log.h"
#include "base/random.h"
#include "stream/pseudoTcpChannel.h"
#include "tunnel/tunnelClient.h"

#include <cstring>

namespace KESHP2P {

bool tunnelChannel::handleRecvData()
{
    const std::size_t readSize = 65536;
    m_receiveBuffer.resize(std::max(m_receiveBuffer.size(), m_receivedSize + readSize));
    std::size_t count = 0;
    const streamResult result = m_stream->read(m_receiveBuffer.data() + m_receivedSize, readSize, &count);
    if (result == RESULT_ERROR) {
        P2P_LOG(ERROR, "channel(%s) recv error", m_id.c_str());
        return false;
    }

    std::string_view unread(m_receiveBuffer.data(), m_receivedSize + count);
    for (std::size_t size; m_session && (size = completeMessageSize(unread)) != 0; unread.remove_prefix(size)) {
        if (!handleSessionData(unread.substr(0, size))) {
            P2P_LOG(ERROR, "channel(%s) handleSessionData error, ret[%d]", m_id.c_str(), -1);
            size = unread.size();
        }
    }
    std::memmove(m_receiveBuffer.data(), unread.data(), unread.size());
    m_receivedSize = unread.size();
    return true;
}

// False when the message is malformed.
bool tunnelChannel::handleSessionData(std::string_view message)
{
    if (!isSessionSignal(message)) {
        deliverData(parseSessionData(message));
        return true;
    }
    sessionSignal signal{};
    const bool isValid = handleSessionSignal(message, signal);
    routeSignal(signal);
    return isValid;
}

void tunnelChannel::routeSignal(const sessionSignal &signal)
{
    const bool isHandshake =
        signal.type == SESSION_SYN || signal.type == SESSION_SYNACK || signal.type == SESSION_SYNWITHACK;
    std::shared_ptr<tunnelSession> receiver;
    if (signal.type == SESSION_SYN)
        receiver = addPendingSession(signal.sessionId, SESSION_NO_LIMIT);
    else if (signal.type != SESSION_FIN)
        receiver = lookUp(m_pending, signal.sessionId);
    if (!receiver && !isHandshake)
        receiver = lookUp(m_established, signal.sessionId);

    if (receiver)
        notifySessionStatus(*receiver, receiver->handleSignalMsg(signal));
    else if (isHandshake)
        sendSignal({SESSION_REJECT, signal.sessionId});
}

void tunnelChannel::deliverData(const sessionData &data)
{
    const auto receiver = lookUp(m_established, data.sessionId);
    if (!receiver || (data.isEncrypted && !receiver->receiveCipher())) {
        sendSignal({SESSION_RESET, data.sessionId});
        return;
    }
    std::string decrypted;
    if (data.isEncrypted && receiver->receiveCipher()->decryptData(data.payload, decrypted) < 0) {
        P2P_LOG(ERROR, "channel(%s) session(%u) drops data that does not decrypt", m_id.c_str(), data.sessionId);
        return;
    }
    const std::string_view payload = data.isEncrypted ? decrypted : data.payload;
    _p2pSessionId handle = receiver->handle();
    m_client.callbacks.call(m_client.callbacks.sessionData, m_id, handle,
                            reinterpret_cast<const unsigned char *>(payload.data()),
                            static_cast<unsigned>(payload.size()));
}

void tunnelChannel::setSessionLimit(int limit)
{
    const std::lock_guard lock(m_tableLock);
    m_sessionLimit = limit;
}

std::shared_ptr<tunnelSession> tunnelChannel::lookUp(const sessionTable &table, std::uint32_t sessionId)
{
    const std::lock_guard lock(m_tableLock);
    const auto found = table.find(sessionId);
    return found != table.end() ? found->second : nullptr;
}

std::shared_ptr<tunnelSession> tunnelChannel::findSession(const _p2pSessionId &handle)
{
    // In the order in which a session moves through the tables, so that a move cannot hide it.
    for (const sessionTable *table : {&m_pending, &m_established, &m_releasing}) {
        if (auto found = lookUp(*table, handle.id); found && found.get() == handle.session)
            return found;
    }
    return nullptr;
}

// Null when the limit is reached, or the id is taken or unusable.
std::shared_ptr<tunnelSession> tunnelChannel::addPendingSession(std::uint32_t sessionId, unsigned char limitMode)
{
    const std::lock_guard lock(m_tableLock);
    if (static_cast<int>(m_pending.size() + m_established.size()) >= m_sessionLimit || !isUsableSessionId(sessionId) ||
        m_pending.count(sessionId) || m_established.count(sessionId) || m_releasing.count(sessionId))
        return nullptr;
    return m_pending[sessionId] = std::make_shared<tunnelSession>(*this, sessionId, limitMode);
}

bool tunnelChannel::createSession(unsigned char limitMode, _p2pSessionId &handle)
{
    for (;;) {
        if (auto created = addPendingSession(KESHBase::createRandomId(), limitMode)) {
            handle = created->handle();
            post(MSG_START_SESSION, created->id());
            return true;
        }
        const std::lock_guard lock(m_tableLock);
        if (static_cast<int>(m_pending.size() + m_established.size()) >= m_sessionLimit)
            return false;
    }
}

// Called with the table lock held.
bool tunnelChannel::moveSession(std::uint32_t sessionId, sessionTable &from, sessionTable &to)
{
    return to.insert(from.extract(sessionId)).inserted;
}

// The session stops counting against the limit, and stays until destroyP2PSession.
void tunnelChannel::retireSession(std::uint32_t sessionId)
{
    const std::lock_guard lock(m_tableLock);
    if (!moveSession(sessionId, m_pending, m_releasing))
        moveSession(sessionId, m_established, m_releasing);
}

void tunnelChannel::startSession(std::uint32_t sessionId)
{
    const auto started = lookUp(m_pending, sessionId);
    if (!started || (m_phase == PHASE_CONNECTED && started->sendSyn()))
        return;
    _p2pSessionId handle = started->handle();
    m_client.callbacks.call(m_client.callbacks.sessionStatus, m_id, handle, SESSION_CREATE_FAILED);
}

void tunnelChannel::notifySessionStatus(tunnelSession &changed, unsigned char status)
{
    if (status == SESSION_UNKNOW)
        return;
    P2P_LOG(INFO, "channel(%s) session(%u) has new status(%u)", m_id.c_str(), changed.id(), status);
    if (status == SESSION_CREATE_OK || status == SESSION_NEW) {
        const std::lock_guard lock(m_tableLock);
        if (!moveSession(changed.id(), m_pending, m_established)) {
            P2P_LOG(ERROR, "session(%u) not found from undone list!!", changed.id());
            return;
        }
    } else if (status == SESSION_CREATE_FAILED && !changed.isOpenedHere()) {
        return destorySession(changed); // the caller has never heard of it
    } else {
        retireSession(changed.id());
    }
    _p2pSessionId handle = changed.handle();
    m_client.callbacks.call(m_client.callbacks.sessionStatus, m_id, handle, status);
}

void tunnelChannel::destorySession(tunnelSession &destroyed)
{
    if (m_phase == PHASE_CLOSED)
        return;
    retireSession(destroyed.id());
    P2P_LOG(INFO, "channel(%s) will release session(%u)", m_id.c_str(), destroyed.id());
    post(MSG_RELEASE_SESSION, destroyed.id());
}

void tunnelChannel::releaseSession(std::uint32_t sessionId)
{
    std::unique_lock lock(m_tableLock);
    auto entry = m_releasing.extract(sessionId);
    lock.unlock();
    if (!entry)
        return;
    P2P_LOG(INFO, "channel(%s) begin release session(%u)", m_id.c_str(), sessionId);
    entry.mapped()->stopSession();
    entry = {};
    P2P_LOG(INFO, "channel(%s) end release session(%u)", m_id.c_str(), sessionId);
}

} // namespace KESHP2P
