#include "cloudapi/text/Conversion.h"

#include <Tervain/Paths.h>

#include <iostream>

namespace qv {

// Tervain's conversions stop at the first character they can't convert, so a round trip shows whether all was
// converted.

std::string WideToUtf8(const std::wstring &text)
{
    const std::string converted = Base::ConvertWStringToString(text);
    if (Base::ConvertStringToWString(converted) == text)
        return converted;
    std::cerr << "A wide text cannot be written as UTF-8\n";
    return {};
}

std::wstring Utf8ToWide(const std::string &text)
{
    const std::wstring converted = Base::ConvertStringToWString(text);
    if (Base::ConvertWStringToString(converted) == text)
        return converted;
    std::cerr << "A text is no UTF-8\n";
    return {};
}

std::string WideToAnsi(const std::wstring &text)
{
    return WideToUtf8(text);
}

std::wstring AnsiToWide(const std::string &text)
{
    return Utf8ToWide(text.c_str());
}

std::string Utf8ToAnsi(const std::string &text)
{
    return WideToAnsi(Utf8ToWide(text));
}

std::string AnsiToUtf8(const std::string &text)
{
    return WideToUtf8(AnsiToWide(text));
}

} // namespace qv
