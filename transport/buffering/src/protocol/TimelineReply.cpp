#include "protocol/TimelineReply.h"

#include "common/Json.h"
#include "common/Log.h"
#include "common/Strings.h"
#include "protocol/Commands.h"

namespace KESH {

std::optional<TimelineReply> ParseTimelineReply(std::string_view payload, bool isEventList)
{
    constexpr std::size_t headSize = 20;
    if (payload.size() < headSize)
        return std::nullopt;
    TimelineReply reply;
    reply.error = static_cast<int>(ReadBigEndian(payload, 4, 4));
    reply.hasMore = static_cast<int>(ReadBigEndian(payload, 16, 4));
    const std::size_t count = ReadBigEndian(payload, 12, 4);

    // A record is its remaining length, an id, for events a type, then the two times.
    const std::size_t timesOffset = isEventList ? 16 : 12;
    const std::size_t smallestRecord = timesOffset + 16;
    std::string_view rest = payload.substr(headSize);
    while (reply.entries.size() < count && rest.size() >= smallestRecord) {
        const std::size_t size = 4 + ReadBigEndian(rest, 0, 4);
        if (size < smallestRecord || size > rest.size())
            break;
        TimelineReply::Entry &entry = reply.entries.emplace_back();
        entry.id = ReadBigEndian(rest, 4, 8);
        entry.eventType = isEventList ? ReadBigEndian(rest, 12, 4) : 0;
        entry.start = ReadBigEndian(rest, timesOffset, 8);
        entry.end = ReadBigEndian(rest, timesOffset + 8, 8);
        rest.remove_prefix(size);
    }
    return reply;
}

std::optional<TimelineReply> ParseAPModeTimeline(const Json::Value &json)
{
    TimelineReply reply;
    reply.hasMore = IntMember(json, "hasMore").value_or(0);
    reply.error = IntMember(json, "err").value_or(0);
    if (const Json::Value &sections = Member(json, "sections"); sections.isArray()) {
        for (const Json::Value &section : sections) {
            TimelineReply::Entry &entry = reply.entries.emplace_back();
            entry.start = Int64Member(section, "startTime").value_or(0);
            entry.end = Int64Member(section, "endTime").value_or(0);
            entry.id = entry.start;
        }
    }
    const int type = IntMember(json, "type").value_or(-1);
    CORVANE_LOG("get timeline: has more %d, sections size %zu, cmdtype %d, err %d\n", reply.hasMore,
                reply.entries.size(), type, reply.error);
    return type == QUERY_SECTIONS ? std::optional(reply) : std::nullopt;
}

} // namespace KESH
