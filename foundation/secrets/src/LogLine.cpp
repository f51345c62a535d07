#include <Secrets/LogLine.h>

#include <Secrets/Mask.h>

#include <chrono>
#include <cstdio>
#include <ctime>
#include <unistd.h>

namespace secrets {

std::string formatLogLine(const char *format, std::va_list arguments)
{
    using namespace std::chrono;
    const auto milliseconds = duration_cast<std::chrono::milliseconds>(system_clock::now().time_since_epoch()).count();
    const std::time_t seconds = milliseconds / 1000;
    std::tm local{};
    localtime_r(&seconds, &local);
    char prefix[128];
    std::snprintf(prefix, sizeof prefix, "[%04d-%02d-%02d %02d:%02d:%02d.%03d tid:%lu]", local.tm_year + 1900,
                  local.tm_mon + 1, local.tm_mday, local.tm_hour, local.tm_min, local.tm_sec, int(milliseconds % 1000),
                  static_cast<unsigned long>(gettid()));

    char text[40960];
    if (std::vsnprintf(text, sizeof text, format, arguments) < 0)
        text[0] = '\0';
    std::string line = prefix + mask(text);
    if (line.size() >= sizeof text)
        line.resize(sizeof text - 1);
    return line;
}

} // namespace secrets
