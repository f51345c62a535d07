#pragma once

#include <string>

namespace webview {

// Loads a library for good, from the folder of this one or else from the system's. Logs a failure and returns null.
void *loadLibrary(const std::string &name);

} // namespace webview
