#pragma once

#include <string>

namespace qv {

// The bytes of a string as C libraries take them.
inline const unsigned char *bytesOf(const std::string &text)
{
    return reinterpret_cast<const unsigned char *>(text.data());
}

inline unsigned char *bytesOf(std::string &text)
{
    return reinterpret_cast<unsigned char *>(text.data());
}

} // namespace qv
