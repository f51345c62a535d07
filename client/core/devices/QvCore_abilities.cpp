#include "core/QvCore.h"
#include "records/DeviceMgr.h"
#include "records/JsonValues.h"
#include "restmgr/JxNetManager.h"
#include "restmgr/RequestGuard.h"

#include <Tervain/Logger.h>

// The AI and media functions of a device.

namespace {

const char function[] = "QvCore::getDeviceAbilities";

KitchenAbility kitchenAbility(const QJsonObject &params)
{
    KitchenAbility ability;
    ability.kitchenDetection = true;
    ability.captureModeList = GetJsonString(params, "capture_mode_list");
    ability.clothesColorList = GetJsonString(params, "clothes_color_list");
    ability.alarmZone = std::int16_t(params.isEmpty() ? 1 : GetJsonInt(params, "alarm_zone"));
    return ability;
}

ThrownObjectAbility thrownObjectAbility(const QJsonObject &params)
{
    ThrownObjectAbility ability;
    ability.parabolicAerialDetection = true;
    ability.detectZoneNum = GetJsonInt(params, "detect_zone_num");
    ability.detectZone = GetJsonInt(params, "detect_zone");
    ability.shieldZoneNum = GetJsonInt(params, "shield_zone_num");
    ability.shieldZone = GetJsonInt(params, "shield_zone");
    ability.floorConfigurationNum = GetJsonInt(params, "floor_configuration_num");
    return ability;
}

void readAiAbilities(const QJsonObject &ai, DeviceInfo &device)
{
    if (ai.isEmpty())
        return;
    if (GetJsonBool(ai, "kitchen_detection"))
        device.kitchenAbility = kitchenAbility(GetJsonObject(ai, "kitchen_detection_params"));
    if (const QJsonObject params = GetJsonObject(ai, "nonmotorvehicle_detection_params"); !params.isEmpty()) {
        const QString modes = GetJsonString(params, "detect_mode_list");
        device.ebikeDetection = modes.contains("electromobile");
        device.bikeDetection = modes.contains("bike");
    }
    device.maskDetection = GetJsonBool(GetJsonObject(ai, "face_params"), "mask_detection");
    device.vehicleDetection = GetJsonBool(ai, "vehicle_detection");
    if (GetJsonBool(ai, "parabolic_aerial_detection"))
        device.thrownObjectAbility = thrownObjectAbility(GetJsonObject(ai, "parabolic_aerial_detection_params"));
}

void readMediaAbilities(const QJsonObject &abilities, const QString &deviceId, DeviceInfo &device)
{
    if (GetJsonBool(abilities, "osd_text")) {
        device.osdTextSupported = true;
        device.osdLogoSupported = GetJsonBool(abilities, "osd_logo");
    }
    device.alertAreaSupported = GetJsonBool(GetJsonObject(abilities, "alarms"), "alertarea");
    device.ptzSupported = GetJsonBool(abilities, "ptz");
    const QString talkProtocol = GetJsonString(abilities, "talk_protocol");
    const bool canTalk = talkProtocol == "linkrtc";
    Log::info(function, "ret is {}, deviceId is {}, bTalkSupport is {}, talk_protocol is {}", 0, deviceId.toStdString(),
              canTalk, talkProtocol.toStdString());
    device.talkSupported = canTalk;
    if (GetJsonString(abilities, "replay_protocol") == "srt")
        device.srtReplay = true;
}

} // namespace

bool QvCore::getDeviceAbilities(QString deviceId)
{
    const QSharedPointer<DeviceInfo> device = DeviceMgr::Instance()->GetDevice(deviceId);
    if (device->type == DEVICE_FACTORY_JX) {
        const RequestGuard guard;
        QJsonObject abilities;
        if (const int status = JxNetManager::Instance()->getDeviceCapability(deviceId, &abilities); status != 0) {
            Log::info(function, "getBkDeviceAbility ret is {}", status);
            return false;
        }
        if (!guard.isWanted()) // the next user may not have the device
            return false;
        readAiAbilities(GetJsonObject(abilities, "AI"), *device);
        readMediaAbilities(abilities, deviceId, *device);
    }
    JxNetManager::Instance()->refreshDeviceOrderState(deviceId);
    return true;
}
