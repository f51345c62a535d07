#include "HttpResponse.h"

#include <strings.h>

#include <algorithm>
#include <charconv>

namespace zeddon {
namespace {

constexpr size_t maxHeaderLines = 256;
constexpr size_t maxLineLength = 1023;

bool startsWith(std::string_view text, std::string_view prefix)
{
    return text.size() >= prefix.size() && strncasecmp(text.data(), prefix.data(), prefix.size()) == 0;
}

std::string_view skip(std::string_view text, const char *characters)
{
    return text.substr(std::min(text.find_first_not_of(characters), text.size()));
}

std::optional<size_t> parseSize(std::string_view text, int base)
{
    size_t size = 0;
    if (std::from_chars(text.data(), text.data() + text.size(), size, base).ec != std::errc() || size > maxResponseSize)
        return std::nullopt;
    return size;
}

bool decodeChunks(std::string_view bytes, http_message &response)
{
    for (size_t lineEnd; (lineEnd = bytes.find('\n')) != bytes.npos;) {
        const std::optional<size_t> size = parseSize(bytes.substr(0, lineEnd), 16);
        if (!size)
            return false;
        if (*size == 0) {
            response.isComplete = true;
            break;
        }
        const std::string_view chunk = bytes.substr(lineEnd + 1, *size);
        response.body += chunk;
        bytes = skip(bytes.substr(lineEnd + 1 + chunk.size()), "\r\n");
    }
    return true;
}

// Returns what follows the head, or nothing when the head has not ended.
std::optional<std::string_view> readHead(std::string_view bytes, std::vector<std::string> &lines)
{
    while (!bytes.empty()) {
        const size_t end = std::min(bytes.find('\n'), bytes.size());
        std::string line(bytes.substr(0, end));
        line.erase(std::remove(line.begin(), line.end(), '\r'), line.end());
        if (!line.empty() && lines.size() < maxHeaderLines)
            lines.push_back(line.substr(0, maxLineLength));
        bytes.remove_prefix(std::min(end + 1, bytes.size()));
        if (startsWith(bytes, "\n") || startsWith(bytes, "\r\n"))
            return bytes.substr(bytes.find('\n') + 1);
    }
    return std::nullopt;
}

} // namespace

std::optional<http_message> parse_http_response(std::string_view bytes)
{
    http_message response;
    const std::optional<std::string_view> rest = readHead(bytes, response.headerLines);
    if (response.headerLines.empty())
        return std::nullopt;
    if (!rest)
        return response;

    std::optional<size_t> length;
    bool isChunked = false;
    for (const std::string_view line : response.headerLines) {
        const std::string_view value = skip(line.substr(line.find(':') + 1), " \t");
        if (startsWith(line, "Content-Length:") && !(length = parseSize(value, 10)))
            return std::nullopt;
        if (startsWith(line, "Transfer-Encoding") && startsWith(value, "chunked"))
            isChunked = true;
    }

    const std::string_view body = skip(*rest, "\r\n");
    if (isChunked)
        return decodeChunks(body, response) ? std::optional(response) : std::nullopt;
    response.body = length.value_or(0) > 0 ? body.substr(0, *length) : body;
    response.isComplete = length && rest->size() >= *length;
    return response;
}

} // namespace zeddon
