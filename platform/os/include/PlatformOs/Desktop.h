#pragma once

#include <PlatformOs/Export.h>

#include <string>

namespace os {

// Opens a URL, also that of a file or folder, with the program that the desktop has for it. Returns at once.
PLATFORMOS_API void openOnDesktop(const std::string &url);

// Opens the folder of `file` in the desktop's file manager with the file selected; where the file manager cannot
// select, it opens the folder. Returns at once, as a file manager may take seconds to start. False without such a file.
PLATFORMOS_API bool showInFileManager(const std::string &file);

} // namespace os
