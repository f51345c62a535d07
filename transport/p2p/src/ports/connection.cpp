#include "ports/connection.h"

#include "base/clock.h"
#include "base/log.h"
#include "net/errors.h"

#include <algorithm>
#include <sstream>
#include <utility>

namespace KESHP2P {

namespace {

const int readTimeoutMs = 30000;
const int writePendingMs = 5000;
const int writeTimeoutMs = 8000;
const std::size_t pingsUntilWritePending = 5;
const std::int64_t minimumPingWaitMs = 100, maximumPingWaitMs = 3000;

} // namespace

// A ping. It is transmitted once; connection::updateState judges those that stay unanswered.
class connectionRequest : public stunRequest
{
public:
    connectionRequest(connection &owner, const std::string &remoteUsername, const std::string &localUsername)
        : m_connection(owner), m_username(remoteUsername + localUsername)
    {
    }

private:
    void prepare(stunMessage &request) override
    {
        request.type = STUN_BINDING_REQUEST;
        request.addBytes(STUN_ATTR_USERNAME, m_username);
    }

    void onResponse(const stunMessage &response) override
    {
        m_connection.onConnectionRequestResponse(response,
                                                 static_cast<std::uint32_t>(KESHBase::nowMs() - m_lastSendTime));
    }

    void onErrorResponse(const stunMessage &response) override
    {
        const int code = response.getErrorCode() ? response.getErrorCode()->peerCode() : 0;
        const bool mayRecover = code == STUN_ERROR_UNAUTHORIZED || code == STUN_ERROR_UNKNOWN_ATTRIBUTE ||
                                code == STUN_ERROR_STALE_CREDENTIALS || code == STUN_ERROR_SERVER_ERROR;
        if (!mayRecover)
            m_connection.setWriteState(connection::WRITE_TIMEOUT);
    }

    int getNextDelay() override
    {
        m_timedOut = true;
        return 5000;
    }

