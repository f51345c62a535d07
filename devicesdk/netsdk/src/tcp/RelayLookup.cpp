#include "tcp/RelayLookup.h"

#include "helpers/Log.h"
#include "http/Http.h"

#include <algorithm>
#include <cctype>
#include <chrono>
#include <cstdlib>

namespace netsdk {

namespace {

// Relays with a port above this one listen for cameras as much higher as it is above.
constexpr int firstSharedPort = 9999;
constexpr int highestPort = 0xFFFF;

// Repeats a request that gets no response. All requests of one look-up share the limits.
class Requests
{
public:
    std::string get(const std::string &url)
    {
        for (;;) {
            const std::string response = shortResponse(url);
            if (!response.empty() || m_repeats == 0 || std::chrono::steady_clock::now() > m_end)
                return response;
            --m_repeats;
            NETSDK_LOG("get_tcp_url:%s buf is %s", url.c_str(), response.c_str());
        }
    }

private:
    int m_repeats = 10;
    const std::chrono::steady_clock::time_point m_end = std::chrono::steady_clock::now() + std::chrono::seconds(10);
};

struct HostAndPort
{
    std::string host;
    int port = 0;
};

// "host:port", up to the end or a comma. The host becomes part of the next URL, so it must be one.
std::optional<HostAndPort> parseHostAndPort(const std::string &text)
{
    const std::size_t colon = text.find(':');
    const std::string host = text.substr(0, colon);
    const bool isHost = !host.empty() && std::all_of(host.begin(), host.end(), [](unsigned char character) {
        return std::isalnum(character) || character == '.' || character == '-';
    });
    const long port = colon == std::string::npos ? 0 : std::strtol(text.c_str() + colon + 1, nullptr, 10);
    if (!isHost || port <= 0 || port > highestPort)
        return std::nullopt;
    return HostAndPort{host, int(port)};
}

} // namespace

std::optional<RelayAddress> findRelay(const std::string &lookupServer, const std::string &deviceId)
{
    Requests requests;
    const std::string id = urlEncoded(deviceId);
    std::string response = requests.get("http://" + lookupServer + "/ddns/CGI!getTurnInfoByUID.action?uid=" + id);
    response.erase(0, response.find('}') + 1);
    const auto relay = parseHostAndPort(response);
    if (!relay)
        return std::nullopt;
    const int offset = std::max(relay->port - firstSharedPort, 0);
    NETSDK_LOG("offset of port is %d", offset);

    const std::string url = "http://" + relay->host + ':' + std::to_string(relay->port) + "/regclient?devid=" + id;
    const auto registered = parseHostAndPort(requests.get(url));
    if (!registered || registered->port + offset > highestPort)
        return std::nullopt;
    return RelayAddress{registered->host, registered->port + offset, url};
}

} // namespace netsdk
