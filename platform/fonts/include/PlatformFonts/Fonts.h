#pragma once

#include <PlatformFonts/Export.h>

namespace fonts {

// Lets the font names that the system's style sheets use mean fonts which this system has, for Latin and Chinese
// text alike, and sets the application's font. Every main routine that opens windows calls it, as soon as the
// application object exists.
PLATFORMFONTS_API void prepare();

} // namespace fonts
