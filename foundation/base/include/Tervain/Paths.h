#pragma once

#include <Tervain/Export.h>

#include <string>

// The running program's names and folders, and text conversions. Narrow strings are UTF-8.
namespace Base {

// File name of the running program without its extension, with it, and its folder without a separator at the end.
TERVAIN_API std::string GetTargetAppName();
TERVAIN_API std::string GetTargetSuffixName();
TERVAIN_API std::string GetTargetAppPath();

// Creates the folders of a path up to its last separator.
TERVAIN_API bool CreateFileFloder(std::string path);

// Does nothing and returns true; use CreateFileFloder.
TERVAIN_API bool CreatePathFile(std::string path);

// Where the user's programs keep their data; with a name, that folder inside it, created, with a separator at its end.
TERVAIN_API std::string GetLocalAppDataPath();
TERVAIN_API std::string GetLocalAppDataPath(std::string name);

TERVAIN_API std::wstring ConvertStringToWString(std::string text);
TERVAIN_API std::string ConvertWStringToString(std::wstring text);

// Between the full-width and the half-width characters of GB2312 texts.
TERVAIN_API void ConverttoDBS(std::string &source, std::string &target);
TERVAIN_API void ConverttoQBS(std::string &source, std::string &target);

} // namespace Base
