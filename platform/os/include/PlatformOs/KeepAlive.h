#pragma once

#include <PlatformOs/Export.h>

namespace os {

// Makes the system end a TCP connection whose peer has fallen silent, for example without power, within 20 seconds.
// Otherwise whoever only receives would never notice.
PLATFORMOS_API void enableKeepAlive(int socket);

// For a connection that is kept for later requests. It may be dead by then, as after a change of the network: the next
// request fails unless it is acknowledged within 3 seconds. The service sees a sign of life every 45 seconds.
PLATFORMOS_API void expectPromptPeer(int socket);

} // namespace os
