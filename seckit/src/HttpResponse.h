#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace zeddon {

constexpr size_t maxResponseSize = 1024 * 1024;

struct http_message
{
    std::vector<std::string> headerLines; // in a response, the status line first
    std::string body;
    bool isComplete = false; // the announced length or the last chunk has arrived
};

// Parses what has arrived so far. Nothing when it has no line, or announces more than maxResponseSize.
std::optional<http_message> parse_http_response(std::string_view bytes);

} // namespace zeddon
