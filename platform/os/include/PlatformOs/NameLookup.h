#pragma once

#include <PlatformOs/Export.h>

#include <functional>
#include <string>
#include <vector>

namespace os {

// Returns the numeric addresses of a host name, or of a literal, in the order in which the system prefers them.
// `family` is AF_INET, AF_INET6 or AF_UNSPEC. Empty when there is none, or when no thread
// can be started for the lookup.
//
// The system's own lookup cannot be aborted, and lasts half a minute when no name server responds. This one also
// returns, with nothing, soon after `isCancelled` has begun to return true.
PLATFORMOS_API std::vector<std::string> lookUpHost(const std::string &name, int family,
                                                   const std::function<bool()> &isCancelled);

} // namespace os
