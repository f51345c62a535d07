#pragma once

#include "net/socketAddress.h"

namespace KESHP2P {

using KESHBase::socketAddress;

inline constexpr char LOCAL_PORT_TYPE[] = "local";
inline constexpr char STUN_PORT_TYPE[] = "stun";
inline constexpr char RELAY_PORT_TYPE[] = "relay";

enum protocolType { PROTO_UDP, PROTO_TCP, PROTO_SSLTCP };

inline const char *protocolToString(protocolType protocol)
{
    return protocol == PROTO_UDP ? "udp" : protocol == PROTO_TCP ? "tcp" : "ssltcp";
}

inline bool stringToProtocol(const std::string &name, protocolType &protocol)
{
    for (const protocolType each : {PROTO_UDP, PROTO_TCP, PROTO_SSLTCP}) {
        if (name == protocolToString(each)) {
            protocol = each;
            return true;
        }
    }
    return false;
}

// A transport address that is offered to the peer, or learned from it.
struct candidate
{
    bool isEquivalent(const candidate &other) const
    {
        return protocol == other.protocol && address == other.address && username == other.username &&
               password == other.password && type == other.type && generation == other.generation;
    }

    double preference = 0;
    std::uint32_t generation = 0;
    std::string protocol;
    std::string username;
    std::string password;
    std::string type;
    std::string networkName;
    socketAddress address;
};

} // namespace KESHP2P
