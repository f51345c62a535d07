#pragma once

#include <cstdarg>
#include <cstdint>
#include <cstring>
#include <string>
#include <string_view>

namespace KESH {

inline std::string OrEmpty(const char *text)
{
    return text ? text : "";
}

// The string in a field of a caller's record, which may lack its terminator.
template <std::size_t size>
std::string FieldText(const char (&field)[size])
{
    return {field, strnlen(field, size)};
}

// Request ids are kept up to 59 characters.
inline std::string RequestId(const char *text)
{
    return text ? std::string(text, strnlen(text, 59)) : std::string();
}

std::string FormatText(const char *format, ...) __attribute__((format(printf, 1, 2)));
std::string FormatTextV(const char *format, va_list arguments) __attribute__((format(printf, 1, 0)));

// The number that a string starts with; 0 when there is none or it does not fit.
int ToInt(const std::string &text);

const char *ChannelModeName(int mode);

// The caller checks that `width` bytes are there.
inline std::uint64_t ReadBigEndian(std::string_view bytes, std::size_t offset, std::size_t width)
{
    std::uint64_t value = 0;
    for (std::size_t i = 0; i < width; ++i)
        value = value << 8 | static_cast<unsigned char>(bytes[offset + i]);
    return value;
}

inline void AppendBigEndian(std::string &bytes, std::uint64_t value, std::size_t width)
{
    while (width-- > 0)
        bytes += static_cast<char>(value >> 8 * width);
}

} // namespace KESH
