#include <Onnery/Trace.h>

#include <Secrets/Mask.h>

#include <atomic>
#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <string>
#include <sys/syscall.h>
#include <unistd.h>

namespace {

std::atomic<int> traceLevel{1};

bool isEnabled()
{
    static const bool enabled = getenv("DORVIK_LEGACY_TRACE") != nullptr;
    return enabled;
}

// glibc reads "%I64d" as an int of at least 64 characters with the locale's digits.
std::string withStandardConversions(std::string format)
{
    for (size_t at = 0; (at = format.find("I64", at)) != std::string::npos;) {
        if (at > 0 && format[at - 1] == '%')
            format.replace(at, 3, "ll");
        else
            at += 3;
    }
    return format;
}

void write(const char *format, va_list arguments)
{
    if (!format || !isEnabled())
        return;
    char text[4096];
    if (vsnprintf(text, sizeof text, withStandardConversions(format).c_str(), arguments) < 0)
        return;
    std::string line = secrets::mask(text);
    line.erase(line.find_last_not_of("\r\n") + 1);

    timespec now;
    clock_gettime(CLOCK_REALTIME, &now);
    tm local;
    localtime_r(&now.tv_sec, &local);
    char prefix[64];
    snprintf(prefix, sizeof prefix, "%02d:%02d:%02d.%03ld [%ld] ", local.tm_hour, local.tm_min, local.tm_sec,
             now.tv_nsec / 1000000, syscall(SYS_gettid));

    // One call a line, so that the lines of several threads do not mix.
    fputs((prefix + line + "\n").c_str(), stderr);
}

} // namespace

void WJ2Trace(const char *format, ...)
{
    if (traceLevel <= 0)
        return;
    va_list arguments;
    va_start(arguments, format);
    write(format, arguments);
    va_end(arguments);
}

void WJ2TraceI(const char *format, ...)
{
    va_list arguments;
    va_start(arguments, format);
    write(format, arguments);
    va_end(arguments);
}

void WJ2TraceSetLevel(int level)
{
    traceLevel = level;
}
