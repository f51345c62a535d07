#pragma once

#include <PlatformOs/Export.h>

#include <string>

namespace os {

// From now on a fatal signal first writes a report (signal, address, registers, memory map, call stack) into
// `folder` as "<programName>-<date>-<time>.dmp", then ends the process as it would have ended without it.
// At most `keep` reports lie there: the first by name makes room for a new one. Calling it again replaces the former.
// It covers every thread, but a stack overflow only on the calling thread and on those prepared by
// <PlatformOs/Threads.h>.
PLATFORMOS_API void writeReportOnCrash(const std::string &folder, const std::string &programName, int keep);

// For a library that wants a report even in a program that has not asked for one: handles only those fatal signals
// that still have their default action, and writes the report to `file`. writeReportOnCrash takes precedence.
PLATFORMOS_API void writeFallbackReportOnCrash(const std::string &file);

} // namespace os
