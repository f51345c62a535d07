#pragma once

#include <string>

// Conversions between wide strings and UTF-8. "Ansi" means the system's 8-bit encoding, which is UTF-8 too. A string
// that can't be converted gives an empty one.
namespace qv {

std::string WideToUtf8(const std::wstring &text);
std::wstring Utf8ToWide(const std::string &text);

std::string WideToAnsi(const std::wstring &text);
std::wstring AnsiToWide(const std::string &text); // up to its first zero character

std::string Utf8ToAnsi(const std::string &text);
std::string AnsiToUtf8(const std::string &text);

} // namespace qv
