#pragma once

#include <Onnery/Export.h>

// The trace of the older engine libraries. Lines go to standard error when the environment variable
// DORVIK_LEGACY_TRACE is set, and nowhere otherwise. Any thread may call.
//
// Formats are those of printf; "%I64d" stands for a signed 64-bit value too. A line end is added where the text has
// none.
extern "C" {
ONNERY_API void WJ2Trace(const char *format, ...);

// For state changes and failures.
ONNERY_API void WJ2TraceI(const char *format, ...);

// Levels above 0 are accepted and kept; 0 silences WJ2Trace, but not WJ2TraceI.
ONNERY_API void WJ2TraceSetLevel(int level);
}
