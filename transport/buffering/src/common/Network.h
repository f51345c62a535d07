#pragma once

#include <atomic>
#include <functional>
#include <string>
#include <vector>

namespace KESH {

enum class NetworkEnvironment { IPv4 = 1, IPv6 = 2, Both = 3 };

// Ends a lookup when it returns true, which then finds nothing.
using Cancellation = std::function<bool()>;

// Finds out which address families reach the service, and which to try first, by resolving a probe host that has both.
class Network
{
public:
    // Numeric addresses in the resolver's order; none when the name is unknown.
    using Resolver = std::function<std::vector<std::string>(const std::string &host, const Cancellation &)>;

    Network(std::string probeHost, Resolver resolver);
    static Network &GetInstance();

    // 0 follow the resolver's order, 1 IPv4 first, 2 IPv6 first when both exist.
    void SetIpModePriority(int priority);

    // False when the probe host is unknown, or not found within a second: the environment is then IPv4 and
    // `isIPv6First` stays as it was.
    bool GetNetWorkStatus(NetworkEnvironment &environment, bool &isIPv6First, const Cancellation &isCancelled) const;

private:
    const std::string m_probeHost;
    const Resolver m_resolver;
    std::atomic<int> m_ipmode_priority{0};
};

// The first IPv4 address of a host name or literal; empty when there is none.
std::string ResolveHostName(const std::string &name, const Cancellation &isCancelled);

bool IsIPv6Address(const std::string &text);
bool IsIPAddress(const std::string &text); // of either family

} // namespace KESH
