#pragma once

#include <string>

namespace config {

// The beginning of a UTF-8 string that fits into `size` bytes without cutting a character.
inline std::string beginningOf(const std::string &text, std::size_t size)
{
    const auto isInsideCharacter = [&] { return (text[size] & 0xC0) == 0x80; };
    while (size > 0 && size < text.size() && isInsideCharacter())
        --size;
    return text.substr(0, size);
}

} // namespace config
