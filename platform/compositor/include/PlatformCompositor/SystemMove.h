#pragma once

#include <PlatformCompositor/Export.h>

class QPoint;
class QWindow;

namespace compositor {

// Lets the window manager move a window along with the pointer, until the left button is released. The pointer holds
// the window at `grip`. False when there is no window manager that can do so.
PLATFORMCOMPOSITOR_API bool startSystemMove(QWindow *window, const QPoint &grip);

// Whether the left button is held. Qt doesn't know while the window manager moves a window.
PLATFORMCOMPOSITOR_API bool isButtonHeld();

} // namespace compositor
