#pragma once

#include <sys/socket.h>

#include <array>
#include <cstdint>
#include <string>

namespace KESHBase {

// An IPv4 or IPv6 address, or none.
class IPAddress
{
public:
    IPAddress() = default;
    // `bytes` holds 4 or 16 bytes in network order.
    IPAddress(int family, const void *bytes);

    // Reads a literal; names are never resolved.
    static bool fromString(const std::string &text, IPAddress &out);
    std::string toString() const;

    int family() const { return m_family; }
    bool isNone() const { return m_family == AF_UNSPEC; }
    const std::uint8_t *bytes() const { return m_address.data(); }
    std::size_t size() const { return m_family == AF_INET ? 4 : m_family == AF_INET6 ? 16 : 0; }

    bool isAny() const;
    bool isLoopback() const;
    bool isPrivate() const;
    bool isLoopbackAnyOrLinkLocal() const;

    bool operator==(const IPAddress &other) const { return m_family == other.m_family && m_address == other.m_address; }
    bool operator!=(const IPAddress &other) const { return !(*this == other); }
    bool operator<(const IPAddress &other) const;

private:
    bool isLinkLocal6() const;

    int m_family = AF_UNSPEC;
    std::array<std::uint8_t, 16> m_address = {};
};

} // namespace KESHBase
