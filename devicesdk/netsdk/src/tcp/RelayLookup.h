#pragma once

#include <optional>
#include <string>

namespace netsdk {

// Where a camera's relay is.
struct RelayAddress
{
    std::string host;
    int port = 0;
    std::string registrationUrl;
};

// Asks the look-up server for the relay, and the relay for the address at which the camera is registered. Waits for
// both. Nothing when one of them does not respond or makes no sense.
std::optional<RelayAddress> findRelay(const std::string &lookupServer, const std::string &deviceId);

} // namespace netsdk
