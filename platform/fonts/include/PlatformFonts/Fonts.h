#pragma once

#include <PlatformFonts/Export.h>

namespace fonts {

// Maps the font names in the style sheets to installed fonts, for Latin and Chinese text, and sets the application's
// font. Every main routine that opens windows calls it right after creating the application object.
PLATFORMFONTS_API void prepare();

} // namespace fonts
