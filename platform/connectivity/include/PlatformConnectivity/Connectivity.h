#pragma once

#include <PlatformConnectivity/Export.h>

#include <memory>
#include <optional>

namespace os {

// What the system knows about its network. A query that fails gives nothing. Queries may block for a second.
class Connectivity
{
public:
    virtual ~Connectivity() = default;

    virtual std::optional<bool> isInternetReachable() = 0;
    // At least to a local network.
    virtual std::optional<bool> isConnected() = 0;
};

// Asks NetworkManager where it runs. Elsewhere a default route counts as a way to the internet.
PLATFORMCONNECTIVITY_API std::unique_ptr<Connectivity> systemConnectivity();

} // namespace os
