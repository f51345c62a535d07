#pragma once

#include <PlatformDisplay/Export.h>

namespace display {

// Loads the libraries that decode and show video, which takes a moment. Without this the first video does it.
PLATFORMDISPLAY_API void loadLibraries();

} // namespace display
