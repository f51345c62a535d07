#pragma once

#include <PlatformCompositor/Export.h>

class QWindow;

namespace compositor {

// The desktop keeps `window` above its owner, which may be null. Unlike QWindow::setTransientParent alone, this takes
// effect at once when the window is visible.
PLATFORMCOMPOSITOR_API void setOwner(QWindow *window, QWindow *owner);

} // namespace compositor
