#pragma once

#include <PlatformCompositor/Export.h>

namespace compositor {

// Whether a compositor is running, which can draw a shadow around a frameless window.
PLATFORMCOMPOSITOR_API bool isRunning();

} // namespace compositor
