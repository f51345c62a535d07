#pragma once

#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

namespace Json {
class Value;
}

namespace KESH {

// A camera's list of the sections or events on its memory card.
struct TimelineReply
{
    struct Entry
    {
        std::uint64_t id = 0;
        std::uint32_t eventType = 0;
        std::int64_t start = 0;
        std::int64_t end = 0;
    };

    int error = 0;
    int hasMore = 0;
    std::vector<Entry> entries;
};

// Reads the binary reply up to its last complete record. Nothing when even its head is cut off.
std::optional<TimelineReply> ParseTimelineReply(std::string_view payload, bool isEventList);

// Reads the reply of the access-point link. Nothing unless it is a section list.
std::optional<TimelineReply> ParseAPModeTimeline(const Json::Value &reply);

} // namespace KESH
