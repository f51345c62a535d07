#pragma once

#include <PlatformCompositor/Export.h>

class QWindow;

namespace compositor {

// For a window that appears by itself, whatever the user is doing: it is on all workspaces. Some desktops would hide it
// together with the program's main window, or announce a window that doesn't take the keyboard a second time. Before it
// is shown.
PLATFORMCOMPOSITOR_API void letAppearByItself(QWindow *window);

} // namespace compositor
