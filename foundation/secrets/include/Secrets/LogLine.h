#pragma once

#include <Secrets/Export.h>

#include <cstdarg>
#include <string>

namespace secrets {

// A line as the logs of the engines have it: the local time, the thread and the formatted text, without its secrets.
// It is cut after 40959 bytes.
SECRETS_API std::string formatLogLine(const char *format, std::va_list arguments);

} // namespace secrets
