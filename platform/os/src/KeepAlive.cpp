#include <PlatformOs/KeepAlive.h>

#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>

namespace os {

namespace {

void set(int socket, int option, int value)
{
    setsockopt(socket, IPPROTO_TCP, option, &value, sizeof value);
}

} // namespace

void enableKeepAlive(int socket)
{
    const int on = 1;
    set(socket, TCP_KEEPIDLE, 10); // seconds
    set(socket, TCP_KEEPINTVL, 3);
    set(socket, TCP_USER_TIMEOUT, 18'000); // milliseconds
    setsockopt(socket, SOL_SOCKET, SO_KEEPALIVE, &on, sizeof on);
}

void expectPromptPeer(int socket)
{
    set(socket, TCP_KEEPIDLE, 45);
    set(socket, TCP_USER_TIMEOUT, 3'000);
}

} // namespace os
