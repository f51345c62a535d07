#pragma once

#include <PlatformOs/Export.h>

namespace os {

// From now on, freeing a large block returns its memory to the system. Without this, a process that keeps starting and
// stopping players grows although it leaks nothing.
PLATFORMOS_API void returnLargeBlocksWhenFreed();

} // namespace os
