#pragma once

#include "net/IPAddress.h"

#include <map>
#include <vector>

namespace KESHBase {

// One address of one network adapter.
struct network
{
    std::string toString() const { return "Net[" + name.substr(0, name.find(' ')) + ":" + ip.toString() + "]"; }

    std::string name;
    IPAddress ip;
    std::int64_t discoveredAt = 0;
    std::string description = {};
};

// Lists the networks on which candidates are gathered. Used on the port allocator's thread only.
class networkManager
{
public:
    // The records stay at the same address for the manager's life.
    std::vector<const network *> getNetworks();

    // Uses these in place of the machine's adapters.
    void setNetworks(std::vector<network> networks) { m_fixedNetworks = std::move(networks); }
    // Only after `setNetworks`: the loopback adapter is never offered otherwise.
    bool offersLoopback() const;

private:
    static std::vector<network> createNetworks();

    std::vector<network> m_fixedNetworks;
    std::map<std::string, network> m_networks; // by name and address
};

} // namespace KESHBase