    connection &m_connection;
    const std::string m_username;
};

connection::connection(port &owner, std::size_t localCandidateIndex, const candidate &remote)
    : m_port(&owner)
    , m_thread(owner.getThread())
    , m_localCandidateIndex(localCandidateIndex)
    , m_remoteCandidate(remote)
    , m_requests(m_thread)
{
    m_requests.signalSendPacket.connect(this, &connection::onSendStunPacket);
    owner.signalDestroyed.connect(this, &connection::onPortDestory);
}

connection::~connection()
{
    m_requests.clear();
}

const candidate &connection::localCandidate() const
{
    static const auto *none = new candidate;
    if (!m_port || m_localCandidateIndex >= m_port->candidates().size())
        return *none;
    return m_port->candidates()[m_localCandidateIndex];
}

std::string connection::toString() const
{
    const candidate &local = localCandidate();
    std::ostringstream text;
    text << "Conn[" << this << "]" << local.generation << "::" << local.type << ":" << local.address.toString()
         << "->:" << m_remoteCandidate.type << ":" << m_remoteCandidate.address.toString() << "|C"
         << "R-"[m_readState] << "Ww-"[m_writeState] << "]";
    return text.str();
}

void connection::setReadState(readStateType state)
{
    if (std::exchange(m_readState, state) == state)
        return;
    P2P_LOG(DEBUG, "%s set Read State", toString().c_str());
    signalStateChange.emit(this);
    checkDead();
}

void connection::setWriteState(writeStateType state)
{
    if (std::exchange(m_writeState, state) == state)
        return;
    P2P_LOG(DEBUG, "%s set Write State", toString().c_str());
    signalStateChange.emit(this);
    checkDead();
}

void connection::checkDead()
{
    if (m_readState != READ_TIMEOUT || m_writeState != WRITE_TIMEOUT || std::exchange(m_destroyed, true))
        return;
    m_requests.signalSendPacket.disconnect(this);
    signalDestroyed.emit(this);
    m_thread.post(this, MSG_DELETE_CONNECTION);
}

void connection::destroy()
{
    P2P_LOG(DEBUG, "%s connection destroyed", toString().c_str());
    setReadState(READ_TIMEOUT);
    setWriteState(WRITE_TIMEOUT);
}

void connection::prune()
{
    if (std::exchange(m_pruned, true))
        return;
    P2P_LOG(DEBUG, "%s connection pruned", toString().c_str());
    m_requests.clear();
    setWriteState(WRITE_TIMEOUT);
}

void connection::ping(std::int64_t now)
{
    if (!m_port)
        return;
    m_lastPingSent = now;
    if (m_pingsSinceLastResponse.size() < pingsUntilWritePending) // later ones are never looked at
        m_pingsSinceLastResponse.push_back(now);
    m_requests.send(std::make_unique<connectionRequest>(*this, m_remoteCandidate.username, m_port->usernameFragment()));
}

void connection::receivedPing()
{
    m_lastPingReceived = KESHBase::nowMs();
    setReadState(READABLE);
}

void connection::updateState(std::int64_t now)
{
    if (m_readState == READABLE && now >= m_lastPingReceived + readTimeoutMs)
        setReadState(READ_TIMEOUT);

    const auto &pings = m_pingsSinceLastResponse;
    const std::int64_t wait = m_rttSamples == 0
                                  ? maximumPingWaitMs
                                  : std::clamp(std::int64_t(2) * m_rtt, minimumPingWaitMs, maximumPingWaitMs);
    if (m_writeState == WRITABLE && pings.size() >= pingsUntilWritePending &&
        now > pings[pingsUntilWritePending - 1] + wait && now > pings.front() + writePendingMs)
        setWriteState(WRITE_PENDING);
    if (m_writeState == WRITE_PENDING && !pings.empty() && now > pings.front() + writeTimeoutMs)
        setWriteState(WRITE_TIMEOUT);
}

// Traffic from the peer shows that a timed-out path may work again.
void connection::resumePinging()
{
    if (!m_pruned && m_writeState == WRITE_TIMEOUT)
        setWriteState(WRITE_PENDING);
}

void connection::onReadPacket(const char *data, std::size_t size)
{
    if (!m_port)
        return;
    const socketAddress &address = m_remoteCandidate.address;
    std::optional<stunMessage> message;
    std::string remoteUsername;
    if (!m_port->getStunMessage(data, size, address, message, remoteUsername)) {
        if (m_readState != READABLE) {
            P2P_LOG(WARNING, "%s Received non-STUN packet from an unreadable connection.", toString().c_str());
            return;
        }
        m_bytesReceived += size;
        signalReadPacket.emit(this, data, size);
        resumePinging();
        return;
    }
    if (!message)
        return;

    const bool isRequest = message->type == STUN_BINDING_REQUEST;
    if (remoteUsername != m_remoteCandidate.username) {
        P2P_LOG(ERROR, "%s Received STUN packet on wrong address.", toString().c_str());
        if (isRequest)
            m_port->sendBindingErrorResponse(*message, address, STUN_ERROR_BAD_REQUEST);
    } else if (isRequest) {
        m_port->sendBindingResponse(*message, address);
        resumePinging();
    } else {
        m_requests.checkResponse(*message);
    }
}

void connection::onConnectionRequestResponse(const stunMessage &response, std::uint32_t sample)
{
    if (response.type != STUN_BINDING_RESPONSE)
        return;
    const std::string *username = response.getBytes(STUN_ATTR_USERNAME);
    const std::string &fragment = m_port->usernameFragment();
    if (!username) {
        P2P_LOG(ERROR, "%s Received likely STUN packet with no username", toString().c_str());
    } else if (username->size() <= fragment.size()) {
        P2P_LOG(ERROR, "%s Received likely STUN packet with short username", toString().c_str());
    } else if (username->substr(username->size() - fragment.size()) != fragment) {
        P2P_LOG(ERROR, "Line %d %s Received STUN response with bad username", 781, toString().c_str());
    } else {
        setWriteState(WRITABLE);
        m_pingsSinceLastResponse.clear();
        ++m_rttSamples;
        m_rtt = (3 * m_rtt + sample) / 4;
    }
}

void connection::onSendStunPacket(const char *data, std::size_t size, stunRequest *)
{
    if (m_port)
        m_port->sendTo(data, size, m_remoteCandidate.address, false);
}

void connection::onPortDestory(port *destroyed)
{
    if (destroyed != m_port)
        return;
    P2P_LOG(INFO, "port notify destory connection (%p) port (%p)#####", this, destroyed);
    m_port = nullptr;
}

int proxyConnection::send(const char *data, std::size_t size)
{
    if (writeState() != WRITABLE || !getPort()) {
        m_error = KESHBase::ERROR_WOULD_BLOCK;
        return -1;
    }
    const int sent = getPort()->sendTo(data, size, remoteCandidate().address, true);
    if (sent > 0)
        m_bytesSent += sent;
    else
        m_error = getPort()->getError();
    return sent;
}

} // namespace KESHP2P
