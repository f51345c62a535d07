#pragma once

#include <Tervain/Logger.h>

namespace iot {

// Logs the status of a failed request and returns the status. `text` has a placeholder for it.
inline int reportFailure(int status, const char *function, fmt::string_view text = "{}")
{
    if (status != 0)
        Log::write(spdlog::level::err, "QvNetworkNew", function, text, status);
    return status;
}

} // namespace iot
