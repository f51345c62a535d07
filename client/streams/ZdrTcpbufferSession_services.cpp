#include "streams/FieldWriter.h"
#include "streams/KnownRelays.h"
#include "streams/ZdrTcpbufferSession.h"
#include "streams/messages/CommandId.h"
#include "streams/messages/QvAppMessage.h"

#include <Corvane/Corvane.h>

using namespace KESH;

namespace {

constexpr int queryTimeoutMs = 10000;
constexpr int sectionPageSize = 500;

// A window starts and stops its player on the thread that sends these commands.
constexpr int ptzTimeoutMs = 500;

} // namespace

long ZdrTcpbufferSession::readData(unsigned char *buffer, int capacity)
{
    void *const stream = handle();
    return stream ? KQ_player_read_data(stream, buffer, capacity) : 0;
}

std::int64_t ZdrTcpbufferSession::getDeviceTime()
{
    void *const stream = handle();
    return stream ? KQ_player_get_ipcamtime(stream) : 0;
}

int ZdrTcpbufferSession::preSetupP2PChannel()
{
    void *const stream = handle();
    return stream ? KQ_player_pre_setup_p2p_channel(stream, nullptr) : 0;
}

void ZdrTcpbufferSession::updateApModeParam(const ZdrSessionParam &apParam)
{
    _APModeUpdateParam update{};
    deriveApKeys(apParam);
    apParam.apHost.copy(update.servername, sizeof update.servername - 1);
    update.port = apParam.apPort;
    KQ_player_update_apmode_param(handle(), &update);
}

int ZdrTcpbufferSession::getSdCardSectionList(std::int64_t startTime, std::int64_t endTime,
                                              const std::string &requestId, _TCP_OUTTIMELINEPARAM *out)
{
    constexpr char logName[] = "ZdrTcpbufferSession::getSdCardSectionList";
    if (out)
        *out = {};
    int result = -1;
    if (void *const stream = handle()) {
        _TCP_INTIMELINEPARAM range{startTime, endTime, sectionPageSize};
        PlayerLog::info(logName, "Start KQ_player_get_timeline_section_list");
        result = KQ_player_get_timeline_section_list(stream, &range, out, requestId.c_str(), queryTimeoutMs);
        PlayerLog::info(logName, "End KQ_player_get_timeline_section_list,result:{}", result);
    }
    PlayerLog::info(logName, "getSdCardSectionList : {}", result);
    return result;
}

int ZdrTcpbufferSession::getSdCardInfo(SDCardInfo_t *info)
{
    constexpr char logName[] = "ZdrTcpbufferSession::getSdCardInfo";
    void *const stream = handle();
    if (!stream)
        return -1;
    PlayerLog::info(logName, "Start KQ_player_query_sdcard_info");
    const int result = KQ_player_query_sdcard_info(stream, info, nullptr);
    PlayerLog::info(logName, "End KQ_player_query_sdcard_info,result:{}", result);
    if (result == ERR_DEVICE_TIMEOUT)
        knownrelays::forget(sessionParam.deviceId);
    return result == 0 ? 0 : -1;
}

int ZdrTcpbufferSession::getThumbnail(unsigned char **buffer, int *length)
{
    constexpr char logName[] = "ZdrTcpbufferSession::getThumbnail";
    void *const stream = handle();
    if (!stream)
        return -1;
    PlayerLog::info(logName, "Start KQ_player_ts_get_thumbnail");
    const long result = KQ_player_ts_get_thumbnail(stream, buffer, length, {0, 0}, nullptr, nullptr, queryTimeoutMs);
    PlayerLog::info(logName, "End KQ_player_ts_get_thumbnail,result:{}", result);
    return result == 0 ? 0 : -1;
}

int ZdrTcpbufferSession::releaseThumbnailBuffer(unsigned char **buffer)
{
    void *const stream = handle();
    if (stream)
        KQ_player_ts_release_thumbnail(stream, buffer);
    const int result = stream ? 0 : -1;
    PlayerLog::info("ZdrTcpbufferSession::releaseThumbnailBuffer", "releaseThumbnailBuffer : {}", result);
    return result;
}

std::optional<int> ZdrTcpbufferSession::relayMessage(int timeoutMs, const std::string &deviceId,
                                                     const std::string &message)
{
    void *const stream = handle();
    if (!stream)
        return {};
    const int result = KQ_player_send_xmpprelaymsg(stream, deviceId.c_str(), message.c_str(), true, timeoutMs, true,
                                                   newCommandId(), -1, false, 0, nullptr, nullptr, 2);
    PlayerLog::info("ZdrTcpbufferSession::sendXmppMessage", "TcpbufferSendXmppMessage : {}", result);
    return result;
}

bool ZdrTcpbufferSession::sendXmppMessage(int timeoutMs, const std::string &deviceId, const std::string &message)
{
    return relayMessage(timeoutMs, deviceId, message).has_value();
}

bool ZdrTcpbufferSession::sendPtzMessage(int kind, int value, const std::string &deviceId)
{
    const std::string message = qv::BuildPtzAppMessage(kind, value);
    const std::optional<int> result = relayMessage(ptzTimeoutMs, deviceId, message);
    // The camera must not go on moving when the link is back.
    if (result && result != 0 && kind == QV_PTZ_MOVE_STOP)
        relayMessage(-1, deviceId, message);
    return result.has_value();
}

bool ZdrTcpbufferSession::sendHdVideoMessage(int highDefinition, const std::string &deviceId)
{
    return sendXmppMessage(appmessage::controlTimeoutMs, deviceId,
                           qv::BuildAppMessageEx(appmessage::Command, appmessage::HdVideo, highDefinition != 0));
}
