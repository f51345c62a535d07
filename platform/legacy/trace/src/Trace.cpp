#include <Onnery/Trace.h>

#include <Secrets/LogLine.h>

#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <string>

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
    std::string line = secrets::formatLogLine(withStandardConversions(format).c_str(), arguments);
    line.erase(line.find_last_not_of("\r\n") + 1);
    // One call a line, so that the lines of several threads do not mix.
    fputs((line + "\n").c_str(), stderr);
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
