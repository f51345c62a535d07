#include "protocol/Builders.h"

#include "common/Log.h"

#include <RelayMessage.pb.h>

#include <sstream>

namespace KESH {

namespace {

RelayMessage envelope(RelayMessageType type)
{
    RelayMessage message;
    message.set_type(type);
    return message;
}

unsigned requestType(std::uint32_t flags)
{
    if (flags & FLAG_REQUEST_TYPE_10)
        return 10;
    if (flags & FLAG_WEBSOCKET)
        return 6;
    if (flags & FLAG_REQUEST_TYPE_7)
        return 7;
    if (flags & FLAG_PRECONNECT)
        return 8;
    return flags & FLAG_OWN_DEVICE ? 1 : 2;
}

void MsgInfoAddProperties(MessageInfo &info, const std::string &key, const std::string &value)
{
    CORVANE_LOG("key: %s, value: %s\n", key.c_str(), value.c_str());
    MapFieldEntry &property = *info.add_properties();
    property.set_key(key);
    property.set_value(value);
}

MessageInfo &addMessageCommand(RelayMessage &message, const ConnectParams &params, unsigned command, unsigned infoType)
{
    MessageCmd &body = *message.mutable_message_cmd();
    body.set_cmd(command);
    body.set_dst_device_id(params.dstdeviceid);
    body.set_src_device_id(params.deviceid);
    MessageInfo &info = *body.add_infos();
    info.set_info_type(infoType);
    return info;
}

std::string serializeMessageCommand(const ConnectParams &params, const OutgoingMessage &queued)
{
    RelayMessage message = envelope(RELAY_MESSAGE_CMD);
    MessageInfo &info = addMessageCommand(message, params, queued.type >> 8 & 255, queued.type & 255);
    info.set_data(queued.data);
    info.set_data_size(queued.data.size());

    CORVANE_LOG("start parse: %s\n", queued.properties.c_str());
    std::istringstream pairs(queued.properties);
    for (std::string pair; std::getline(pairs, pair, '|');) {
        const std::size_t colon = pair.find(':');
        if (colon != std::string::npos && colon > 0 && colon + 1 < pair.size())
            MsgInfoAddProperties(info, pair.substr(0, colon), pair.substr(colon + 1));
    }
    return message.SerializePartialAsString();
}

std::string serializeP2PMessage(const ConnectParams &params, const OutgoingMessage &queued)
{
    if (!P2PMsgType_IsValid(static_cast<int>(queued.commandId)))
        return {};
    RelayMessage message = envelope(RELAY_P2P_MSG);
    P2PMsgCmd &body = *message.mutable_p2p_msg_cmd();
    body.set_signal_type(static_cast<P2PMsgType>(queued.commandId));
    body.set_number_2(1);
    if (!queued.dstid.empty())
        body.set_dst_device_id(queued.dstid);
    if (!params.deviceid.empty())
        body.set_src_device_id(params.deviceid);
    body.set_content(queued.data);
    if (!queued.unifiedid.empty())
        body.set_unified_id(queued.unifiedid);
    body.set_number_7(queued.channelno);
    SetDeviceLog(message, params.deviceid, queued.requestId);
    CORVANE_LOG("send p2p cmd[%u] to %s, reqid:%s\n", queued.commandId, queued.dstid.c_str(), queued.requestId.c_str());
    return message.SerializePartialAsString();
}

ClientCommand commandFor(const OutgoingMessage &queued)
{
    if (queued.kind == OutgoingMessage::Server)
        return CLIENT_SERVER_MESSAGE;
    if (queued.kind == OutgoingMessage::Application)
        return CLIENT_APP_MESSAGE;
    return queued.isRequest ? CLIENT_REQUEST : CLIENT_RESPONSE;
}

// A channel number below `lowestChannel` is left out.
RelayMessage clientCommand(ClientCommand command, const OutgoingMessage &queued, int lowestChannel)
{
    RelayMessage message = envelope(RELAY_CLIENT_CMD);
    ClientCmd &body = *message.mutable_client_cmd();
    body.set_cmd(command);
    CORVANE_LOG("clientcmd type %u\n", body.cmd());
    if (!queued.data.empty())
        body.set_content(queued.data);
    if (!queued.dstid.empty())
        body.set_device_id(queued.dstid);
    if (queued.hasCommandId)
        body.set_cmd_id(queued.commandId);
    if (queued.channelno >= lowestChannel) {
        body.set_channel_no(queued.channelno);
        CORVANE_LOG("clientcmd channelno is %d\n", queued.channelno);
    }
    if (queued.isPush)
        body.set_value1(1);
    if (queued.type > 0)
        body.set_value2(queued.type);
    if (!queued.unifiedid.empty())
        body.set_unified_id(queued.unifiedid);
    return message;
}

std::string serializeClientCommand(const ConnectParams &params, const OutgoingMessage &queued)
{
    RelayMessage message = clientCommand(commandFor(queued), queued, -1);
    SetDeviceLog(message, params.deviceid, queued.requestId);
    return message.SerializePartialAsString();
}

} // namespace

void SetDeviceLog(RelayMessage &message, const std::string &deviceId, const std::string &requestId)
{
    if (requestId.empty())
        return;
    message.mutable_device_log()->set_request_id(requestId);
    message.mutable_device_log()->set_device_id(deviceId);
    CORVANE_LOG("requestid:%s\n", requestId.c_str());
}

std::string SetRelayMessageRequestCmd(const ConnectParams &params, std::uint32_t flags)
{
    const bool isWebsocket = flags & FLAG_WEBSOCKET;
    RelayMessage message = envelope(RELAY_REQUEST);
    Request &request = *message.mutable_request();
    request.set_user_name(params.username);
    request.set_text_2("");
    request.set_device_name(params.devicename);
    request.set_device_id(params.deviceid);
    request.set_text_5("");
    request.set_text_6("");
    request.set_request_type(requestType(flags));
    request.set_version("13.0");
    request.set_stream_name(params.streamname);
    if (!params.dstdeviceid.empty() && !isWebsocket && !(flags & FLAG_OWN_DEVICE))
        request.set_dst_device_id(params.dstdeviceid);
    if (!params.cloudtoken.empty())
        request.set_cloud_token(params.cloudtoken);
    if (!params.shareid.empty())
        request.set_share_id(params.shareid);
    if (isWebsocket && !params.productkey.empty()) {
        CORVANE_LOG("request set product key for web socket...\n");
        request.set_product_key(params.productkey);
    }
    if (params.namesChannel()) {
        CORVANE_LOG("request channelno is %d\n", params.channelno);
        request.set_channel_no(params.channelno);
    } else {
        CORVANE_LOG("request has no channelno %d:%d\n", params.haschannelno, params.channelno);
    }
    if (!isWebsocket && !params.extrarequest.empty())
        request.set_reserved_text(params.extrarequest);
    CORVANE_LOG("send request, type %u, request version %s, localid:%s, peerid:%s is manage event %d\n",
                request.request_type(), request.version().c_str(), params.deviceid.c_str(), params.dstdeviceid.c_str(),
                request.manage_event());
    return message.SerializePartialAsString();
}

std::string SetClientCmd(const ConnectParams &params, int command, const std::string &content,
                         const std::string &requestId, _Aspect_Ratio_ thumbnailSize)
{
    CORVANE_LOG("reqid:%s\n", requestId.c_str());
    RelayMessage message = envelope(RELAY_CLIENT_CMD);
    ClientCmd &body = *message.mutable_client_cmd();
    body.set_cmd(command);
    body.set_device_id(command == CLIENT_QUERY ? params.dstdeviceid : params.deviceid);
    if (command == CLIENT_THUMBNAIL && thumbnailSize.width >= 0 && thumbnailSize.height >= 0) {
        body.set_value1(thumbnailSize.width);
        body.set_value2(thumbnailSize.height);
    }
    if (!content.empty())
        body.set_content(content);
    SetDeviceLog(message, params.deviceid, requestId);
    return message.SerializePartialAsString();
}

std::string SetMediaPackageCmd(const UplinkPackage &package)
{
    RelayMessage message = envelope(RELAY_MEDIA_PACKAGE);
    MediaPackage &body = *message.mutable_media_package();
    body.set_package_type(package.type);
    body.set_number_2(package.number2);
    body.set_key_frame(0);
    body.set_duration(package.duration);
    body.set_data_size(package.payload.size());
    body.set_start_time(package.startTime);
    body.set_seq(package.sequence);
    body.set_data(std::string(package.payload));
    body.set_device_id(package.deviceId);
    if (package.number11 != 0)
        body.set_number_11(package.number11);
    if (!package.fileName.empty())
        body.set_file_name(package.fileName);
    return message.SerializePartialAsString();
}

std::string SetFaceCmd(const ConnectParams &params, int countMax, int timeSpanMax)
{
    RelayMessage message = envelope(RELAY_MESSAGE_CMD);
    MessageInfo &info = addMessageCommand(message, params, MESSAGE_FACE_QUERY, INFO_FACE_QUERY);
    MsgInfoAddProperties(info, "countMax", std::to_string(countMax));
    MsgInfoAddProperties(info, "timeSpanMax", std::to_string(timeSpanMax));
    return message.SerializePartialAsString();
}

std::string SerializeXmppMsg(const ConnectParams &params, const OutgoingMessage &message)
{
    if (message.kind == OutgoingMessage::P2P)
        return serializeP2PMessage(params, message);
    if (message.kind == OutgoingMessage::MessageCommand)
        return serializeMessageCommand(params, message);
    return serializeClientCommand(params, message);
}

std::string SerializePeerCommand(const OutgoingMessage &message)
{
    return clientCommand(message.isRequest ? CLIENT_REQUEST : CLIENT_RESPONSE, message, 0).SerializePartialAsString();
}

std::string MakePing()
{
    RelayMessage message = envelope(RELAY_PING);
    message.mutable_ping()->set_value(0);
    return message.SerializePartialAsString();
}

std::string MakePong()
{
    RelayMessage message = envelope(RELAY_PONG);
    message.mutable_pong()->set_value(0);
    return message.SerializePartialAsString();
}

} // namespace KESH
