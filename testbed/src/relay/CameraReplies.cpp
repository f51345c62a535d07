/*
 * Answers what clients ask of a camera and wraps media for the relay. Sections and events are not
 * stored anywhere: pageOf computes them from a fixed rhythm, the start of the card and the
 * camera's present, and the callers pack them as big-endian bytes or as JSON. Messages to the
 * device are the one kind that can change the camera's record. Input that cannot be parsed is not
 * an error here; its numbers read as 0 and lead to the answer for an unknown request.
 */
#include "CameraReplies.h"

#include "../Texts.h"

#include <RelayMessage.pb.h>

namespace testbed {

namespace {

constexpr unsigned cameraReply = 10;
constexpr std::int64_t minute = 60 * 1000, gigabyte = 1LL << 30;

// The values are compared with the "type" of a query, and those of sections and events also go
// back in the reply.
enum Query { Sections = 100, Events = 101, Suspend = 106, Features = 120, CardSize = 200 };

// The card holds sections of half an hour, of which one runs across midnight, and something happens every few minutes.
struct Series
{
    // Record n starts at first + n * distance and lasts for length, all in milliseconds.
    std::int64_t distance;
    std::int64_t length;
    std::int64_t first = 0;
};
// Sections begin at 00:15, 00:45 and so on without gaps, which makes one run from 23:45 to 00:15.
// Events begin 11 minutes apart and last 20 seconds.
constexpr Series sections = {30 * minute, 30 * minute, 15 * minute}, events = {11 * minute, minute / 3};

// A missing member, another type or an object that is none counts as 0, so callers can pass on
// whatever the client sent.
std::int64_t number(const Json &object, const char *name)
{
    return object.is_object() && object.contains(name) && object[name].is_number_integer()
               ? object[name].get<std::int64_t>()
               : 0;
}

RelayMessage jsonReply(const Json &content)
{
    RelayMessage reply = serverCommand(cameraReply);
    reply.mutable_server_cmd()->set_content(content.dump());
    return reply;
}

struct Page
{
    struct Entry
    {
        std::int64_t id, start, end;
    };
    std::vector<Entry> entries;
    // Says that the page is full, which is also the case when its last record is the last there
    // is.
    bool hasMore;
};

// Lists the records that overlap the range, cut to what the card holds, up to the smaller of the
// client's and the camera's page size.
Page pageOf(const CameraMedia &camera, const Series &series, std::int64_t from, std::int64_t to, std::int64_t pageSize)
{
    from = std::min(std::max(from, camera.cardStart), camera.present);
    to = std::min(to, camera.present);
    pageSize = std::min(pageSize, camera.cardPageSize);

    std::vector<Page::Entry> entries;
    // Rounds down to the slot in which the range begins. For sections from minute 50, (50 - 15) /
    // 30 is 1, so the slot starts at minute 45.
    std::int64_t slot = (from - series.first) / series.distance * series.distance + series.first;
    for (; slot < to && static_cast<std::int64_t>(entries.size()) < pageSize; slot += series.distance) {
        // The first slot may have ended before the range, as short events often have, and is then
        // skipped. The present cuts a record that still runs, and the start of the card cuts the
        // oldest one. The id stays the uncut start: if the card starts at minute 50, the section
        // has id 45, start 50 and end 75, in minutes.
        if (const std::int64_t end = std::min(slot + series.length, camera.present); end > from)
            entries.push_back({slot, std::max(slot, camera.cardStart), end});
    }
    return {entries, static_cast<std::int64_t>(entries.size()) == pageSize};
}

RelayMessage timeline(const CameraMedia &camera, Query type, const Json &query)
{
    const Page page = pageOf(camera, type == Events ? events : sections, number(query, "starttime"),
                             number(query, "endtime"), number(query, "pagesize"));
    std::string records;
    // A record is preceded by its own length: 24 bytes for a section (id, start, end) and 28 for
    // an event, which has four more after the id.
    for (const auto &[id, start, end] : page.entries) {
        const std::string motion = type == Events ? bigEndian(1, 4) : "";
        const std::string record = bigEndian(id, 8) + motion + bigEndian(start, 8) + bigEndian(end, 8);
        records += bigEndian(record.size(), 4) + record;
    }
    RelayMessage reply = serverCommand(cameraReply);
    ServerCmd &command = *reply.mutable_server_cmd();
    // The head takes 4 + 8 + 4 + 4 = 20 bytes, so a reply with one section has 20 + 4 + 24 = 48.
    command.set_data(bigEndian(type, 4) + bigEndian(0, 8) + bigEndian(page.entries.size(), 4) +
                     bigEndian(page.hasMore, 4) + records);
    command.set_data_size(command.data().size());
    return reply;
}

} // namespace

Json replyToSectionQuery(const CameraMedia &camera, const Json &query)
{
    // The names are spelled startTime here but starttime in timeline(). A wrong spelling would go
    // unnoticed, because number() turns it into 0.
    const Page page =
        pageOf(camera, sections, number(query, "startTime"), number(query, "endTime"), number(query, "pageSize"));
    Json listed = Json::array();
    for (const Page::Entry &entry : page.entries)
        listed.push_back({{"startTime", entry.start}, {"endTime", entry.end}});
    return {{"type", Sections}, {"err", 0}, {"hasMore", page.hasMore ? 1 : 0}, {"sections", listed}};
}

RelayMessage mediaPackage(CameraStream::Package package)
{
    // Only the payload is moved out, so the other members of the package can still be read below.
    RelayMessage message = mediaPackage(package.type, std::move(package.payload));
    MediaPackage &body = *message.mutable_media_package();
    body.set_key_frame(package.isKey);
    body.set_duration(package.duration);
    body.set_start_time(package.time);
    body.set_seq(package.sequence);
    // Packages other than key frames leave this field unset.
    if (package.isKey)
        body.set_utc_time(package.utc);
    return message;
}

RelayMessage serverCommand(unsigned command)
{
    RelayMessage message;
    message.set_type(RELAY_SERVER_CMD);
    message.mutable_server_cmd()->set_value(0);
    message.mutable_server_cmd()->set_cmd(command);
    return message;
}

RelayMessage mediaPackage(unsigned type, std::string payload)
{
    RelayMessage message;
    message.set_type(RELAY_MEDIA_PACKAGE);
    // The size must be set before the payload is moved away. The zeros for key frame, duration,
    // start time and sequence are replaced by the overload for stream packages.
    MediaPackage &package = *message.mutable_media_package();
    package.set_package_type(type);
    package.set_number_2(0);
    package.set_key_frame(0);
    package.set_duration(0);
    package.set_start_time(0);
    package.set_seq(0);
    package.set_data_size(payload.size());
    package.set_data(std::move(payload));
    return message;
}

std::optional<RelayMessage> replyToQuery(const CameraMedia &camera, const std::string &text)
{
    const Json query = Json::parse(text, nullptr, false);
    switch (number(query, "type")) {
    case Sections:
        return timeline(camera, Sections, query);
    case Events:
        return timeline(camera, Events, query);
    case Suspend:
        return jsonReply({{"type", 9}, {"result", 1}});
    case Features:
        return jsonReply({{"type", 20}, {"result", 1}});
    case CardSize: {
        // The card fills by 100 bytes per millisecond. After a day, 86400000 ms, 8640000000 of its
        // 68719476736 bytes are used and 60079476736 are free.
        const std::int64_t total = 64 * gigabyte, used = (camera.present - camera.cardStart) * 100;
        return jsonReply(
            {{"type", 7}, {"result", 1}, {"totalsize", total}, {"freesize", total - used}, {"bwriting", 1}});
    }
    default:
        return std::nullopt;
    }
}

RelayMessage replyToFaceQuery(const CameraMedia &camera, const std::string &clientId)
{
    RelayMessage message;
    message.set_type(RELAY_MESSAGE_CMD);
    MessageCmd &results = *message.mutable_message_cmd();
    results.set_cmd(8);
    results.set_src_device_id(camera.deviceId);
    results.set_dst_device_id(clientId);
    MessageInfo &face = *results.add_infos();
    face.set_info_type(1);
    for (const auto &[key, value] : {std::pair("personAge", "34"), {"personGender", "1"}, {"quality", "80"}}) {
        MapFieldEntry &property = *face.add_properties();
        property.set_key(key);
        property.set_value(value);
    }
    const std::string info = bigEndian(10000, 2) + bigEndian(4, 2) + bigEndian(0, 4);
    const std::string &image = footage::still(camera.scene);
    // The image follows 4 + 8 + 2 + 4 = 18 bytes: the length of the info, the info itself, a
    // number and the image's own length.
    face.set_data(bigEndian(info.size(), 4) + info + bigEndian(10100, 2) + bigEndian(image.size(), 4) + image);
    face.set_data_size(face.data().size());
    return message;
}

std::string replyToDeviceMessage(Json &camera, const std::string &text)
{
    enum SubRequest { WifiList = 16, SwitchQuality = 30, FormatCard = 87 };
    const Json message = Json::parse(text, nullptr, false);
    // value() throws on anything but an object, hence the test. Without msgContent the content is
    // null, and both numbers below become 0.
    const Json content = message.is_object() ? message.value("msgContent", Json()) : Json();
    const std::int64_t request = number(content, "request"), subRequest = number(content, "subRequest");
    // Can be true only if the content is an object, which the call of content.value() below relies
    // on.
    const bool isKnown = request == 1792 || request == 1793;

    // The numbers of the request are echoed even if it is unknown, with -1 as the response. A
    // known request with another subRequest is confirmed without effect. The branch for a locked
    // card has to stay before the one that formats.
    Json reply = {{"response", isKnown ? 0 : -1}, {"responseRequest", request}, {"responseSubRequest", subRequest}};
    if (isKnown && subRequest == WifiList)
        reply["responseParams"] = Json::array({{{"ssid", "Wren & Willow"}, {"encryption", "WPA2"}}});
    else if (isKnown && subRequest == SwitchQuality)
        setQuality(camera, number(content.value("requestParams", Json()), "value") != 0);
    else if (isKnown && subRequest == FormatCard && camera.value("isCardLocked", false))
        reply["response"] = -1;
    else if (isKnown && subRequest == FormatCard)
        formatMemoryCard(camera);
    // The time is read after the command was carried out, and sent in seconds.
    return Json{{"msgTimeStamp", timeOf(camera) / 1000},
                {"msgSession", number(message, "msgSession")},
                {"msgCategory", "camera"},
                {"msgContent", reply}}
        .dump();
}

} // namespace testbed
