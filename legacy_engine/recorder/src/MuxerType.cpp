/*
 * Derives a container's four-character code from the text of a path: a scheme decides first, then
 * the ending, and a path that decides nothing leaves the choice to the caller's container type and
 * at last to 16390.
 */
#include "MuxerType.h"

#include <algorithm>
#include <string_view>
#include <strings.h>

namespace {

constexpr uint32_t unknownFormat = 16390;

bool isEqual(std::string_view text, std::string_view other)
{
    return text.size() == other.size() && strncasecmp(text.data(), other.data(), text.size()) == 0;
}

uint32_t typeOf(std::string_view path)
{
    constexpr std::string_view fileScheme = "file://", realTimeScheme = "artp://";
    constexpr size_t shortestFileUrl = 12;
    constexpr std::string_view extensions[] = {"3gp", "mp4", "avi", "asf", "3g2", "amr", "aac", "wav", "qcp"};

    if (path.size() >= shortestFileUrl && isEqual(path.substr(0, fileScheme.size()), fileScheme))
        path.remove_prefix(fileScheme.size());
    if (isEqual(path, realTimeScheme))
        return 0x61727470; // "artp"
    const std::string_view scheme = path.substr(0, realTimeScheme.size());
    if (isEqual(scheme, "atcp://") || isEqual(scheme, "utcp://"))
        return 0x74637061; // "tcpa"

    // Without a dot, npos + 1 wraps to 0 and is raised to 1, so "amp4" is read as "mp4".
    const std::string_view name = path.substr(std::max<size_t>(path.rfind('.') + 1, 1));
    for (const std::string_view extension : extensions) {
        if (isEqual(name, extension))
            return uint32_t(extension[0]) << 24 | uint32_t(extension[1]) << 16 | uint32_t(extension[2]) << 8 | ' ';
    }
    return 0;
}

} // namespace

uint32_t muxerType(const char *path, uint32_t containerType)
{
    constexpr size_t shortestPath = 4;
    const std::string_view text = path ? path : "";
    const uint32_t type = text.size() >= shortestPath ? typeOf(text) : 0;
    return type ? type : containerType ? containerType : unknownFormat;
}
