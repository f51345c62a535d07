// What the session does with each message that it receives.

#include "relay/TCPBufferManager.h"

#include "common/Strings.h"
#include "p2p/P2PChannelMgr.h"
#include "protocol/FaceData.h"

#include <RelayMessage.pb.h>

namespace KESH {

int TCPBufferManager::CheckRead(std::string_view body)
{
    m_keepAlive.frameReceived(GetTickMs());
    RelayMessage &message = *m_received;
    if (!DecodeStrict(body, message)) {
        SESSION_LOG(m_session, " cannot parse package to TCPRelayHeader!\n");
        return ERR_BAD_FRAME;
    }
    switch (message.type()) {
    case RELAY_MEDIA_PACKAGE:
        return DealWithMediaPackage(message.media_package());
    case RELAY_PING:
        SESSION_LOG(m_session, " CheckRead, ping package received!\n");
        m_isPongOwed = true;
        m_keepAlive.pingOrPongReceived(GetTickMs());
        break;
    case RELAY_PONG:
        SESSION_LOG(m_session, " CheckRead, pong package received!\n");
        m_keepAlive.pingOrPongReceived(GetTickMs());
        break;
    case RELAY_SERVER_CMD:
        SESSION_LOG(m_session, " CheckRead, servercmd received!\n");
        DealWithRelayMessageServerCmd(message.server_cmd());
        break;
    case RELAY_P2P_MSG:
        P2PChannelMgr::GetInstance().HandleP2PMsg(message.p2p_msg_cmd().signal_type(), message.p2p_msg_cmd().content());
        break;
    case RELAY_MESSAGE_CMD:
        DealWithRelayMessageMessageCmd(message.message_cmd());
        break;
    default:
        if (isWaitingForFirstKeyFrame())
            SESSION_LOG(m_session, " CheckRead, %d package received!\n", message.type());
    }
    return 0;
}

bool TCPBufferManager::isWaitingForFirstKeyFrame() const
{
    return m_playback.isRequested() && !m_media.hasSeenKeyFrame();
}

int TCPBufferManager::DealWithMediaPackage(const MediaPackage &package)
{
    const unsigned type = package.package_type();
    if (type == PACKAGE_PLAYBACK_MARK_200 || type == PACKAGE_PLAYBACK_MARK_201) {
        m_media.addPlaybackMark(type);
        return 0;
    }
    if (package.data_size() > largestReceivedBody || package.data_size() != package.data().size()) {
        SESSION_LOG(m_session, " parse package error, datasize is %u!\n", package.data_size());
        return ERR_BAD_PACKAGE;
    }
    if (type == PACKAGE_VIDEO && package.key_frame() != 0)
        reportTalkStatus(m_talk.updateStatus(package.device_id()));

    if (type >= PACKAGE_AUDIO && type <= PACKAGE_VIDEO_CONFIG)
        m_media.MediaPackageTypeAudioVideo(package);
    else if (type == PACKAGE_THUMBNAIL)
        m_thumbnails.SetLiveThumbnail(package.data());
    else if (type == PACKAGE_DETECTION || type == PACKAGE_DETECTION_UNTIMED)
        m_media.MediaPackageTypeDetectInfo(package);
    else if (isWaitingForFirstKeyFrame())
        SESSION_LOG(m_session, " CheckRead, media package with type %u received!\n", type);
    return 0;
}

void TCPBufferManager::DealWithRelayMessageServerCmd(const ServerCmd &command)
{
    if (command.has_cmd())
        SESSION_LOG(m_session, " servercmd type %u!\n", command.cmd());
    const bool takesMessages = m_session.isMessageStream() && !m_session.isStopping();

    switch (command.cmd()) {
    case SERVER_ERROR:
        if (command.has_error_code())
            SESSION_LOG(m_session, " servercmd errorcode %u!\n", command.error_code());
        if (command.error_code() != 0 && m_playback.endByRelay())
            SESSION_LOG(m_session, " will stop playback internal!\n");
        break;
    case SERVER_BUFFERED_VIDEO_BEGIN:
        m_media.beginBufferedVideo();
        break;
    case SERVER_BUFFERED_VIDEO_END:
        m_media.endBufferedVideo();
        break;
    case SERVER_CAMERA_REPLY:
        if (command.has_content())
            m_queries.DealwithCameraCmd(command.content());
        else if (command.has_data())
            ParseIPCmdData(command.data());
        break;
    case SERVER_FACE_REGISTRATION:
        handleFaceRegistration(command);
        break;
    case SERVER_TRANSCODING:
        SESSION_LOG(m_session, " create transcode channel success.\n");
        m_session.DealWithTypeCallback(NOTIFY_TRANSCODING, 1);
        break;
    case SERVER_APP_REPLY:
        handleAppReply(command.content());
        break;
    case SERVER_REQUEST:
        if (takesMessages && command.has_device_id() && command.has_content())
            HandleMsg(command, JsonObject({{"request", 1}}), "xmpp msg");
        break;
    case SERVER_RESPONSE:
        if (takesMessages) {
            Json::Value json = JsonObject({{"request", 0}});
            if (command.has_error_code())
                json["error"] = static_cast<int>(command.error_code());
            HandleMsg(command, json, "response xmpp msg");
        }
        break;
    case SERVER_MESSAGE:
        if (takesMessages && command.has_content())
            HandleMsg(command, JsonObject(), "server msg");
        break;
    case SERVER_DISCONNECT:
        SESSION_LOG(m_session, "server cmd 200, will disconnect with server\n");
        m_session.DealWithTypeCallback(NOTIFY_DISCONNECT_REQUEST, 0);
        break;
    case SERVER_EVENT_CALL:
        SESSION_LOG(m_session, "event call cmd received!\n");
        m_session.DealwithCommonCallback(COMMON_EVENT_CALL);
        break;
    }
    if (!command.device_id().empty() && !m_session.has(FLAG_WEBSOCKET))
        SESSION_LOG(m_session, " why device id is %s\n", command.device_id().c_str());
}

void TCPBufferManager::handleFaceRegistration(const ServerCmd &command)
{
    if (!command.has_error_code())
        return;
    SESSION_LOG(m_session, " face register error code %u, has relay msg %d.\n", command.error_code(),
                command.has_content());
    const auto content = [&](std::size_t longest) {
        return command.has_content() ? Json::Value(command.content().substr(0, longest)) : Json::Value();
    };
    if (command.error_code() != 0)
        m_session.DealwithCommonCallback(COMMON_FACE_REFUSED, content(std::string::npos),
                                         static_cast<int>(command.error_code()));
    else
        m_session.DealwithCommonCallback(COMMON_FACE_REGISTERED, content(2047), static_cast<int>(command.value()));
}

void TCPBufferManager::handleAppReply(const std::string &text)
{
    SESSION_LOG(m_session, " recv server cmd 30:%s\n", text.c_str());
    const auto params = m_session.params();
    const auto notify = [&](NotificationType type, const char *name, const Json::Value &value) {
        m_session.notify(
            type, 0, JsonObject({{"deviceid", params->dstdeviceid}, {name, value}, {"channelno", params->channelno}}));
    };
    if (const std::optional<int> count = IntMember(ParseJsonObject(text).value_or(Json::Value()), "live_count")) {
        CORVANE_LOG("%p: live count callback, count:%d\n", static_cast<void *>(this), *count);
        if (m_session.callbacks().get().typed && m_playback.takeLiveCountReport())
            notify(NOTIFY_LIVE_COUNT, "livecount", *count);
    }
    notify(NOTIFY_APP_REPLY, "msg", text);
}

void TCPBufferManager::HandleMsg(const ServerCmd &command, Json::Value json, const char *logLabel)
{
    json["type"] = COMMON_RELAYED_MESSAGE;
    if (command.has_device_id())
        json["deviceid"] = command.device_id();
    if (command.has_cmd_id())
        json["cmdid"] = command.cmd_id();
    if (command.has_event_from())
        json["eventfrom"] = command.event_from();
    if (command.has_content())
        json["relayxmppmsg"] = command.content();
    // The content stays out of the log: a camera's response may repeat the secrets of the request.
    SESSION_LOG(m_session, "%s callback: cmdid=%u, error=%u, len is %zu\n", logLabel, command.cmd_id(),
                command.error_code(), command.content().size());

    const StreamCallbacks::Set client = m_session.callbacks().get();
    PlayerCommonCallback callback = m_session.callbacks().forMessageType(static_cast<int>(command.msg_type()));
    if (callback) {
        SESSION_LOG(m_session, "type %u msg callback(%p)\n", command.msg_type(), reinterpret_cast<void *>(callback));
    } else if (client.websocket || client.common) {
        callback = client.websocket ? client.websocket : client.common;
        SESSION_LOG(m_session, "%s msg callback(%p)\n", client.websocket ? "websocket" : "common",
                    reinterpret_cast<void *>(callback));
    } else {
        SESSION_LOG(m_session, "msg callback is NULL\n");
        return;
    }
    SESSION_LOG(m_session, "pfn callback(%p)\n", reinterpret_cast<void *>(callback));
    callback(JsonToText(json).data(), client.user);
}

// A camera's binary reply, big-endian: the query's type, an error code, then what the type defines.
void TCPBufferManager::ParseIPCmdData(std::string_view payload)
{
    constexpr std::size_t thumbnailOffset = 16;
    if (payload.size() < 8)
        return;
    const auto word = [&](std::size_t offset) { return static_cast<int>(ReadBigEndian(payload, offset, 4)); };
    const int type = word(0);
    SESSION_LOG(m_session, "receive server cmd 10,datasize=%zu. cmdtype:%x, err:%d. \n", payload.size(), type, word(4));

    if (type == QUERY_SECTIONS || type == QUERY_EVENTS) {
        m_queries.handleTimelineReply(payload, type == QUERY_EVENTS);
    } else if (type == QUERY_THUMBNAIL && payload.size() >= thumbnailOffset) {
        const int size = static_cast<int>(payload.size() - thumbnailOffset);
        if (word(12) != size)
            SESSION_LOG(m_session, "invalid size for thumbnail %d:%zu.\n", word(12), payload.size());
        CORVANE_LOG("%p: thumbnail seq %d, sum %d, size %d\n", static_cast<void *>(this), word(4), word(8), size);
        Json::Value json = m_session.identity();
        json["seq"] = word(4);
        json["sum"] = word(8);
        m_session.notify(NOTIFY_THUMBNAIL, size, json, payload.data() + thumbnailOffset);
    }
}

void TCPBufferManager::DealWithRelayMessageMessageCmd(const MessageCmd &command)
{
    SESSION_LOG(m_session, "recv message cmd\n");
    if (command.cmd() != MESSAGE_FACE_RESULTS) {
        SESSION_LOG(m_session, "error message cmd %u\n", command.cmd());
        return;
    }
    // Each item also reports the properties of the items before it.
    Json::Value properties = JsonObject();
    for (const MessageInfo &info : command.infos()) {
        if (m_session.isStopping())
            return;
        for (const MapFieldEntry &property : info.properties())
            properties[property.key()] = property.value();
        const std::string text = JsonToText(properties);
        SESSION_LOG(m_session, "type %u, json msg: %s\n", info.info_type(), text.c_str());

        if (info.info_type() == INFO_FACE_DETECTION) {
            SESSION_LOG(m_session, "type callback face detect resp\n");
            const std::string &blob = info.data();
            const int offset = info.has_data() && info.has_data_size() ? GetFaceDataOffset(blob) : -1;
            if (offset > 0)
                m_session.DealWithTypeCallback(NOTIFY_FACE_DETECTION, static_cast<int>(blob.size()) - offset, text,
                                               blob.data() + offset);
            else
                m_session.DealWithTypeCallback(NOTIFY_FACE_DETECTION, 0, text);
        } else if (info.info_type() == INFO_FACE_REGISTRATION) {
            SESSION_LOG(m_session, "type callback face reg resp\n");
            m_session.DealWithTypeCallback(NOTIFY_FACE_REGISTRATION, 0, text);
        } else {
            SESSION_LOG(m_session, "unkown msginfo type %u\n", info.info_type());
        }
    }
}

} // namespace KESH
