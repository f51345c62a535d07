#pragma once

#include <cstdint>

struct sockaddr_in;

namespace netsdk {

// For poll_sockets().
enum SocketEvent : std::int16_t { SocketReadable = 0x300, SocketWritable = 0x10, SocketFailed = 0x1 };

struct PolledSocket
{
    int socket;
    std::int16_t requested;
    std::int16_t returned;
};

// Waits until one of them is ready, without limit when the time-out is negative. Returns how many are, 0 after the
// time-out, and -1 for a failure or more than 63 entries.
int poll_sockets(PolledSocket *entries, int count, int timeoutMilliseconds);

// The same for one socket.
int wait_socket(int socket, bool isForWriting, int timeoutMilliseconds);

void set_nonblocking(int socket, bool isOn);

// Returns 0, or -1 when there is no connection after 2 seconds. The caller closes the socket in both cases; it stays
// non-blocking.
int connect_with_timeout(int socket, const sockaddr_in &address);

// A dotted IPv4 address; names are not looked up. Returns false for anything else.
bool parseAddress(const char *host, int port, sockaddr_in &address);

// A new connection, or -1 after at most 2 seconds.
int connectTo(const sockaddr_in &address);

} // namespace netsdk
