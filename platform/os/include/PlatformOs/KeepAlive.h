#pragma once

#include <PlatformOs/Export.h>

namespace os {

// Makes the system end a TCP connection whose peer has fallen silent, for example without power, within 20 seconds.
// Otherwise whoever only receives would never notice.
PLATFORMOS_API void enableKeepAlive(int socket);

} // namespace os
