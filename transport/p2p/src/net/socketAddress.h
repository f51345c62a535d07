#pragma once

#include "net/IPAddress.h"

namespace KESHBase {

// A host name and/or an IP address, with a port.
class socketAddress
{
public:
    socketAddress() = default;
    socketAddress(const std::string &host, std::uint16_t port);
    socketAddress(const IPAddress &ip, std::uint16_t port) : m_ip(ip), m_port(port) {}

    const std::string &hostname() const { return m_hostname; }
    const IPAddress &ip() const { return m_ip; }
    std::uint16_t port() const { return m_port; }
    int family() const { return m_ip.family(); }
    bool hasIP() const { return !m_ip.isNone() && !m_ip.isAny(); }

    // False when `host` is a name and not a literal; the name is kept.
    bool setIP(const std::string &host);
    bool resolveLiteral(bool force);
    bool isLocalhost() const;
    std::string hostText() const { return m_hostname.empty() ? m_ip.toString() : m_hostname; }
    std::string toString() const { return hostText() + ":" + std::to_string(m_port); }

    // Returns the length used, 0 without an IP address.
    socklen_t toSockAddr(sockaddr_storage &storage) const;
    bool fromSockAddr(const sockaddr_storage &storage);

    bool operator==(const socketAddress &other) const;
    bool operator!=(const socketAddress &other) const { return !(*this == other); }
    bool operator<(const socketAddress &other) const;

private:
    std::string m_hostname;
    IPAddress m_ip;
    std::uint16_t m_port = 0;
    std::uint32_t m_scopeId = 0;
};

} // namespace KESHBase
