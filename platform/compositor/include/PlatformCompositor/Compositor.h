#pragma once

#include <PlatformCompositor/Export.h>

namespace compositor {

// Whether the desktop composes its windows, and so can draw a shadow around one that has no frame.
PLATFORMCOMPOSITOR_API bool isRunning();

} // namespace compositor
