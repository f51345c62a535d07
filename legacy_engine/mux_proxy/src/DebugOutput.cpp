/*
 * Formats a line, cutting it after 1023 characters, and passes it to the trace.
 */
#include "DebugOutput.h"

#include <Onnery/Trace.h>

#include <cstdarg>
#include <cstdio>

void debugOutput(const char *format, ...)
{
    char text[1024];
    va_list arguments;
    va_start(arguments, format);
    vsnprintf(text, sizeof text, format, arguments);
    va_end(arguments);
    WJ2Trace("%s", text);
}
