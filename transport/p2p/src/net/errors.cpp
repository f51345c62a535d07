#include "net/errors.h"

#include <cerrno>
#include <system_error>
#include <utility>

namespace KESHBase {

namespace {

const std::pair<int, errorCode> systemErrors[] = {
    {EWOULDBLOCK, ERROR_WOULD_BLOCK},         {EINPROGRESS, ERROR_WOULD_BLOCK},     {ENOBUFS, ERROR_WOULD_BLOCK},
    {ECONNABORTED, ERROR_CONNECTION_ABORTED}, {ECONNRESET, ERROR_CONNECTION_RESET}, {EMSGSIZE, ERROR_MESSAGE_TOO_LARGE},
    {ENOTCONN, ERROR_NOT_CONNECTED}};

} // namespace

int fromSystemError(int systemError)
{
    for (const auto &[system, own] : systemErrors) {
        if (system == systemError)
            return own;
    }
    // This one has the number of ERROR_IN_PROGRESS and would pass for would-block.
    return systemError == EHOSTDOWN ? EHOSTUNREACH : systemError;
}

std::string errorText(int error)
{
    for (const auto &[system, own] : systemErrors) {
        if (own == error)
            return std::generic_category().message(system);
    }
    return std::generic_category().message(error);
}

} // namespace KESHBase
