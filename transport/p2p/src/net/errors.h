#pragma once

#include <string>

namespace KESHBase {

// The library's own error numbers. Several differ from errno, so system errors are converted where they arise.
enum errorCode {
    ERROR_TRY_AGAIN = 11,
    ERROR_INVALID_ARGUMENT = 22,
    ERROR_CONNECTION_ABORTED = 106,
    ERROR_CONNECTION_RESET = 108,
    ERROR_IN_PROGRESS = 112,
    ERROR_MESSAGE_TOO_LARGE = 115,
    ERROR_NOT_CONNECTED = 126,
    ERROR_WOULD_BLOCK = 140
};

inline bool isBlockingError(int error)
{
    return error == ERROR_TRY_AGAIN || error == ERROR_IN_PROGRESS || error == ERROR_WOULD_BLOCK;
}

int fromSystemError(int systemError);
std::string errorText(int error);

} // namespace KESHBase
