/*
 * Formats a log message into a fixed buffer, cutting text beyond 4095 characters, and hands it to
 * `writeLog`.
 */
#include <Muxing/Log.h>

#include <cstdarg>
#include <cstdio>

void muxing::formatLog(const char *function, const char *format, ...)
{
    char text[4096];
    va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(text, sizeof text, format, arguments);
    va_end(arguments);
    writeLog(function, text);
}
