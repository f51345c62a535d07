#include "TurnServer.h"

#include <Deployment/Deployment.h>

#include <openssl/evp.h>

namespace testbed {

namespace {

enum Method { Allocate = 3, Refresh = 4, ChannelBind = 9 };
enum Error {
    BadRequest = 400,
    Unauthorized = 401,
    AllocationMismatch = 437,
    StaleNonce = 438,
    UnsupportedTransport = 442,
    InsufficientCapacity = 508
};
const unsigned successClass = 0x100, errorClass = 0x110, firstChannel = 0x4000, lastChannel = 0x7FFF;
const std::string realm = "testbed";

std::string accountKey()
{
    const std::string text =
        deployment::text("peerToPeer.relayUser") + ":" + realm + ":" + deployment::text("peerToPeer.relayPassword");
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned size = 0;
    EVP_Digest(text.data(), text.size(), digest, &size, EVP_md5(), nullptr);
    return std::string(digest, digest + size);
}

} // namespace

void TurnServer::listen(int wantedPort)
{
    port = m_loop.open(wantedPort, [this](auto datagram, const auto &client) { onClientDatagram(datagram, client); });
}

void TurnServer::onClientDatagram(std::string_view datagram, const sockaddr_in &client)
{
    dropExpired();
    const auto found = m_allocations.find(StunPacket::addressValue(client));
    Allocation *allocation = found != m_allocations.end() ? &found->second : nullptr;
    if (const unsigned channel = fromBigEndian(datagram.substr(0, 2)); channel >= firstChannel) {
        if (datagram.size() >= 4 && allocation && allocation->channels.count(channel)) {
            ++counts.relayedDatagrams;
            m_loop.send(allocation->relayedPort, allocation->channels[channel], datagram.substr(4));
        }
        return;
    }

    const auto request = StunPacket::parse(datagram);
    if (!request || (request->type != Allocate && request->type != Refresh && request->type != ChannelBind))
        return;
    const std::string key = accountKey();
    StunPacket response{request->type | successClass, request->transactionId};
    int error = authenticate(*request, key);
    const bool isAuthenticated = error == 0;
    if (!isAuthenticated) {
        ++counts.challenges;
        response.attributes = {{StunPacket::Realm, realm}, {StunPacket::Nonce, nonce()}};
    } else if (request->type == Allocate) {
        error = allocate(*request, client, response);
    } else if (!allocation) {
        error = AllocationMismatch;
    } else {
        error =
            request->type == Refresh ? refresh(*request, *allocation, response) : bindChannel(*request, *allocation);
    }
    if (error != 0) {
        response.type = request->type | errorClass;
        response.attributes[StunPacket::ErrorCode] = bigEndian(error / 100, 3) + bigEndian(error % 100, 1);
    }
    m_loop.send(port, client, response.toBytes(isAuthenticated ? key : ""));
    dropExpired();
}

void TurnServer::onPeerDatagram(const std::string &clientId, std::string_view datagram, const sockaddr_in &peer)
{
    const Allocation &allocation = m_allocations.at(clientId);
    for (const auto &[channel, bound] : allocation.channels) {
        if (bound.sin_port == peer.sin_port && bound.sin_addr.s_addr == peer.sin_addr.s_addr) {
            ++counts.relayedDatagrams;
            return m_loop.send(port, allocation.client, bigEndian(channel << 16, 4).append(datagram));
        }
    }
}

int TurnServer::authenticate(const StunPacket &request, const std::string &key) const
{
    if (request.value(StunPacket::Username) != deployment::text("peerToPeer.relayUser") ||
        request.value(StunPacket::Realm) != realm || !request.isSignedWith(key))
        return Unauthorized;
    return request.value(StunPacket::Nonce) == nonce() ? 0 : StaleNonce;
}

int TurnServer::allocate(const StunPacket &request, const sockaddr_in &client, StunPacket &response)
{
    if (fromBigEndian(request.value(StunPacket::RequestedTransport)) >> 24 != IPPROTO_UDP)
        return UnsupportedTransport;
    const std::string clientId = StunPacket::addressValue(client);
    if (!m_allocations.count(clientId)) {
        const int relayedPort = m_loop.open(
            0, [this, clientId](auto datagram, const auto &peer) { onPeerDatagram(clientId, datagram, peer); });
        if (relayedPort == 0)
            return InsufficientCapacity;
        m_allocations[clientId] = {client, relayedPort, {}, {}};
        ++counts.allocations;
    }
    Allocation &allocation = m_allocations[clientId];
    response.attributes[StunPacket::XorRelayedAddress] =
        StunPacket::xorAddress(StunPacket::addressValue(UdpLoop::loopback(allocation.relayedPort)));
    grantLifetime(request, allocation, response);
    return 0;
}

int TurnServer::refresh(const StunPacket &request, Allocation &allocation, StunPacket &response)
{
    ++(request.value(StunPacket::Lifetime) == bigEndian(0, 4) ? counts.releases : counts.refreshes);
    grantLifetime(request, allocation, response);
    return 0;
}

void TurnServer::grantLifetime(const StunPacket &request, Allocation &allocation, StunPacket &response) const
{
    const std::string wanted = request.value(StunPacket::Lifetime);
    const unsigned seconds =
        wanted.empty() ? longestLifetime : std::min<unsigned>(fromBigEndian(wanted), longestLifetime);
    allocation.expiry = UdpLoop::Clock::now() + std::chrono::seconds(seconds);
    response.attributes[StunPacket::Lifetime] = bigEndian(seconds, 4);
}

int TurnServer::bindChannel(const StunPacket &request, Allocation &allocation)
{
    const unsigned channel = fromBigEndian(request.value(StunPacket::ChannelNumber)) >> 16;
    const std::string value = StunPacket::xorAddress(request.value(StunPacket::XorPeerAddress));
    if (channel < firstChannel || channel > lastChannel || value.size() != 8)
        return BadRequest;
    sockaddr_in peer = UdpLoop::loopback(static_cast<int>(fromBigEndian(value.substr(2, 2))));
    peer.sin_addr.s_addr = htonl(fromBigEndian(value.substr(4)));
    allocation.channels[channel] = peer;
    ++counts.channelBinds;
    return 0;
}

void TurnServer::dropExpired()
{
    const auto now = UdpLoop::Clock::now();
    for (auto each = m_allocations.begin(); each != m_allocations.end();) {
        if (each->second.expiry <= now) {
            m_loop.close(each->second.relayedPort);
            each = m_allocations.erase(each);
        } else {
            ++each;
        }
    }
}

} // namespace testbed
