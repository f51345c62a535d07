#pragma once

#include <string>

namespace qv {

// Identifies this machine to the services: "pc_" and 12 hexadecimal digits.
std::string GetMacAddress();

// "2.2.4.0" for the running program's own file, "0.0.0.0" for others: files carry no version here.
std::string GetFileVersion(const std::string &path);

// 32 random hexadecimal digits in lower case.
std::string NewUuid();

bool IsNetworkConnected();

// Letter case is ignored, and so is ".exe" at the end.
bool IsProcessRunning(const std::wstring &programName);

// For developers: to the standard error stream, at most 4095 characters.
void DebugOutput(const char *format, ...) __attribute__((format(printf, 1, 2)));

} // namespace qv
