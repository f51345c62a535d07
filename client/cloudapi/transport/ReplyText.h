#pragma once

#include <cstddef>
#include <string>

namespace qv {

// No service sends a longer response than this. Every client keeps responses in memory, so a longer one is a failure.
constexpr std::size_t maxReplySize = 64 << 20;

// The write function of libcurl for a response that is appended to a std::string.
inline std::size_t AppendToReply(char *data, std::size_t size, std::size_t count, void *reply)
{
    auto &text = *static_cast<std::string *>(reply);
    if (text.size() + size * count > maxReplySize)
        return 0; // ends the transfer with CURLE_WRITE_ERROR
    text.append(data, size * count);
    return size * count;
}

} // namespace qv
