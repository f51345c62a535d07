#pragma once

#include <PlatformCompositor/Export.h>

class QWindow;

namespace compositor {

// The desktop keeps `window` above its owner, which may be null. Unlike QWindow::setTransientParent alone, this takes
// effect at once when the window is visible.
PLATFORMCOMPOSITOR_API void setOwner(QWindow *window, QWindow *owner);

// The same at the end of another owner. Some desktops have minimised the window with that one, or would leave it on the
// same layer: it is shown again, above all others if it stays on top.
PLATFORMCOMPOSITOR_API void giveBack(QWindow *window, QWindow *owner);

} // namespace compositor
