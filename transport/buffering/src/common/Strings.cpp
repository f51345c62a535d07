#include "common/Strings.h"

#include <climits>
#include <cstdio>
#include <cstdlib>

namespace KESH {

std::string FormatText(const char *format, ...)
{
    va_list arguments;
    va_start(arguments, format);
    std::string text = FormatTextV(format, arguments);
    va_end(arguments);
    return text;
}

std::string FormatTextV(const char *format, va_list arguments)
{
    char *formatted = nullptr;
    const int length = vasprintf(&formatted, format, arguments);
    if (length < 0)
        return {};
    std::string text(formatted, length);
    std::free(formatted);
    return text;
}

int ToInt(const std::string &text)
{
    const long long value = std::strtoll(text.c_str(), nullptr, 10);
    return value < INT_MIN || value > INT_MAX ? 0 : static_cast<int>(value);
}

const char *ChannelModeName(int mode)
{
    static const char *const names[] = {"none", "relay", "p2p_dynamic", "p2p", "return", "auto_select", "p2p_local"};
    return mode >= -1 && mode <= 5 ? names[mode + 1] : "unknown";
}

} // namespace KESH
