#pragma once

#include <udt_trans/Export.h>

// The functions of the peer-to-peer library that have nothing to do with peers. Any thread may call them; they wait for
// the other side, but only for seconds.
extern "C" {

// Copies the body to `response`, which has room for 1024 bytes: at most 1023, and a zero. Returns 0, or -1 when there
// is no response.
UDT_TRANS_API int http_get(const char *url, char *response);

// Returns a connected TCP socket, or -1. The URL is what the caller wants there; it is not sent.
UDT_TRANS_API int connect_http_server(const char *host, int port, const char *url);

// Returns a TCP socket for protocol 6, bound to that local address and port unless both are 0, or -1. The other
// arguments are not used.
UDT_TRANS_API int socket_create(int protocol, const char *address, int port, int reserved1, int reserved2);
}
