#include "net/networkManager.h"

#include "base/clock.h"
#include "base/log.h"

#include <PlatformOs/Machine.h>

#include <algorithm>
#include <cstring>

namespace KESHBase {

std::vector<const network *> networkManager::getNetworks()
{
    std::vector<const network *> current;
    for (const network &found : m_fixedNetworks.empty() ? createNetworks() : m_fixedNetworks)
        current.push_back(&m_networks.try_emplace(found.name + "%" + found.ip.toString(), found).first->second);
    return current;
}

bool networkManager::offersLoopback() const
{
    return std::any_of(m_fixedNetworks.begin(), m_fixedNetworks.end(),
                       [](const network &each) { return each.ip.isLoopback(); });
}

std::vector<network> networkManager::createNetworks()
{
    std::vector<network> networks;
    for (const auto &[adapter, address] : os::adapterAddresses()) {
        IPAddress ip;
        if (!IPAddress::fromString(address, ip) || address == "127.0.0.1" ||
            (ip.family() == AF_INET6 && ip.isLoopbackAnyOrLinkLocal()))
            continue;
        P2P_LOG(ERROR, "ifr_name %s ip %s", adapter.c_str(), address.c_str());
        if (!strcasestr(adapter.c_str(), "VMnet"))
            networks.push_back({adapter, ip, nowMs(), adapter});
    }
    return networks;
}

} // namespace KESHBase
