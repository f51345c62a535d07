#include "relay/relayEntry.h"

#include "base/byteOrder.h"
#include "base/clock.h"
#include "base/encrypt.h"
#include "base/log.h"
#include "base/random.h"
#include "net/errors.h"
#include "relay/relayRequests.h"
#include "relay/relayStreamSocket.h"

#include <openssl/crypto.h>

namespace KESHP2P {

namespace {

const std::uint32_t relayOptionLock = 1;

} // namespace

relayEntry::relayEntry(relayPort &owner, const socketAddress &destination, std::size_t serverIndex)
    : m_port(owner), m_destination(destination), m_serverIndex(serverIndex), m_requests(owner.getThread())
{
    m_requests.signalSendPacket.connect(this, &relayEntry::onSendRequest);
}

relayEntry::~relayEntry()
{
    allocateRequest release(*this, allocateRequest::DEALLOCATE);
    m_requests.sendOnce(release);
    m_socket.reset();
}

const protocolAddress *relayEntry::server() const
{
    return m_serverIndex < m_port.m_serverAddresses.size() ? &m_port.m_serverAddresses[m_serverIndex] : nullptr;
}

void relayEntry::connect()
{
    if (m_port.m_allocation.allocated)
        return;
    if (!server()) {
        P2P_LOG(INFO, "Out of relay server connections");
        return;
    }
    P2P_LOG(ERROR, "Connecting to relay via %s@%s", protocolToString(server()->protocol),
            server()->address.toString().c_str());
    if (server()->protocol != PROTO_UDP)
        return connectStream();
    m_socket = m_port.createPacketSocket(PROTO_UDP, m_port.m_localAddress.family());
    if (!m_socket)
        return failOver();
    prepareSocket();
    sendAllocate();
}

void relayEntry::connectStream()
{
    auto created = m_port.getThread().getSocketServer().createAsyncSocket(SOCK_STREAM, m_port.m_localAddress.family());
    if (!created)
        return failOver();
    auto *stream = new relayStreamSocket(std::move(created), server()->address, server()->protocol == PROTO_SSLTCP);
    m_socket.reset(stream);
    prepareSocket();
    stream->signalConnected.connect(this, &relayEntry::onSocketConnect);
    stream->signalClosed.connect(this, &relayEntry::onSocketClose);
    stream->connectToServer();
}

void relayEntry::prepareSocket()
{
    m_socket->signalReadPacket.connect(this, &relayEntry::onReadPacket);
    if (m_socket->bind(m_port.m_localAddress) < 0)
        P2P_LOG(ERROR, "bind: %s", KESHBase::errorText(m_socket->getError()).c_str());
    for (const auto &[option, value] : m_port.m_socketOptions)
        m_socket->setOption(option, value);
}

void relayEntry::onSocketConnect(KESHBase::asyncPacketSocket *socket)
{
    P2P_LOG(INFO, "relay tcp connected to %s", socket->getRemoteAddress().toString().c_str());
    sendAllocate();
}

void relayEntry::onSocketClose(KESHBase::asyncPacketSocket *, int error)
{
    P2P_LOG(ERROR, "relay tcp connect failed %s", KESHBase::errorText(error).c_str());
    failOver();
}

void relayEntry::onConnect(const socketAddress &relayed)
{
    m_port.m_allocation.allocated = m_port.usesTurn();
    P2P_LOG(ERROR, "Relay allocate succeeded: %s@%s", protocolToString(PROTO_UDP), relayed.toString().c_str());
    m_connected = true;
    m_port.addExternalAddress({relayed, PROTO_UDP});
    m_port.setReady();
}

void relayEntry::failOver()
{
    m_connected = m_locked = false;
    if (m_socket) {
        m_socket->close(); // no more events while it waits to be deleted
        m_port.getThread().dispose(std::move(m_socket));
    }
    m_requests.clear();
    m_port.m_allocation = {};
    m_port.m_channels.clear();
    ++m_serverIndex;
    connect();
}

void relayEntry::computeIntegrityKey()
{
    const relayAccount &account = m_port.m_account;
    relayAllocation &allocation = m_port.m_allocation;
    allocation.integrityKey = KESHBase::computeMd5(account.username + ":" + allocation.realm + ":" + account.password);
}

void relayEntry::sendAllocate()
{
    m_requests.send(std::make_unique<allocateRequest>(*this, allocateRequest::ALLOCATE));
}

void relayEntry::sendRefresh()
{
    m_port.m_allocation.refreshPending = true;
    m_requests.send(std::make_unique<allocateRequest>(*this, allocateRequest::REFRESH));
}

void relayEntry::bindChannel(const socketAddress &peer)
{
    const channelBinding &binding = m_port.m_channels.findOrCreate(peer, KESHBase::nowSeconds());
    m_requests.send(std::make_unique<channelBindRequest>(*this, binding));
}

void relayEntry::refreshAllocation(std::int64_t now)
{
    if (m_port.m_allocation.refreshDue < now && !m_port.m_allocation.refreshPending)
        sendRefresh();
}

void relayEntry::refreshChannels(std::int64_t now)
{
    for (const socketAddress &peer : m_port.m_channels.takeDueForRefresh(now))
        bindChannel(peer);
}

int relayEntry::send(const char *data, std::size_t size, const socketAddress &address)
{
    return m_port.usesTurn() ? sendChannelData(data, size, address) : sendClassic(data, size, address);
}

int relayEntry::sendChannelData(const char *data, std::size_t size, const socketAddress &peer)
{
    const std::int64_t now = KESHBase::nowSeconds();
    const channelBinding *found = m_port.m_channels.find(peer, now);
    if (!found) {
        bindChannel(peer);
        return 1;
    }
    const channelBinding binding = *found; // a refresh may find it expired and remove it
    refreshAllocation(now);
    refreshChannels(now);
    if (!binding.confirmed)
        return 1;

    // Unlike in RFC 5766 the length field stays 0: our relay servers take the payload up to the datagram's end.
    std::string frame(channelDataHeaderSize, 0);
    KESHBase::storeBigEndian16(frame.data(), binding.number);
    return sendPacket(frame.append(data, size));
}

int relayEntry::sendClassic(const char *data, std::size_t size, const socketAddress &peer)
{
    if (m_locked && peer == m_destination)
        return sendPacket({data, size});
    stunMessage request;
    request.type = STUN_SEND_REQUEST;
    request.transactionId = KESHBase::createRandomString(stunMessage::transactionIdSize);
    request.addBytes(STUN_ATTR_RELAY_COOKIE, m_port.m_account.cookie);
    request.addBytes(STUN_ATTR_USERNAME, m_port.m_account.username);
    request.addAttribute(stunAddressAttribute(STUN_ATTR_DESTINATION_ADDRESS, peer));
    // Once locked, data travels bare, which a stream could not delimit.
    if (peer == m_destination && server() && server()->protocol == PROTO_UDP)
        request.addAttribute(stunUInt32Attribute(STUN_ATTR_RELAY_OPTIONS, relayOptionLock));
    request.addBytes(STUN_ATTR_DATA, std::string(data, size));
    return sendPacket(request.toBytes());
}

int relayEntry::sendPacket(std::string_view packet)
{
    if (!m_socket)
        return -1;
    if (!server()) {
        m_socket->setError(KESHBase::ERROR_NOT_CONNECTED);
        return -1;
    }
    const int sent = m_socket->sendTo(packet.data(), packet.size(), server()->address);
    if (sent < 1)
        P2P_LOG(DEBUG, "sendto: %s error no %d", KESHBase::errorText(getError()).c_str(), getError());
    return sent;
}

void relayEntry::onReadPacket(const char *data, std::size_t size, const socketAddress &source,
                              KESHBase::asyncPacketSocket *)
{
    if (!server() || source != server()->address) {
        P2P_LOG(WARNING, "Dropping packet: %s is not the relay server", source.toString().c_str());
    } else if (isStun({data, size})) {
        stunMessage message;
        if (stunParseMessage({data, size}, message))
            onStunMessage(message);
        else
            P2P_LOG(ERROR, "Incoming packet not a valid stun packet");
    } else if (!m_locked) {
        P2P_LOG(WARNING, "Dropping packet: entry not locked");
    } else if (!m_port.usesTurn()) {
        m_port.dispatchPacket(data, size, m_destination);
    } else if (size >= channelDataHeaderSize) {
        if (const auto *binding = m_port.m_channels.find(KESHBase::loadBigEndian16(data), KESHBase::nowSeconds()))
            m_port.dispatchPacket(data + channelDataHeaderSize, size - channelDataHeaderSize,
                                  socketAddress(binding->peer));
    }
}

bool relayEntry::isStun(std::string_view packet) const
{
    const std::string &cookie = m_port.m_account.cookie;
    if (m_port.usesTurn()) {
        return packet.size() >= stunMessage::headerSize + cookie.size() &&
               KESHBase::loadBigEndian32(packet.data() + 4) == stunMagicCookie;
    }
    const std::size_t firstValue = stunMessage::headerSize + 4;
    return packet.size() >= firstValue && packet.substr(firstValue, cookie.size()) == cookie;
}

bool relayEntry::stunParseMessage(std::string_view packet, stunMessage &message)
{
    byteBuffer buffer(packet.data(), packet.size());
    message.framing = m_port.m_account.framing;
    if (!message.read(buffer))
        return false;

    relayAllocation &allocation = m_port.m_allocation;
    if (const std::string *integrity = message.getBytes(STUN_ATTR_MESSAGE_INTEGRITY)) {
        const auto covered = packet.substr(0, stunMessage::headerSize + message.length() - stunMessage::integritySize);
        const std::string expected = KESHBase::computeHmacSha1(allocation.integrityKey, covered);
        if (expected.size() != integrity->size() ||
            CRYPTO_memcmp(expected.data(), integrity->data(), expected.size())) {
            P2P_LOG(INFO, "Stun response message integrity is bad!");
            return false;
        }
    }
    if (m_requests.isPending(message.transactionId)) {
        if (const std::string *realm = message.getBytes(STUN_ATTR_REALM))
            allocation.realm = *realm;
        if (const std::string *nonce = message.getBytes(STUN_ATTR_NONCE))
            allocation.nonce = *nonce;
    }
    return true;
}

void relayEntry::onStunMessage(const stunMessage &message)
{
    const bool turn = m_port.usesTurn();
    if (turn && onAuthChallenge(message))
        return;
    if (m_requests.checkResponse(message)) {
        if (turn && message.type == STUN_CHANNEL_BIND && message.classBits == STUN_CLASS_SUCCESS)
            m_locked = true;
    } else if (message.type == STUN_SEND_RESPONSE) {
        const std::uint32_t *options = message.getUInt32(STUN_ATTR_RELAY_OPTIONS);
        if (options && (*options & relayOptionLock))
            m_locked = true;
    } else if (turn ? message.classBits == STUN_CLASS_INDICATION && message.type == STUN_DATA
                    : message.type == STUN_DATA_INDICATION) {
        onDataIndication(message);
    } else if (turn) {
        P2P_LOG(INFO, "LINE %d received BAD stun type from server: %d", 757, message.type);
    } else {
        P2P_LOG(INFO, "LINE %d Received BAD stun type from server: %d", 762, message.type);
    }
}

bool relayEntry::onAuthChallenge(const stunMessage &message)
{
    const relayAllocation &allocation = m_port.m_allocation;
    if (allocation.realm.empty() || allocation.nonce.empty() || !allocation.integrityKey.empty() ||
        !(message.hasServerError(STUN_ERROR_UNAUTHORIZED) || message.hasServerError(STUN_ERROR_STALE_NONCE)))
        return false;
    computeIntegrityKey();
    m_requests.remove(message.transactionId);
    sendAllocate();
    return true;
}

void relayEntry::onDataIndication(const stunMessage &message)
{
    const socketAddress *source = message.getAddress(STUN_ATTR_PEER_ADDRESS);
    const std::string *data = message.getBytes(STUN_ATTR_DATA);
    if (!source) {
        P2P_LOG(INFO, "Data indication has no source address");
    } else if (source->family() != AF_INET) {
        P2P_LOG(INFO, "Source address has bad family");
    } else if (!data) {
        P2P_LOG(INFO, "Data indication has no data");
    } else {
        m_port.dispatchPacket(data->data(), data->size(),
                              m_port.usesTurn() ? stunAddressAttribute::applyXor(*source, message.transactionId)
                                                : *source);
    }
}

} // namespace KESHP2P
