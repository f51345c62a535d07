#include <PlatformOs/KeepAlive.h>

#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>

namespace os {

void enableKeepAlive(int socket)
{
    constexpr int idleSeconds = 10, probeSeconds = 3, longestSilenceMs = 18'000;
    const auto set = [=](int level, int option, int value) { setsockopt(socket, level, option, &value, sizeof value); };
    set(IPPROTO_TCP, TCP_KEEPIDLE, idleSeconds);
    set(IPPROTO_TCP, TCP_KEEPINTVL, probeSeconds);
    set(IPPROTO_TCP, TCP_USER_TIMEOUT, longestSilenceMs);
    set(SOL_SOCKET, SO_KEEPALIVE, 1);
}

} // namespace os
