#pragma once

#include <ctime>
#include <string>

namespace os {

// A time, in seconds since 1970, as a text in the form of std::strftime. It may have 63 characters.
inline std::string localTimeText(const char *format, std::time_t time)
{
    std::tm local{};
    localtime_r(&time, &local);
    char text[64];
    return {text, std::strftime(text, sizeof text, format, &local)};
}

} // namespace os
