#pragma once

#include "cloudapi/transport/NetworkLog.h"

namespace iot {

// Logs the status of a failed request and returns the status. `text` has a placeholder for it.
inline int reportFailure(int status, const char *function, fmt::string_view text = "{}")
{
    if (status != 0)
        NetworkLog::error(function, text, status);
    return status;
}

} // namespace iot
