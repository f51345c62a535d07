/*
 * Small helpers for text and bytes that keep no state, among them the two directions of
 * percent-encoding.
 */
#include "Texts.h"

#include <algorithm>
#include <cctype>
#include <cstdio>
#include <sstream>

namespace testbed {

// "a,,b," gives "a", "" and "b": an empty part in the middle stays, one after the last separator
// does not. An empty text has no parts.
std::vector<std::string> split(const std::string &text, char separator)
{
    std::vector<std::string> parts;
    std::istringstream stream(text);
    for (std::string part; std::getline(stream, part, separator);)
        parts.push_back(part);
    return parts;
}

bool containsIgnoringCase(const std::string &text, const std::string &part)
{
    // tolower() is undefined for negative values, hence unsigned char.
    const auto isSame = [](unsigned char a, unsigned char b) { return std::tolower(a) == std::tolower(b); };
    return std::search(text.begin(), text.end(), part.begin(), part.end(), isSame) != text.end() || part.empty();
}

std::string decodePercent(const std::string &text)
{
    std::string decoded;
    for (size_t i = 0; i < text.size(); ++i) {
        // A "%" without two hex digits after it stays as it is. Decoding happens once: "%252C"
        // becomes "%2C".
        const bool isEncoded = text[i] == '%' && i + 2 < text.size() && std::isxdigit(uint8_t(text[i + 1])) &&
                               std::isxdigit(uint8_t(text[i + 2]));
        decoded += isEncoded ? static_cast<char>(std::stoi(text.substr(i + 1, 2), nullptr, 16)) : text[i];
        i += isEncoded ? 2 : 0;
    }
    return decoded;
}

std::string encodePercent(const std::string &text)
{
    const std::string kept = "-._~/";
    std::string encoded;
    for (const unsigned char byte : text) {
        char digits[4];
        std::snprintf(digits, sizeof digits, "%%%02X", byte);
        encoded += std::isalnum(byte) || kept.find(byte) != std::string::npos ? std::string(1, byte) : digits;
    }
    return encoded;
}

std::string bigEndian(std::uint64_t value, std::size_t width)
{
    std::string bytes;
    // 0x1234 with width 2 gives 0x12, then 0x34. The width must not exceed 8, as a shift by 64
    // bits is undefined.
    while (width-- > 0)
        bytes += static_cast<char>(value >> 8 * width);
    return bytes;
}

} // namespace testbed
