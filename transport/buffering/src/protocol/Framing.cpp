#include "protocol/Framing.h"

#include "common/Strings.h"

#include <RelayMessage.pb.h>

namespace KESH {

namespace {

// The runtime keeps unknown fields and enum values, and would write them again. `message` may be a default instance,
// which has none.
template <typename Message>
void dropUnknown(const Message &message)
{
    if (!message.unknown_fields().empty())
        const_cast<Message &>(message).mutable_unknown_fields()->clear();
}

template <typename Item>
void dropUnknownInItems(const google::protobuf::RepeatedPtrField<Item> &items)
{
    for (const Item &item : items) {
        dropUnknown(item);
        for (const MapFieldEntry &property : item.properties())
            dropUnknown(property);
    }
}

template <typename... Messages>
void dropUnknownInAll(const Messages &...messages)
{
    (dropUnknown(messages), ...);
}

} // namespace

std::optional<std::string> MakeFrame(std::string_view body, std::size_t headLength)
{
    if (body.size() > (headLength == 2 ? 0xFFFF : largestSentFrame - headLength))
        return std::nullopt;
    std::string frame;
    frame.reserve(headLength + body.size());
    AppendBigEndian(frame, body.size(), headLength);
    return frame.append(body);
}

bool DecodeStrict(std::string_view body, RelayMessage &message)
{
    return DecodeLenient(body, message) && message.IsInitialized();
}

bool DecodeLenient(std::string_view body, RelayMessage &message)
{
    const bool isParsed = message.ParsePartialFromArray(body.data(), static_cast<int>(body.size()));
    dropUnknownInAll(message, message.request(), message.response(), message.start(), message.media_package(),
                     message.ping(), message.pong(), message.server_cmd(), message.rtmp_cmd(), message.client_cmd(),
                     message.ipcam_cmd(), message.p2p_msg_cmd(), message.device_log(),
                     message.device_log().device_info(), message.message_cmd());
    dropUnknownInItems(message.device_log().actions());
    dropUnknownInItems(message.message_cmd().infos());
    return isParsed;
}

} // namespace KESH
