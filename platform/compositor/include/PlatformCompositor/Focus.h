#pragma once

#include <PlatformCompositor/Export.h>

namespace compositor {

// Qt doesn't hear of a window that gets the keyboard while a modal one blocks it. Afterwards it would go on without an
// active window, and without shortcuts such as Escape. This tells it.
PLATFORMCOMPOSITOR_API void repeatFocusNotice();

} // namespace compositor
