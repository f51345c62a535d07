/*
 * Turns the body of a frame into a message and a message into the flat record that is kept of it.
 * Bodies are parsed first; the description relies on which part the message contains, not on its
 * type field.
 */
#include "RelayFrames.h"

#include <RelayMessage.pb.h>

namespace testbed {

RelayFrame describeFrame(const RelayMessage &message, const std::string &bytes)
{
    RelayFrame frame;
    frame.bytes = bytes;
    // An absent log reads as protobuf's default instance, so this needs no check.
    frame.requestId = message.device_log().request_id();
    const auto set = [&](RelayFrame::Kind kind, unsigned code, const std::string &device, const std::string &content) {
        frame.kind = kind;
        frame.code = static_cast<int>(code);
        frame.deviceId = device;
        frame.content = content;
    };
    // The first part present decides the kind, in this order, and a message with none of them
    // keeps the record's default kind.
    if (const auto &request = message.request(); message.has_request())
        set(RelayFrame::Connect, request.request_type(), request.dst_device_id(), request.reserved_text());
    else if (const auto &command = message.client_cmd(); message.has_client_cmd())
        set(RelayFrame::Command, command.cmd(), command.device_id(), command.content());
    else if (const auto &package = message.media_package(); message.has_media_package())
        set(RelayFrame::Package, package.package_type(), package.device_id(), package.data());
    else if (const auto &items = message.message_cmd(); message.has_message_cmd())
        set(RelayFrame::MessageCommand, items.cmd(), items.dst_device_id(), "");
    else if (const auto &signal = message.p2p_msg_cmd(); message.has_p2p_msg_cmd())
        set(RelayFrame::Signal, signal.signal_type(), signal.dst_device_id(), signal.content());
    else if (message.has_ping() || message.has_pong())
        frame.kind = message.has_ping() ? RelayFrame::Ping : RelayFrame::Pong;
    return frame;
}

bool parseFrame(const std::string &body, RelayMessage &message)
{
    // Parsing partially and then checking for required fields keeps protobuf's own error output
    // away, leaving the one line below. After a failure the message may be half filled.
    if (message.ParsePartialFromString(body) && message.IsInitialized())
        return true;
    std::fprintf(stderr, "A frame of %zu bytes was dropped, as it is no complete message.\n", body.size());
    return false;
}

} // namespace testbed
