#include <udt_trans/PlainNetwork.h>

#include <curl/curl.h>

#include <arpa/inet.h>
#include <netdb.h>
#include <sys/socket.h>
#include <sys/time.h>
#include <unistd.h>

#include <algorithm>
#include <cstring>
#include <memory>
#include <string>

namespace {

constexpr std::size_t responseSize = 1024;
constexpr long httpTimeout = 3000;
constexpr timeval connectTimeout{2, 0};

// What does not fit is dropped.
std::size_t append(char *bytes, std::size_t size, std::size_t count, void *response)
{
    auto &text = *static_cast<std::string *>(response);
    text.append(bytes, std::min(size * count, responseSize - 1 - text.size()));
    return size * count;
}

} // namespace

int http_get(const char *url, char *response)
{
    const std::unique_ptr<CURL, void (*)(CURL *)> request(curl_easy_init(), curl_easy_cleanup);
    if (!request)
        return -1;
    std::string text;
    curl_easy_setopt(request.get(), CURLOPT_URL, url);
    curl_easy_setopt(request.get(), CURLOPT_PROTOCOLS_STR, "http");
    curl_easy_setopt(request.get(), CURLOPT_WRITEFUNCTION, append);
    curl_easy_setopt(request.get(), CURLOPT_WRITEDATA, &text);
    curl_easy_setopt(request.get(), CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(request.get(), CURLOPT_TIMEOUT_MS, httpTimeout);
    if (curl_easy_perform(request.get()) != CURLE_OK)
        return -1;
    std::memcpy(response, text.c_str(), text.size() + 1);
    return 0;
}

int connect_http_server(const char *host, int port, const char *)
{
    addrinfo hints{};
    hints.ai_family = AF_INET;
    hints.ai_socktype = SOCK_STREAM;
    addrinfo *found = nullptr;
    if (getaddrinfo(host, std::to_string(port).c_str(), &hints, &found) != 0)
        return -1;
    const std::unique_ptr<addrinfo, void (*)(addrinfo *)> address(found, freeaddrinfo);

    const int socket = ::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, IPPROTO_TCP);
    // This limits connect(), too.
    setsockopt(socket, SOL_SOCKET, SO_SNDTIMEO, &connectTimeout, sizeof connectTimeout);
    if (connect(socket, address->ai_addr, address->ai_addrlen) != 0) {
        close(socket);
        return -1;
    }
    const timeval none{};
    setsockopt(socket, SOL_SOCKET, SO_SNDTIMEO, &none, sizeof none);
    return socket;
}

int socket_create(int protocol, const char *address, int port, int, int)
{
    sockaddr_in local{};
    local.sin_family = AF_INET;
    local.sin_port = htons(std::uint16_t(port));
    if (protocol != IPPROTO_TCP || inet_pton(AF_INET, address, &local.sin_addr) != 1)
        return -1;
    const int socket = ::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, protocol);
    const bool isAnywhere = port == 0 && local.sin_addr.s_addr == INADDR_ANY;
    if (socket == -1 || isAnywhere || bind(socket, reinterpret_cast<const sockaddr *>(&local), sizeof local) == 0)
        return socket;
    close(socket);
    return -1;
}
