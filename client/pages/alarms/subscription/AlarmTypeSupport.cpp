#include "pages/alarms/subscription/AlarmTypeSupport.h"

#include "cloudapi/facade/CRestApiInterface.h"
#include "cloudapi/facade/TokenStore.h"
#include "cloudapi/schema/EsdApi.pb.h"
#include "cloudapi/schema/GatewayApi.pb.h"
#include "cloudapi/settings/CapabilitySupport.h"
#include "core/QvDataCore.h"
#include "core/devices/DeviceToken.h"
#include "records/DeviceMgr.h"
#include "records/JsonValues.h"
#include "restmgr/JxNetManager.h"
#include "restmgr/RequestGuard.h"
#include "restmgr/tools/SideBySide.h"

#include <QCoreApplication>

namespace {

using Support = qv::DEVICE_CAPABILITY_SUPPORT;

constexpr auto sensorType = QT_TRANSLATE_NOOP("WgtAlarmSubscribe", "SENSOR");
constexpr auto ebikeType = QT_TRANSLATE_NOOP("WgtAlarmSubscribe", "elevatorElectricCarAlarm");
constexpr auto bikeType = QT_TRANSLATE_NOOP("WgtAlarmSubscribe", "LIFT_BIKE");

// How each family says that it supports a type; null where it never does.
const struct
{
    const char *key;
    decltype(&Support::MotionDetection) ownCapability;
    const char *documentKey;
} detectedTypes[] = {
    {QT_TRANSLATE_NOOP("WgtAlarmSubscribe", "VOICE"), &Support::SoundDetection, "voice"},
    {QT_TRANSLATE_NOOP("WgtAlarmSubscribe", "MOVE_DETECTION"), &Support::MotionDetection, "motion"},
    {QT_TRANSLATE_NOOP("WgtAlarmSubscribe", "MoveDetection"), &Support::MotionDetection, "motion"},
    {QT_TRANSLATE_NOOP("WgtAlarmSubscribe", "PEOPLE"), &Support::PeopleDetection, "body"},
    {QT_TRANSLATE_NOOP("WgtAlarmSubscribe", "AREA_INVADE"), &Support::RegionalInvasion, nullptr},
    {QT_TRANSLATE_NOOP("WgtAlarmSubscribe", "LOW_BATTERY"), &Support::RingEvent, nullptr},
    {QT_TRANSLATE_NOOP("WgtAlarmSubscribe", "FACE"), &Support::FaceDetection, "face"},
    {QT_TRANSLATE_NOOP("WgtAlarmSubscribe", "faceDetectAlarm"), &Support::FaceDetection, "face"},
    {QT_TRANSLATE_NOOP("WgtAlarmSubscribe", "LOCK_DOORBELL"), &Support::RingEvent, nullptr},
    {QT_TRANSLATE_NOOP("WgtAlarmSubscribe", "PIR"), &Support::RingEvent, "pir"},
    {QT_TRANSLATE_NOOP("WgtAlarmSubscribe", "LOCK_PRY"), &Support::DemolitionsEvent, nullptr},
    {QT_TRANSLATE_NOOP("WgtAlarmSubscribe", "highThrowAlarm"), &Support::Parabolic, nullptr},
    {QT_TRANSLATE_NOOP("WgtAlarmSubscribe", "LIFT_CAR"), &Support::CarDetection, "vehicle_detection"},
    {QT_TRANSLATE_NOOP("WgtAlarmSubscribe", "FACIAL_MASK"), &Support::MaskDetection, "mask_detection"},
    {QT_TRANSLATE_NOOP("WgtAlarmSubscribe", "KITCHEN_MASK"), nullptr, nullptr},
    {ebikeType, nullptr, "electromobile"}, // the own family reports these two with the device's details
    {bikeType, nullptr, "bike"},
};

QStringList typesOfEveryCamera()
{
    return {QT_TRANSLATE_NOOP("WgtAlarmSubscribe", "watchout"), QT_TRANSLATE_NOOP("WgtAlarmSubscribe", "STATE")};
}

// A failed request leaves the flags as they were, and returns false.
bool refreshBikeFlags(const std::string &deviceId, DeviceInfo &device)
{
    iot::api::DeviceListByUserIdReq request;
    request.set_deviceid(deviceId);
    request.set_token(device.getToken().toStdString());
    request.set_oemcode(qv::GetPkByDeviceId(deviceId.c_str()));
    iot::api::DeviceListByUserIdResp reply;
    const auto send = [&] { return CRestApiInterface::Instance()->DeviceListByUserId(request, reply); };
    const int status = sendWithValidToken(deviceId, *request.mutable_token(), send);
    if (reply.devicelist().empty())
        return status == 0;
    device.ebikeDetection = reply.devicelist(0).supportvalues().supportebikedetectalarm();
    device.bikeDetection = reply.devicelist(0).supportvalues().supportbikedetectalarm();
    return true;
}

std::optional<QStringList> queryCapabilitySupport(const QString &deviceId, DeviceInfo &device)
{
    if (device.getToken().isEmpty()) // a web page may name a camera that the client has not used yet
        fetchDeviceToken(deviceId, device);
    iot::api::DeviceSettingReq request;
    request.set_channelno("");
    request.set_deviceid(deviceId.toStdString());
    request.set_token(device.getToken().toStdString());
    Support support{};
    const auto send = [&] { return qv::GetDeviceCurrentCapabilitySupport(request, support); };
    const auto fetchSupport = [&] {
        return sendWithValidToken(request.deviceid(), *request.mutable_token(), send) == 0;
    };
    const auto fetchBikeFlags = [&] {
        return refreshBikeFlags(deviceId.toStdString(), device) || device.getType() != DEVICE_FACTORY_OWN;
    };
    if (!requestSideBySide(RequestGuard(), {fetchSupport, fetchBikeFlags}))
        return std::nullopt;

    QStringList keys = typesOfEveryCamera();
    for (const auto &type : detectedTypes) {
        if (type.ownCapability && (support.*type.ownCapability).Support)
            keys << type.key;
    }
    if (device.ebikeDetection)
        keys << ebikeType;
    if (device.bikeDetection)
        keys << bikeType;
    return keys;
}

// The alarm and AI abilities of a second-family camera as one object of flags.
QJsonObject flattenAbilities(const QJsonObject &abilities)
{
    QJsonObject document = GetJsonObject(abilities, "alarms");
    const QJsonObject ai = GetJsonObject(abilities, "AI");
    if (ai.isEmpty())
        return document;

    document["face"] = ai["face"].toBool();
    document["vehicle_detection"] = ai["vehicle_detection"].toBool();
    if (const QJsonObject face = GetJsonObject(ai, "face_params"); !face.isEmpty())
        document["mask_detection"] = face["mask_detection"].toBool();
    const QString modes = GetJsonString(GetJsonObject(ai, "nonmotorvehicle_detection_params"), "detect_mode_list");
    for (const char *mode : {"electromobile", "bike"}) {
        if (modes.contains(mode))
            document[mode] = true;
    }
    return document;
}

std::optional<QStringList> queryCapabilityDocument(const QString &deviceId)
{
    QJsonObject abilities;
    if (JxNetManager::Instance()->getDeviceCapability(deviceId, &abilities) != 0)
        return std::nullopt;
    const QJsonObject document = flattenAbilities(abilities);
    QStringList keys = typesOfEveryCamera();
    for (const auto &type : detectedTypes) {
        if (type.documentKey && document[type.documentKey].toBool())
            keys << type.key;
    }
    return keys;
}

} // namespace

std::optional<QStringList> querySupportedAlarmTypes(const QString &deviceId, const QString &branchId)
{
    const QSharedPointer<DeviceInfo> device = DeviceMgr::Instance()->GetDevice(deviceId);
    // With too few rows, a save would drop the rest of the subscription.
    if (device->getType() == DEVICE_FACTORY_UNSET &&
        !QvDataCore::Instance()->RequestCameraInfoBySerialNos(deviceId, branchId, DEVICE_FACTORY_UNSET))
        return std::nullopt;

    const int family = device->getType();
    if (isOwnFamily(family))
        return queryCapabilitySupport(deviceId, *device);
    if (family == DEVICE_FACTORY_JX)
        return queryCapabilityDocument(deviceId);
    return isSensor(family) ? QStringList{sensorType} : typesOfEveryCamera();
}

QString alarmTypeName(const QString &key)
{
    return QCoreApplication::translate("WgtAlarmSubscribe", qUtf8Printable(key));
}
