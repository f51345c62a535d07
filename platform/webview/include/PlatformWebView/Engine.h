#pragma once

#include <PlatformWebView/Export.h>

namespace webview {

// The first page needs the browser engine, whose start blocks the GUI thread: for a quarter of a second in an idle
// client, but for many seconds while a wall of videos plays, since the engine forks the client. These two do it
// earlier.

// Reads the engine's libraries. Any thread.
PLATFORMWEBVIEW_API void loadEngine();

// GUI thread only, at a moment when the operator waits for something else.
PLATFORMWEBVIEW_API void startEngine();

// Ends a session: later pages start without the cookies, the storage and the cache of the former ones, which are only
// in memory. GUI thread only.
PLATFORMWEBVIEW_API void forgetSession();

} // namespace webview
