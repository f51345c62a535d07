#pragma once

#include <PlatformOs/Export.h>

// What the system knows about the other end of a connected local socket, given by its descriptor.
namespace os {

struct Peer
{
    int processId = 0; // 0 when it cannot be told
    bool isOwnUser = false;
};
PLATFORMOS_API Peer peerOf(int socket);

// Whether the other end is closed. What it had sent can still be read, but would be lost by writing.
PLATFORMOS_API bool hasHungUp(int socket);

} // namespace os
