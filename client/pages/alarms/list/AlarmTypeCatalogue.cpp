/*
 * Lists the alarm types that a camera's alarms can be searched by, each as a translated text with
 * the value to send. known() answers from the device record alone, while of() first asks the
 * service what a camera of the own family can detect, with two requests side by side, and waits
 * for both. The own family's values are numbers and the second family's are strings, which is why
 * they travel as QVariant and AlarmSearch reads them with toInt() or toString().
 */
#include "AlarmTypeCatalogue.h"

#include "cloudapi/facade/CRestApiInterface.h"
#include "cloudapi/schema/EsdApi.pb.h"
#include "cloudapi/settings/CapabilitySupport.h"
#include "core/devices/DeviceToken.h"
#include "pages/alarms/list/WgtAlarmList.h"
#include "records/DeviceMgr.h"
#include "restmgr/RequestGuard.h"
#include "restmgr/tools/SideBySide.h"

namespace {

using Items = QVector<AlarmTypeCatalogue::Item>;

// One line of the tables below. Types without a condition leave out the last field and are
// offered.
struct Candidate
{
    QString text;
    QVariant value;
    bool isOffered = true;
};

// Keeps the order of the table, which is the order of the resulting items.
Items offered(std::initializer_list<Candidate> candidates)
{
    Items items;
    for (const Candidate &candidate : candidates) {
        if (candidate.isOffered)
            items.append({candidate.text, candidate.value});
    }
    return items;
}

// These two renew the token when it has ended.
qv::DEVICE_CAPABILITY_SUPPORT fetchCapabilities(const std::string &deviceId, std::string token)
{
    iot::api::DeviceSettingReq request;
    request.set_channelno("");
    request.set_deviceid(deviceId);
    qv::DEVICE_CAPABILITY_SUPPORT record;
    // The token is set inside the lambda, which refers to the variable itself, so a renewed token
    // is used when the request is sent again. The variable is this function's own copy; the
    // request running beside it has another.
    const auto send = [&] {
        request.set_token(token);
        return qv::GetDeviceCurrentCapabilitySupport(request, record);
    };
    // After a failure a new record is returned, not one that the reply may have filled in part.
    return sendWithValidToken(deviceId, token, send) == 0 ? record : qv::DEVICE_CAPABILITY_SUPPORT();
}

iot::api::SupportValues fetchSupportValues(const std::string &deviceId, std::string token)
{
    iot::api::DeviceListByUserIdReq request;
    request.set_deviceid(deviceId);
    iot::api::DeviceListByUserIdResp reply;
    const auto send = [&] {
        request.set_token(token);
        return CRestApiInterface::Instance()->DeviceListByUserId(request, reply);
    };
    // A successful reply may still list no device, and reading its first entry would then be
    // invalid. The empty message returned instead reads false for both kinds of bike, so neither
    // is offered.
    const bool isFound = sendWithValidToken(deviceId, token, send) == 0 && !reply.devicelist().empty();
    return isFound ? reply.devicelist(0).supportvalues() : iot::api::SupportValues();
}

// What the service says about one camera of the own family.
struct OwnAbilities
{
    qv::DEVICE_CAPABILITY_SUPPORT capabilities;
    bool findsEbikes = false, findsBikes = false;
};

OwnAbilities fetchOwnAbilities(const std::string &deviceId, const std::string &token)
{
    OwnAbilities abilities;
    iot::api::SupportValues support;
    // Each task writes to a variable of its own. The comma makes both return true even when a
    // fetch failed, since the failure already shows as an empty result.
    requestSideBySide(RequestGuard(),
                      {[&] { return abilities.capabilities = fetchCapabilities(deviceId, token), true; },
                       [&] { return support = fetchSupportValues(deviceId, token), true; }});
    abilities.findsEbikes = support.supportebikedetectalarm();
    abilities.findsBikes = support.supportbikedetectalarm();
    return abilities;
}

// The first eight types are offered for each camera of the own family; the last six depend on what
// the service reported.
Items ownFamilyTypes(const OwnAbilities &abilities)
{
    const qv::DEVICE_CAPABILITY_SUPPORT &capabilities = abilities.capabilities;
    return offered({
        {WgtAlarmList::tr("AllEvents"), 0},
        {WgtAlarmList::tr("MotionDetection"), 1},
        {WgtAlarmList::tr("SoundDetection"), 2},
        {WgtAlarmList::tr("FaceAlarm"), 3},
        {WgtAlarmList::tr("LingerAlarm"), 13},
        {WgtAlarmList::tr("RegionalInvasion"), 62},
        {WgtAlarmList::tr("HighParabolic"), 64},
        {WgtAlarmList::tr("KeyAlarm"), 79},
        {WgtAlarmList::tr("VehicleDetection"), 67, capabilities.CarDetection.Support != 0},
        {WgtAlarmList::tr("NoMaskDetect"), 68, capabilities.MaskDetection.Support != 0},
        {WgtAlarmList::tr("KitchenHatDetect"), 69, capabilities.CapDetection.Support != 0},
        {WgtAlarmList::tr("KitchenClothesDetect"), 70, capabilities.ClothesDetection.Support != 0},
        // Both kinds of bike have the same code.
        {WgtAlarmList::tr("ElectromobileEvent"), 65, abilities.findsEbikes},
        {WgtAlarmList::tr("BicycleEvent"), 65, abilities.findsBikes},
    });
}

Items secondFamilyTypes(const DeviceInfo &device)
{
    const KitchenAbility kitchen = device.getKitchenAbility();
    // Without kitchen detection the modes are an empty text, in which neither "cap" nor "clothes"
    // is found, so both kitchen types drop out whatever the mode list says.
    const QString kitchenModes = kitchen.kitchenDetection ? kitchen.captureModeList : QString();
    const Items detections = offered({
        {WgtAlarmList::tr("NoMaskDetect"), "FACIAL_MASK", device.maskDetection},
        {WgtAlarmList::tr("KitchenHatDetect"), "KITCHEN_HAT", kitchenModes.contains("cap")},
        {WgtAlarmList::tr("KitchenClothesDetect"), "KITCHEN_UNIFORM", kitchenModes.contains("clothes")},
        {WgtAlarmList::tr("VehicleDetection"), "LIFT_CAR", device.vehicleDetection},
        {WgtAlarmList::tr("ElectromobileEvent"), "LIFT_BATTERY_CAR", device.ebikeDetection},
        {WgtAlarmList::tr("BicycleEvent"), "LIFT_BIKE", device.bikeDetection},
    });
    // The types offered without a condition come first; the detections that depend on the device
    // follow them.
    Items items = offered({
        {WgtAlarmList::tr("MotionDetection"), "MoveDetection"},
        {WgtAlarmList::tr("SoundDetection"), "VOICE"},
        {WgtAlarmList::tr("FaceAlarm"), "FACE"},
        {WgtAlarmList::tr("RegionalInvasion"), "ALERT"},
        {WgtAlarmList::tr("LingerAlarm"), "PIR"},
        {WgtAlarmList::tr("KeyAlarm"), "BUTTON"},
    });
    items += detections;

    // The entry for all events has no value of its own but joins those of the other items. With
    // vehicle detection as the only extra, it is
    // "MoveDetection,VOICE,FACE,ALERT,PIR,BUTTON,LIFT_CAR". It has to be built after the
    // detections are appended, or it would leave them out.
    QStringList all;
    for (const auto &item : qAsConst(items))
        all << item.value.toString();
    items.prepend({WgtAlarmList::tr("AllEvents"), all.join(',')});
    return items;
}

} // namespace

// Sends no request of its own. For the own family the abilities are still at their defaults, so
// bikes are not listed until of() is used. Families other than the three cases here get an empty
// list.
Items AlarmTypeCatalogue::known(const QString &deviceId)
{
    const auto device = DeviceMgr::Instance()->GetDevice(deviceId);
    const int family = device->getType();
    if (isOwnFamily(family))
        return ownFamilyTypes({});
    return family == DEVICE_FACTORY_CRESK || family == DEVICE_FACTORY_JX ? secondFamilyTypes(*device) : Items();
}

// Blocks the calling thread for the own family. For the second family the device record already
// holds the abilities, so known() gives the full answer.
Items AlarmTypeCatalogue::of(const QString &deviceId)
{
    const auto device = DeviceMgr::Instance()->GetDevice(deviceId);
    return isOwnFamily(device->getType())
               ? ownFamilyTypes(fetchOwnAbilities(deviceId.toStdString(), device->getToken().toStdString()))
               : known(deviceId);
}
