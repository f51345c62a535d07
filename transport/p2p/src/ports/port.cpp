#include "ports/port.h"

#include "base/byteOrder.h"
#include "base/log.h"
#include "base/random.h"
#include "ports/connection.h"

#include <algorithm>

namespace KESHP2P {

namespace {

const int portLifetimeMs = 10000;

stunMessage responseTo(const stunMessage &request, stunMessageType type)
{
    stunMessage response;
    response.type = type;
    response.transactionId = request.transactionId;
    if (const std::string *username = request.getBytes(STUN_ATTR_USERNAME))
        response.addBytes(STUN_ATTR_USERNAME, *username);
    return response;
}

} // namespace

port::port(KESHBase::thread &thread, std::string type, const KESHBase::network &network)
    : m_thread(thread)
    , m_type(std::move(type))
    , m_network(network)
    , m_usernameFragment(KESHBase::createSecretString(16))
    , m_password(KESHBase::createSecretString(16))
{
}

port::~port()
{
    m_lifetimeState = LIFETIME_ENDED;
    for (connection *each : connections()) {
        each->signalDestroyed.emit(each);
        delete each;
    }
}

void port::start()
{
    if (m_lifetimeState != LIFETIME_NEW) {
        P2P_LOG(WARNING, "%s port restart attempted", toString().c_str());
        return;
    }
    m_lifetimeState = LIFETIME_STARTED;
    m_thread.postDelayed(portLifetimeMs, this, MSG_PORT_EXPIRED);
}

void port::onMessage(KESHBase::message *msg)
{
    if (msg->messageId == MSG_PORT_EXPIRED) {
        m_lifetimeState = LIFETIME_EXPIRED;
        destroy();
    } else if (msg->messageId == MSG_DELETE_PORT) {
        delete this;
    }
}

void port::destroy()
{
    if (m_lifetimeState != LIFETIME_EXPIRED || !m_connections.empty())
        return;
    m_lifetimeState = LIFETIME_ENDED;
    P2P_LOG(INFO, "begin post destroy port (%p) MSG_DELETE_PORT #####", this);
    signalDestroyed.emit(this);
    m_thread.post(this, MSG_DELETE_PORT);
    P2P_LOG(INFO, "end post destroy port (%p) MSG_DELETE_PORT #####", this);
}

void port::addAddress(const socketAddress &address, const std::string &protocol, bool final)
{
    const candidate added{m_preference, m_generation, protocol,       m_usernameFragment,
                          m_password,   m_type,       m_network.name, address};
    const auto isKnown = [&](const candidate &each) { return each.isEquivalent(added); };
    if (std::none_of(m_candidates.begin(), m_candidates.end(), isKnown))
        m_candidates.push_back(added);
    if (final)
        signalAddressReady.emit(this);
}

connection *port::addConnection(connection *added)
{
    m_connections[added->remoteCandidate().address] = added;
    added->signalDestroyed.connect(this, &port::onConnectionDestroyed);
    signalConnectionCreated.emit(this, added);
    return added;
}

void port::onConnectionDestroyed(connection *destroyed)
{
    if (getConnection(destroyed->remoteCandidate().address) == destroyed)
        m_connections.erase(destroyed->remoteCandidate().address);
    destroy();
}

std::vector<connection *> port::connections() const
{
    std::vector<connection *> all;
    for (const auto &entry : m_connections)
        all.push_back(entry.second);
    return all;
}

connection *port::getConnection(const socketAddress &address) const
{
    const auto found = m_connections.find(address);
    return found != m_connections.end() ? found->second : nullptr;
}

void port::dispatchPacket(const char *data, std::size_t size, const socketAddress &source)
{
    if (connection *known = getConnection(source))
        known->onReadPacket(data, size);
    else
        onReadPacket(data, size, source);
}

void port::onReadPacket(const char *data, std::size_t size, const socketAddress &source)
{
    std::optional<stunMessage> message;
    std::string remoteUsername;
    if (!getStunMessage(data, size, source, message, remoteUsername)) {
        P2P_LOG(ERROR, "%s Received non-STUN packet from unknown address (%s)", toString().c_str(),
                source.toString().c_str());
    } else if (message && message->type == STUN_BINDING_REQUEST) {
        signalUnknownAddress.emit(this, source, *message, remoteUsername);
    } else if (message) {
        P2P_LOG(ERROR, "%s Received unexpected STUN message type (%d) from unknown address (%s)", toString().c_str(),
                message->type, source.toString().c_str());
    }
}

bool port::getStunMessage(const char *data, std::size_t size, const socketAddress &source,
                          std::optional<stunMessage> &message, std::string &remoteUsername)
{
    // The length field rules out payload before anything is copied.
    if (size < stunMessage::headerSize || size != stunMessage::headerSize + KESHBase::loadBigEndian16(data + 2))
        return false;
    byteBuffer buffer(data, size);
    stunMessage parsed;
    if (!parsed.read(buffer))
        return false;

    const std::string *attribute = parsed.getBytes(STUN_ATTR_USERNAME);
    const std::string username = attribute ? *attribute : "";
    if (parsed.type == STUN_BINDING_REQUEST) {
        if (username.rfind(m_usernameFragment, 0) != 0) {
            P2P_LOG(ERROR, "Line %d %s Received STUN request with bad username", 282, toString().c_str());
            sendBindingErrorResponse(parsed, source, STUN_ERROR_BAD_REQUEST);
            return true;
        }
        remoteUsername = username.substr(m_usernameFragment.size());
    } else if (parsed.type == STUN_BINDING_RESPONSE || parsed.type == STUN_BINDING_ERROR_RESPONSE) {
        if (!checkResponse(parsed, username))
            return true;
        remoteUsername = username.substr(0, username.size() - m_usernameFragment.size());
    } else {
        P2P_LOG(ERROR, "%s Received STUN packet with invalid type (%d)", toString().c_str(), parsed.type);
        return true;
    }
    message = std::move(parsed);
    return true;
}

bool port::checkResponse(const stunMessage &response, const std::string &username)
{
    if (username.size() < m_usernameFragment.size() ||
        username.substr(username.size() - m_usernameFragment.size()) != m_usernameFragment) {
        P2P_LOG(ERROR, "Line %d %s Received STUN response with bad username", 291, toString().c_str());
        return false;
    }
    if (response.type != STUN_BINDING_ERROR_RESPONSE)
        return true;
    const stunErrorCodeAttribute *error = response.getErrorCode();
    if (!error) {
        P2P_LOG(ERROR, "%s Received STUN error response with no error code", toString().c_str());
        return false;
    }
    P2P_LOG(ERROR, "%s Received STUN binding error: class= %d number= %d reason:%s", toString().c_str(),
            error->errorClass, error->number, error->reason.c_str());
    return true;
}

void port::sendBindingResponse(const stunMessage &request, const socketAddress &address)
{
    stunMessage response = responseTo(request, STUN_BINDING_RESPONSE);
    response.addAttribute(stunAddressAttribute(STUN_ATTR_MAPPED_ADDRESS, address));
    const std::string bytes = response.toBytes();
    sendTo(bytes.data(), bytes.size(), address, false);
    if (connection *pinged = getConnection(address))
        pinged->receivedPing();
}

void port::sendBindingErrorResponse(const stunMessage &request, const socketAddress &address, stunError code)
{
    stunErrorCodeAttribute error;
    error.setPeerCode(code);
    error.reason = stunErrorReason(code);
    stunMessage response = responseTo(request, STUN_BINDING_ERROR_RESPONSE);
    response.addAttribute(error);
    const std::string bytes = response.toBytes();
    sendTo(bytes.data(), bytes.size(), address, false);
}

std::unique_ptr<KESHBase::asyncPacketSocket> port::createPacketSocket(protocolType protocol, int family)
{
    if (protocol != PROTO_UDP) {
        P2P_LOG(INFO, "%s Unknown protocol (%d)", toString().c_str(), protocol);
        return nullptr;
    }
    auto created = m_thread.getSocketServer().createAsyncSocket(SOCK_DGRAM, family);
    return created ? std::make_unique<KESHBase::asyncUDPSocket>(std::move(created)) : nullptr;
}

} // namespace KESHP2P
