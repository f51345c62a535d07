#include <IceServers/IceServers.h>

#include "TurnServer.h"

#include <Deployment/Deployment.h>

namespace testbed {

struct IceServers::Parts
{
    void answerBindingRequest(std::string_view datagram, const sockaddr_in &client)
    {
        const unsigned bindingRequest = 0x0001, bindingResponse = 0x0101;
        const auto request = StunPacket::parse(datagram);
        if (!request || request->type != bindingRequest)
            return;
        const StunPacket response{
            bindingResponse, request->transactionId, {{StunPacket::MappedAddress, StunPacket::addressValue(client)}}};
        loop->send(stunPort, client, response.toBytes());
    }

    ~Parts() { loop.reset(); } // its thread uses the others

    std::optional<UdpLoop> loop{std::in_place};
    TurnServer relay{*loop};
    int stunPort = 0;
};

IceServers::IceServers(int stunPort, int relayPort) : m_parts(std::make_unique<Parts>())
{
    Parts *parts = m_parts.get();
    const auto lock = parts->loop->lock();
    parts->stunPort = parts->loop->open(
        stunPort, [parts](auto datagram, const auto &client) { parts->answerBindingRequest(datagram, client); });
    parts->relay.listen(relayPort);
}

IceServers::~IceServers() = default;

int IceServers::stunPort() const
{
    return m_parts->stunPort;
}

int IceServers::relayPort() const
{
    return m_parts->relay.port;
}

std::string IceServers::serverList() const
{
    const auto entry = [](int type, int port) {
        return R"({"type":)" + std::to_string(type) + R"(,"proto":0,"address":"127.0.0.1","lifetime":600,"port":)" +
               std::to_string(port) + R"(,"username":")" + deployment::text("peerToPeer.relayUser") +
               R"(","password":")" + deployment::text("peerToPeer.relayPassword") + R"("})";
    };
    return R"({"failflag":"0","failmsg":"","uris":[)" + entry(1, stunPort()) + "," + entry(2, relayPort()) + "]}";
}

IceServers::RelayCounts IceServers::relayCounts() const
{
    const auto lock = m_parts->loop->lock();
    return m_parts->relay.counts;
}

void IceServers::setRelayLifetime(int seconds)
{
    const auto lock = m_parts->loop->lock();
    m_parts->relay.longestLifetime = seconds;
}

void IceServers::expireNonce()
{
    const auto lock = m_parts->loop->lock();
    m_parts->relay.expireNonce();
}

} // namespace testbed
