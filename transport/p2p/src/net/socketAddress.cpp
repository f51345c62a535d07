#include "net/socketAddress.h"

#include <netinet/in.h>

#include <cstring>

namespace KESHBase {

socketAddress::socketAddress(const std::string &host, std::uint16_t port) : m_port(port)
{
    setIP(host);
}

bool socketAddress::setIP(const std::string &host)
{
    m_hostname = host;
    m_ip = IPAddress();
    return host.empty() || IPAddress::fromString(host, m_ip);
}

bool socketAddress::resolveLiteral(bool force)
{
    return m_hostname.empty() || !(force || m_ip.isAny()) || IPAddress::fromString(m_hostname, m_ip);
}

bool socketAddress::isLocalhost() const
{
    return m_ip.isLoopback() || (m_ip.isAny() && m_hostname == "localhost");
}

socklen_t socketAddress::toSockAddr(sockaddr_storage &storage) const
{
    storage = {};
    if (family() == AF_INET) {
        sockaddr_in address = {};
        address.sin_family = AF_INET;
        address.sin_port = htons(m_port);
        std::memcpy(&address.sin_addr, m_ip.bytes(), m_ip.size());
        std::memcpy(&storage, &address, sizeof address);
        return sizeof address;
    }
    if (family() == AF_INET6) {
        sockaddr_in6 address = {};
        address.sin6_family = AF_INET6;
        address.sin6_port = htons(m_port);
        address.sin6_scope_id = m_scopeId;
        std::memcpy(&address.sin6_addr, m_ip.bytes(), m_ip.size());
        std::memcpy(&storage, &address, sizeof address);
        return sizeof address;
    }
    return 0;
}

bool socketAddress::fromSockAddr(const sockaddr_storage &storage)
{
    if (storage.ss_family == AF_INET) {
        sockaddr_in address;
        std::memcpy(&address, &storage, sizeof address);
        *this = socketAddress(IPAddress(AF_INET, &address.sin_addr), ntohs(address.sin_port));
        return true;
    }
    if (storage.ss_family == AF_INET6) {
        sockaddr_in6 address;
        std::memcpy(&address, &storage, sizeof address);
        *this = socketAddress(IPAddress(AF_INET6, &address.sin6_addr), ntohs(address.sin6_port));
        m_scopeId = address.sin6_scope_id;
        return true;
    }
    return false;
}

bool socketAddress::operator==(const socketAddress &other) const
{
    return m_ip == other.m_ip && m_port == other.m_port && (hasIP() || m_hostname == other.m_hostname);
}

bool socketAddress::operator<(const socketAddress &other) const
{
    if (m_ip != other.m_ip)
        return m_ip < other.m_ip;
    if (!hasIP() && m_hostname != other.m_hostname)
        return m_hostname < other.m_hostname;
    return m_port < other.m_port;
}

} // namespace KESHBase
