#pragma once

#include <PlatformOs/Export.h>

#include <string>

// What the system knows about the other end of a connected local socket, given by its descriptor.
namespace os {

struct Peer
{
    int processId = 0; // 0 when unknown
    bool isOwnUser = false;
};
PLATFORMOS_API Peer peerOf(int socket);

// Duplicates the descriptor; the socket stays open until both are closed. Returns -1 on failure.
PLATFORMOS_API int secondDescriptor(int socket);

// Closes the descriptor and returns what had arrived and was not read yet.
PLATFORMOS_API std::string closeAndTakeRest(int socket);

} // namespace os
