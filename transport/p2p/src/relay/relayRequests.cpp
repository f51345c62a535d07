#include "relay/relayRequests.h"

#include "base/clock.h"
#include "base/log.h"

namespace KESHP2P {

namespace {

const char relaySoftware[] = "KESHP2P";
const std::uint32_t requestedTransportUdp = 0x11000000;

} // namespace

relayRequest::relayRequest(relayEntry &entry)
    : stunRequest(entry.getPort().m_account.framing)
    , m_entry(entry)
    , m_account(entry.getPort().m_account)
    , m_allocation(entry.getPort().m_allocation)
    , m_channels(entry.getPort().m_channels)
{
}

int relayRequest::getNextDelay()
{
    const int delay = std::max(1 << m_sendCount, 2) * 100;
    m_timedOut = ++m_sendCount == 5;
    return delay;
}

void relayRequest::addCredentials(stunMessage &request) const
{
    if (m_account.username.empty() || m_allocation.integrityKey.empty())
        return;
    if (!m_allocation.realm.empty())
        request.addBytes(STUN_ATTR_REALM, m_allocation.realm);
    if (!m_allocation.nonce.empty())
        request.addBytes(STUN_ATTR_NONCE, m_allocation.nonce);
    if (!m_allocation.realm.empty() && !m_allocation.nonce.empty())
        request.addIntegrity(m_allocation.integrityKey);
}

void allocateRequest::prepare(stunMessage &request)
{
    const bool turn = request.framing == FRAMING_RFC5389;
    request.type = turn && m_purpose != ALLOCATE ? STUN_REFRESH : STUN_ALLOCATE;
    if (!turn)
        request.addBytes(STUN_ATTR_RELAY_COOKIE, m_account.cookie);
    request.addBytes(STUN_ATTR_USERNAME, m_account.username);
    request.addBytes(STUN_ATTR_RELAY_EXTENSION_1, m_account.extension1);
    request.addBytes(STUN_ATTR_RELAY_EXTENSION_2, m_account.extension2);
    if (!turn)
        return;
    request.addBytes(STUN_ATTR_SOFTWARE, relaySoftware);
    request.addAttribute(stunUInt32Attribute(STUN_ATTR_LIFETIME, m_purpose == DEALLOCATE ? 0 : m_allocation.lifetime));
    request.addAttribute(stunUInt32Attribute(STUN_ATTR_REQUESTED_TRANSPORT, requestedTransportUdp));
    addCredentials(request);
}

bool allocateRequest::takeLifetime(const stunMessage &response)
{
    const std::uint32_t *lifetime = response.getUInt32(STUN_ATTR_LIFETIME);
    if (!lifetime)
        return false;
    m_allocation.lifetime = *lifetime;
    m_allocation.refreshDue = KESHBase::nowSeconds() + std::int64_t(*lifetime) * 5 / 8;
    return true;
}

void allocateRequest::onResponse(const stunMessage &response)
{
    if (m_purpose == REFRESH) {
        m_allocation.refreshPending = false;
        if (!takeLifetime(response) && response.hasServerError(STUN_ERROR_STALE_NONCE)) {
            m_entry.computeIntegrityKey();
            m_entry.sendRefresh();
        }
        return;
    }
    const bool turn = response.framing == FRAMING_RFC5389;
    const socketAddress *address = response.getAddress(turn ? STUN_ATTR_XOR_RELAYED_ADDRESS : STUN_ATTR_MAPPED_ADDRESS);
    if (!address)
        P2P_LOG(INFO, "Allocate response missing mapped address.");
    else if (address->family() != AF_INET)
        P2P_LOG(INFO, "Mapped address has bad family");
    else if (takeLifetime(response))
        m_entry.onConnect(turn ? stunAddressAttribute::applyXor(*address, response.transactionId) : *address);
}

void allocateRequest::onErrorResponse(const stunMessage &response)
{
    if (const stunErrorCodeAttribute *error = response.getErrorCode())
        P2P_LOG(INFO, "Allocate error response: code= %d,reason=%s", error->peerCode(), error->reason.c_str());
    else
        P2P_LOG(INFO, "Bad allocate response error code");
}

void allocateRequest::onTimeout()
{
    P2P_LOG(INFO, "Allocate request timed out");
    if (m_purpose == REFRESH)
        m_allocation.refreshPending = false;
}

void channelBindRequest::prepare(stunMessage &request)
{
    request.type = STUN_CHANNEL_BIND;
    request.addBytes(STUN_ATTR_USERNAME, m_account.username);
    request.addBytes(STUN_ATTR_SOFTWARE, relaySoftware);
    request.addAttribute(stunUInt32Attribute(STUN_ATTR_CHANNEL_NUMBER, std::uint32_t(m_number) << 16));
    request.addAttribute(
        stunAddressAttribute(STUN_ATTR_PEER_ADDRESS, stunAddressAttribute::applyXor(m_peer, request.transactionId)));
    addCredentials(request);
}

void channelBindRequest::onResponse(const stunMessage &response)
{
    const std::int64_t now = KESHBase::nowSeconds();
    if (response.classBits != STUN_CLASS_SUCCESS) {
        if (response.hasServerError(STUN_ERROR_STALE_NONCE)) {
            m_entry.computeIntegrityKey();
            m_entry.bindChannel(m_peer);
        }
    } else if (channelBinding *binding = m_channels.find(m_number, now)) {
        binding->expiry = now + channelBinding::lifetime;
        binding->refreshDue = now + channelBinding::refreshInterval;
        binding->confirmed = true;
    }
}

void channelBindRequest::onErrorResponse(const stunMessage &response)
{
    if (const stunErrorCodeAttribute *error = response.getErrorCode())
        P2P_LOG(INFO, "channel bind error response:code=%d reason=%s", error->peerCode(), error->reason.c_str());
    else
        P2P_LOG(INFO, "bad channel bind response error code");
}

void channelBindRequest::onTimeout()
{
    P2P_LOG(INFO, "channel bind request timed out");
    m_entry.failOver();
}

} // namespace KESHP2P
