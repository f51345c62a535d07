#pragma once

#include <string>

// Wide texts and UTF-8. "Ansi" names what the user's system writes in narrow texts, which is UTF-8 too. A text that
// can't be converted gives an empty one.
namespace qv {

std::string WideToUtf8(const std::wstring &text);
std::wstring Utf8ToWide(const std::string &text);

std::string WideToAnsi(const std::wstring &text);
std::wstring AnsiToWide(const std::string &text); // up to its first zero character

std::string Utf8ToAnsi(const std::string &text);
std::string AnsiToUtf8(const std::string &text);

} // namespace qv
