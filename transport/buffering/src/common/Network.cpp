/*
 * Resolves a probe host and derives from its addresses which IP families are available and which
 * to try first. The priority is atomic, so it can be set while another thread is probing. The free
 * functions below look up a host's IPv4 address and recognise numeric addresses.
 */
#include "common/Network.h"

#include "common/Clock.h"
#include "common/Log.h"

#include <Deployment/Deployment.h>
#include <PlatformOs/NameLookup.h>

#include <arpa/inet.h>

namespace KESH {

namespace {

// The probe only finds out which address family to try first.
constexpr Millis longestProbe = 1000;

} // namespace

Network::Network(std::string probeHost, Resolver resolver)
    : m_probeHost(std::move(probeHost)), m_resolver(std::move(resolver))
{
}

Network &Network::GetInstance()
{
    // Never destroyed, so threads that still run while the process exits can use it. AF_UNSPEC
    // asks for both families, which the comparison of the two needs.
    static auto *instance = new Network(deployment::text("streams.probeHost"),
                                        [](const std::string &host, const Cancellation &isCancelled) {
                                            return os::lookUpHost(host, AF_UNSPEC, isCancelled);
                                        });
    return *instance;
}

void Network::SetIpModePriority(int priority)
{
    m_ipmode_priority = priority;
    CORVANE_LOG("set ipmode_priority=%d\n", priority);
}

bool Network::GetNetWorkStatus(NetworkEnvironment &environment, bool &isIPv6First,
                               const Cancellation &isCancelled) const
{
    environment = NetworkEnvironment::IPv4;
    // `end` is computed once, when the lambda is made; each later call compares the clock with it
    // or asks the caller's own cancellation.
    const std::vector<std::string> addresses =
        m_resolver(m_probeHost, [&, end = GetTickMs() + longestProbe] { return GetTickMs() >= end || isCancelled(); });
    if (addresses.empty()) {
        CORVANE_LOG("tcpbuffer can not get (%s) ip addr!\n", m_probeHost.c_str());
        return false;
    }
    // A colon is enough to tell them apart, since dotted IPv4 text has none.
    const auto isIPv6 = [](const std::string &address) { return address.find(':') != std::string::npos; };
    bool hasIPv4 = false, hasIPv6 = false;
    for (const std::string &address : addresses) {
        (isIPv6(address) ? hasIPv6 : hasIPv4) = true;
        CORVANE_LOG("domain ipv%d addr is %s\n", isIPv6(address) ? 6 : 4, address.c_str());
    }
    // IPv4 was set at the start, so just the cases with an IPv6 address are left.
    if (hasIPv6)
        environment = hasIPv4 ? NetworkEnvironment::Both : NetworkEnvironment::IPv6;

    // Read once, so the decision and the log line agree even if the setting changes meanwhile.
    const int priority = m_ipmode_priority;
    // With an IPv4 address listed before an IPv6 one, priority 0 gives false and 2 gives true.
    // Priority 1 gives false even when all the addresses are IPv6.
    isIPv6First = priority != 1 && (isIPv6(addresses.front()) || (priority == 2 && hasIPv6));
    CORVANE_LOG("network env:%d,  ipv6first:%d, m_ipmode_priority:%d\n", static_cast<int>(environment), isIPv6First,
                priority);
    return true;
}

std::string ResolveHostName(const std::string &name, const Cancellation &isCancelled)
{
    const std::vector<std::string> addresses = os::lookUpHost(name, AF_INET, isCancelled);
    return addresses.empty() ? std::string() : addresses.front();
}

bool IsIPv6Address(const std::string &text)
{
    in6_addr address;
    return inet_pton(AF_INET6, text.c_str(), &address) == 1;
}

bool IsIPAddress(const std::string &text)
{
    in_addr address;
    // The parsed address is not used; what counts is that one of the two families accepts the
    // text.
    return inet_pton(AF_INET, text.c_str(), &address) == 1 || IsIPv6Address(text);
}

} // namespace KESH
