#include "net/IPAddress.h"

#include <arpa/inet.h>

#include <cstring>

namespace KESHBase {

IPAddress::IPAddress(int family, const void *bytes) : m_family(family)
{
    std::memcpy(m_address.data(), bytes, size());
}

bool IPAddress::fromString(const std::string &text, IPAddress &out)
{
    std::uint8_t bytes[16];
    for (const int family : {AF_INET, AF_INET6}) {
        if (inet_pton(family, text.c_str(), bytes) == 1) {
            out = IPAddress(family, bytes);
            return true;
        }
    }
    out = IPAddress();
    return false;
}

std::string IPAddress::toString() const
{
    char text[INET6_ADDRSTRLEN];
    return !isNone() && inet_ntop(m_family, bytes(), text, sizeof text) ? text : "";
}

bool IPAddress::isAny() const
{
    using raw = decltype(m_address);
    const raw mappedAny = {0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0xFF, 0xFF};
    return !isNone() && (m_address == raw{} || m_address == mappedAny);
}

bool IPAddress::isLoopback() const
{
    return m_family == AF_INET ? m_address[0] == 127 : *this == IPAddress(AF_INET6, &in6addr_loopback);
}

bool IPAddress::isPrivate() const
{
    if (m_family != AF_INET)
        return isLoopback() || isLinkLocal6();
    const int first = m_address[0], second = m_address[1];
    return first == 127 || first == 10 || (first == 172 && second >> 4 == 1) || (first == 192 && second == 168) ||
           (first == 169 && second == 254);
}

bool IPAddress::isLoopbackAnyOrLinkLocal() const
{
    return isLoopback() || isAny() || isLinkLocal6();
}

bool IPAddress::isLinkLocal6() const
{
    return m_family == AF_INET6 && m_address[0] == 0xFE && m_address[1] == 0x80;
}

bool IPAddress::operator<(const IPAddress &other) const
{
    return m_family != other.m_family ? size() < other.size() : m_address < other.m_address;
}

} // namespace KESHBase
