#pragma once

#include <Footage/Export.h>

namespace footage {

// The baseline of the wall benchmarks: decodes so many standard-quality clips for so many seconds with libavcodec
// alone, in real time and on a thread each.
FOOTAGE_API void decodeInRealTime(int clipCount, int seconds);

} // namespace footage
