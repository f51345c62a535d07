#pragma once

#include <PlatformOs/Export.h>

#include <string>
#include <vector>

namespace os {

// The local name of a program: "Kilbury" for "Kilbury.exe" or "Kilbury".
PLATFORMOS_API std::string programFileName(const std::string &name);

// The user's own processes whose program file has this name (letter case ignored), the caller's own one last.
PLATFORMOS_API std::vector<int> processesOf(const std::string &programName);

// Ends those of the caller's desktop session at once, the caller's own one last. Returns how many were ended.
PLATFORMOS_API int killProcesses(const std::string &programName);

} // namespace os
