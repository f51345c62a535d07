#include "common/Network.h"

#include "common/Log.h"

#include <Deployment/Deployment.h>

#include <arpa/inet.h>
#include <netdb.h>

namespace KESH {

namespace {

std::vector<std::string> resolve(const std::string &host, int family)
{
    addrinfo hints{};
    hints.ai_family = family;
    hints.ai_socktype = SOCK_STREAM;
    addrinfo *list = nullptr;
    if (host.empty() || getaddrinfo(host.c_str(), nullptr, &hints, &list) != 0)
        return {};
    std::vector<std::string> addresses;
    for (const addrinfo *entry = list; entry; entry = entry->ai_next) {
        char text[NI_MAXHOST];
        if (getnameinfo(entry->ai_addr, entry->ai_addrlen, text, sizeof text, nullptr, 0, NI_NUMERICHOST) == 0)
            addresses.emplace_back(text);
    }
    freeaddrinfo(list);
    return addresses;
}

} // namespace

Network::Network(std::string probeHost, Resolver resolver)
    : m_probeHost(std::move(probeHost)), m_resolver(std::move(resolver))
{
}

Network &Network::GetInstance()
{
    static auto *instance = new Network(deployment::text("streams.probeHost"),
                                        [](const std::string &host) { return resolve(host, AF_UNSPEC); });
    return *instance;
}

void Network::SetIpModePriority(int priority)
{
    m_ipmode_priority = priority;
    CORVANE_LOG("set ipmode_priority=%d\n", priority);
}

bool Network::GetNetWorkStatus(NetworkEnvironment &environment, bool &isIPv6First) const
{
    environment = NetworkEnvironment::IPv4;
    const std::vector<std::string> addresses = m_resolver(m_probeHost);
    if (addresses.empty()) {
        CORVANE_LOG("tcpbuffer can not get (%s) ip addr!\n", m_probeHost.c_str());
        return false;
    }
    const auto isIPv6 = [](const std::string &address) { return address.find(':') != std::string::npos; };
    bool hasIPv4 = false, hasIPv6 = false;
    for (const std::string &address : addresses) {
        (isIPv6(address) ? hasIPv6 : hasIPv4) = true;
        CORVANE_LOG("domain ipv%d addr is %s\n", isIPv6(address) ? 6 : 4, address.c_str());
    }
    if (hasIPv6)
        environment = hasIPv4 ? NetworkEnvironment::Both : NetworkEnvironment::IPv6;

    const int priority = m_ipmode_priority;
    isIPv6First = priority != 1 && (isIPv6(addresses.front()) || (priority == 2 && hasIPv6));
    CORVANE_LOG("network env:%d,  ipv6first:%d, m_ipmode_priority:%d\n", static_cast<int>(environment), isIPv6First,
                priority);
    return true;
}

std::string ResolveHostName(const std::string &name)
{
    const std::vector<std::string> addresses = resolve(name, AF_INET);
    return addresses.empty() ? std::string() : addresses.front();
}

bool IsIPv6Address(const std::string &text)
{
    in6_addr address;
    return inet_pton(AF_INET6, text.c_str(), &address) == 1;
}

} // namespace KESH
