#pragma once

#include <Pennock/Export.h>

#include <string>

// Where the running program lies, the user's own data folders, and whole files. Narrow strings are UTF-8.
namespace qv {

// Without a separator at the end.
PENNOCK_API std::string GetModulePath();
PENNOCK_API std::wstring GetModulePathW();

PENNOCK_API std::string GetModuleName();
PENNOCK_API std::wstring GetModuleNameW();

// The folder of the user's data, created when it is missing. Without a separator at the end.
PENNOCK_API std::string GetAppDataPath();
PENNOCK_API std::wstring GetAppDataPathW();

// Folders in it, created when they are missing. These end with a separator.
PENNOCK_API std::string GetLogPath();
PENNOCK_API std::string GetDbPath();
PENNOCK_API std::string GetThumbnailPath();

// False leaves the string, or the old file, as it was.
PENNOCK_API bool ReadFileToString(const std::string &path, std::string &text);
PENNOCK_API bool WriteStringToFile(const std::string &path, const std::string &text);

} // namespace qv
