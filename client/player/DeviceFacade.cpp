#include "player/DeviceFacade.h"

#include "cloudapi/facade/CRestApiInterface.h"
#include "cloudapi/facade/TokenStore.h"
#include "cloudapi/schema/BmsDeviceApi.pb.h"
#include "cloudapi/schema/EsdApi.pb.h"
#include "cloudapi/schema/GatewayApi.pb.h"
#include "cloudapi/settings/SettingChanges.h"
#include "cloudapi/settings/SettingNames.h"
#include "cloudapi/text/CurrentTime.h"
#include "cloudapi/transport/MessageJson.h"
#include "core/devices/DeviceToken.h"
#include "player/ZdrPlayerController.h"
#include "player/ZdrPlayerUse.h"
#include "streams/KnownRelays.h"
#include "streams/PlayerLog.h"

#include <Corvane/Corvane.h>

#include <json/json.h>

#include <QJsonDocument>
#include <QJsonValue>

namespace qv {

namespace {

constexpr int noDirection = -1;
constexpr int accessPointTalkMode = 2;

SessionPtr findSession(const Qv_DEVICE_INFO &device)
{
    return GetSessionManager()->FindSession(ZdrSessionManager::KeyOf(device));
}

GbIds subscriptionOf(const Qv_DEVICE_INFO &device)
{
    const SessionPtr session = findSession(device);
    return session ? session->gbIds() : nullptr;
}

int saveQualityAttribute(const Qv_DEVICE_INFO &device, const std::string &token, int quality)
{
    iot::api::AttributeVal value;
    value.set_value(quality);
    iot::api::SaveJsonSettingsReq request;
    request.set_token(token);
    request.set_device_id(device.deviceId);
    iot::api::AttributeModel &attribute = *request.add_attribute_list();
    attribute.set_id(CANARY_VIDEO_QUALITY);
    attribute.set_value(ProtoToJson(value, true));
    iot::api::SaveJsonSettingsResp response;
    return CRestApiInterface::Instance()->UpdateJsonSettings(request, response);
}

std::string cancelAlarmTemplate()
{
    Json::Value message, parameters;
    message["msgContent"]["request"] = appmessage::Command;
    message["msgContent"]["subRequest"] = appmessage::CancelEbikeAlarm;
    parameters["message"] = Json::FastWriter().write(message);
    return Json::FastWriter().write(parameters);
}

} // namespace

int setPtzPostion(QvPtzParam param)
{
    const Qv_DEVICE_INFO &device = *param.device;
    if (!device.nationalStandard) {
        const SessionPtr session = GetSessionManager()->GetSession(&device);
        return session->sendPtzMessage(param.kind, param.direction, device.deviceId) ? 0 : -1;
    }
    PlayerLog::error("qv::setPtzPostion", "ptztype {} direction{} ", int(param.kind), param.direction);
    const auto send = [&] {
        return gbstream::movePtz(device.deviceId, subscriptionOf(device),
                                 gbstream::ptzCode(param.direction).value_or(0));
    };
    int status = send();
    if (status != 0 && param.direction == noDirection) // a camera that does not hear of it goes on turning
        status = send();
    // These devices know no single step: it is a move that is stopped at once.
    const bool isStep = param.direction != noDirection && param.kind != QV_PTZ_MOVE;
    return isStep ? setPtzPostion({&device, QV_PTZ_NONE, noDirection, {}}) : status;
}

bool setDeviceVideoClarity(const Qv_DEVICE_INFO *device, int quality)
{
    if (device->apMode && !device->detailValid)
        return GetSessionManager()->GetSession(device)->sendHdVideoMessage(quality, device->deviceId);
    const QvDeviceDetailInfo &detail = device->detail;
    const bool isShared = detail.shareId[0] != '\0' && !device->abilities.support4k;
    std::string token = isShared ? GetTokenByKey(detail.shareId) : detail.token;
    // The token is as old as the live view, which may have run all day.
    const int status = sendWithValidToken(device->deviceId, token, [&] {
        return device->abilities.support4k
                   ? saveQualityAttribute(*device, token, quality)
                   : ModifyCurrentSettingHDVideo(device->deviceId, detail.channelNo, token, quality != 0);
    });
    if (status != 0)
        return false;
    for (const SessionPtr &session : GetSessionManager()->SessionsOf(device->deviceId))
        session->qualityChanged();
    return true;
}

bool IsAudioTalkInitialized(const Qv_DEVICE_INFO *device)
{
    const SessionPtr session = findSession(*device);
    return session && session->checkAudioBuffer();
}

int InitAudioTalk(const Qv_DEVICE_INFO *device, ZdrPlayerController *controller)
{
    void *output = nullptr;
    if (device->abilities.fullDuplexTalk && controller)
        controller->getPlayerAudioOutputHandle(&output);
    const int mode = device->apMode ? accessPointTalkMode : device->detail.talkAudioMode;
    return GetSessionManager()->GetSession(device)->initAudioBuffer(mode, output) ? 0 : -1;
}

int StartAudioTalk(const Qv_DEVICE_INFO *device, ZdrPlayerUse *player)
{
    const SessionPtr session = GetSessionManager()->GetSession(device);
    if (!session->checkAudioBuffer()) {
        if (const int result = InitAudioTalk(device, player ? player->controller() : nullptr); result != 0) {
            PlayerLog::error("qv::StartAudioTalk", "initAudioBuffer fail");
            return result;
        }
    }
    return session->beginAudioTalking(session->linkType() == "P2P") ? 0 : -1;
}

int EndAudioTalk(const Qv_DEVICE_INFO *device)
{
    const SessionPtr session = findSession(*device);
    return session && session->endAudioTalking() ? 0 : -1;
}

bool IsMicrophoneUnplugged(const Qv_DEVICE_INFO *device)
{
    const SessionPtr session = findSession(*device);
    return session && session->isMicrophoneUnplugged();
}

bool IsCameraBusy(const Qv_DEVICE_INFO *device)
{
    const SessionPtr session = findSession(*device);
    return session && session->isCameraBusy();
}

int CancelEbikeDetectAlarm(const Qv_DEVICE_INFO *device)
{
    constexpr char logName[] = "qv::CancelEbikeDetectAlarm";
    iot::bms::DeviceNotifyReq request;
    auto &data = *request.mutable_data();
    data.set_notifytype(1);
    data.set_code("appmsg");
    data.set_templateparam(cancelAlarmTemplate());
    data.set_deviceid(device->deviceId);
    data.set_timestamp(GetCurrentTimeMs());
    iot::bms::CommonResp response;
    std::string token = device->detail.token;
    sendWithValidToken(device->deviceId, token, [&] {
        response.Clear();
        return CRestApiInterface::Instance()->SendNotify(token, request, response);
    });

    const QJsonDocument reply = QJsonDocument::fromJson(response.msg().c_str());
    if (reply.isNull()) {
        PlayerLog::error(logName, "CancelEbikeDetectAlarm parse msg {}", response.msg());
        return -1;
    }
    PlayerLog::error(logName, "CancelEbikeDetectAlarm jsRsp {}", reply.toJson().toStdString());
    return reply["msgContent"]["response"].toInt(-1);
}

int SendScaleMessageWithDevice(ZdrPlayerController *controller, const Qv_DEVICE_INFO *device, float speed)
{
    int status = 0;
    if (device->nationalStandard) {
        const GbIds ids = subscriptionOf(*device);
        if (!ids)
            return 0;
        // Not std::to_string, whose decimal separator follows the locale.
        status = gbstream::control(*ids, "speed", fmt::format("{:f}", speed));
    }
    if (controller)
        controller->setPlaybackSpeed(speed);
    return status;
}

int GetSdCardSectionList(const Qv_DEVICE_INFO *device, const std::string &requestId, std::int64_t start,
                         std::int64_t end, KESH::_TCP_OUTTIMELINEPARAM *sections)
{
    const int result = GetSessionManager()->GetSession(device)->getSdCardSectionList(start, end, requestId, sections);
    if (result == KESH::ERR_QUERY_TIMEOUT)
        knownrelays::forget(device->deviceId);
    return result;
}

int ReleaseSdCardSectionList(KESH::_TCP_OUTTIMELINEPARAM *sections)
{
    return KESH::KQ_player_release_timeline_list(sections);
}

bool EnableDisplayOptimize(ZdrPlayerController *controller, int value)
{
    return controller && controller->EnableDisplayOptimize(value);
}

bool UpdateFishEyeTouchPinch(ZdrPlayerController *controller, float zoomRate, float midX, float midY)
{
    return controller && controller->UpdateFishEyeTouchPinch(zoomRate, midX, midY);
}

bool UpdateFishEyeTouchEvent(ZdrPlayerController *controller, unsigned type, float startX, float startY, float endX,
                             float endY)
{
    return controller && controller->UpdateFishEyeTouchEvent(type, startX, startY, endX, endY);
}

} // namespace qv
