#pragma once

#include <cstdint>

namespace KESHBase {

inline std::uint16_t loadBigEndian16(const char *at)
{
    return static_cast<std::uint16_t>(std::uint8_t(at[0]) << 8 | std::uint8_t(at[1]));
}

inline std::uint32_t loadBigEndian32(const char *at)
{
    return std::uint32_t(loadBigEndian16(at)) << 16 | loadBigEndian16(at + 2);
}

inline std::uint32_t loadLittleEndian32(const char *at)
{
    return __builtin_bswap32(loadBigEndian32(at));
}

inline void storeBigEndian16(char *at, std::uint16_t value)
{
    at[0] = static_cast<char>(value >> 8);
    at[1] = static_cast<char>(value);
}

inline void storeBigEndian32(char *at, std::uint32_t value)
{
    storeBigEndian16(at, static_cast<std::uint16_t>(value >> 16));
    storeBigEndian16(at + 2, static_cast<std::uint16_t>(value));
}

inline void storeLittleEndian32(char *at, std::uint32_t value)
{
    storeBigEndian32(at, __builtin_bswap32(value));
}

} // namespace KESHBase
