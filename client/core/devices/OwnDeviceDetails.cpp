#include "core/devices/OwnDeviceDetails.h"

#include "cloudapi/facade/CRestApiInterface.h"
#include "cloudapi/facade/TokenStore.h"
#include "cloudapi/schema/EsdApi.pb.h"
#include "cloudapi/schema/GatewayApi.pb.h"
#include "cloudapi/transport/ReplyStatus.h"
#include "core/devices/DeviceStatusHelper.h"
#include "core/devices/DeviceToken.h"
#include "core/devices/OsdText.h"
#include "core/requests/CameraLookup.h"
#include "globals/SettingModes.h"
#include "records/DeviceInfo.h"
#include "restmgr/tools/Background.h"

#include <Pennock/TextField.h>
#include <Tervain/Logger.h>

#include <QRegularExpression>
#include <QTimeZone>

namespace {

using iot::api::DeviceListItem;

// Bits of "FEATURE".
constexpr int panAndTilt = 0x10;
constexpr int withoutTalk = 0x200 | 0x2000;

constexpr int lastStatusWithStorage = 2; // of "serviceStatus"

constexpr int qualityHd = 1;
constexpr int quality4k = 2;

int numberIn(const std::string &text)
{
    return QByteArray::fromStdString(text).toInt();
}

// The line with id 0 is the camera's caption.
QString captionOf(const DeviceListItem &item)
{
    for (const iot::bms::CustomOsdItem &line : item.settingvalues().customosd().osd()) {
        if (line.id() == 0)
            return osdText(line.name());
    }
    return {};
}

void readAbilities(const DeviceListItem &item, QvDeviceAbilities &abilities)
{
    const iot::api::SupportValues &supports = item.supportvalues();
    const int features = item.devcomment().feature();
    abilities.ptz = (features & panAndTilt) != 0;
    abilities.talk = (features & withoutTalk) == 0;
    abilities.fullDuplexTalk = supports.fullduplextalk() == "1";
    abilities.newP2p = supports.newp2p() == "1";
    abilities.support4k = supports.support4k();
    abilities.supportZoom = supports.supportzoom();
    abilities.supportFocus = supports.supportfocus();
    abilities.ebikeDetect = supports.supportebikedetectalarm();
    if (supports.has_bsdplaybackbyrelay())
        abilities.hasSdPlaybackPolicy = supports.bsdplaybackbyrelay();
}

// The text begins with the zone's id, as in "Asia/Tokyo JST-9". Not valid for an unknown zone.
QTimeZone timeZoneIn(const std::string &text)
{
    const auto id = QByteArray::fromStdString(text.substr(0, text.find(' ')));
    if (id.isEmpty() || id.contains('.')) // QTimeZone would take the computer's zone, or a file elsewhere
        return {};
    return QTimeZone(id);
}

void readDetail(const DeviceListItem &item, bool canTalk, QvDeviceDetailInfo &detail)
{
    const iot::api::SettingValues &settings = item.settingvalues();
    detail.cloudStorageDays = numberIn(item.servicestatus()) > lastStatusWithStorage ? 0 : numberIn(item.idvrdays());
    if (item.region().size() < sizeof detail.cloudHost) // a host name that is cut off would name another host
        setText(detail.cloudHost, QByteArray::fromStdString(item.region()));
    if (const QTimeZone zone = timeZoneIn(item.timezone()); zone.isValid())
        detail.timeZone = zone;
    const auto audio = QRegularExpression("audio=([0-9])").match(QString::fromStdString(settings.description()));
    if (canTalk && audio.hasMatch())
        detail.talkAudioMode = audio.captured(1).toInt();
    if (settings.has_sdplaybackbyrelaypolicy())
        detail.sdPlaybackPolicy = settings.sdplaybackbyrelaypolicy();
    if (settings.has_liveplayp2prelaypolicy())
        detail.livePolicy = settings.liveplayp2prelaypolicy();
}

// `status` becomes that of the last request.
int queryDetails(const QString &deviceId, DeviceInfo &device, const std::function<void()> &onToken, int &status)
{
    const DeviceTokenResult tokenResult = fetchDeviceToken(deviceId, device);
    status = tokenResult.status;
    if (!tokenResult.token)
        return status != 0 ? DeviceStatusHelper::QueryFailed : DeviceStatusHelper::NoDeviceData;
    if (onToken)
        onToken();

    const std::string id = deviceId.toStdString();
    iot::api::DeviceListByUserIdReq request;
    request.set_deviceid(id);
    request.set_oemcode(qv::GetPkByDeviceId(id.c_str()));
    request.set_token(*tokenResult.token);
    iot::api::DeviceListByUserIdResp reply;
    status = CRestApiInterface::Instance()->DeviceListByUserId(request, reply);
    if (status != 0) {
        Log::error("DeviceStatusHelper::getDeviceDetailInfo", "{} ServiceDeviceDeviceList fail,status:{}", __LINE__,
                   status);
        return DeviceStatusHelper::QueryFailed;
    }
    if (reply.devicelist().empty())
        return DeviceStatusHelper::NoDeviceData;

    const DeviceListItem &item = reply.devicelist(0);
    device.customOsdText = captionOf(item);
    Qv_DEVICE_INFO record = device.GetDeviceInfo();
    readAbilities(item, record.abilities);
    readDetail(item, record.abilities.talk, record.detail);
    device.setDetail(record.detail, record.abilities);

    const int quality = item.settingvalues().videoquality();
    device.videoQuality = quality == quality4k && !record.abilities.support4k ? qualityHd : quality;

    const bool isOnline = item.onlinestatus() == "available";
    const int mode = settingModeNumber(item.devicestatus());
    device.onlineStatus = isOnline;
    device.deviceStatus = mode;
    return isOnline && mode == settingModeNumber("On") ? DeviceStatusHelper::Usable : DeviceStatusHelper::NotUsable;
}

} // namespace

int refreshOwnDevice(const QString &deviceId, DeviceInfo &device, OwnDeviceRefresh &refresh)
{
    const QString shareId = device.getShareId();
    int status = 0;
    const int result = queryDetails(deviceId, device, refresh.onToken, status);
    refresh.hasResponse = isResponse(status);
    const bool hasNoDetails = result == DeviceStatusHelper::QueryFailed || result == DeviceStatusHelper::NoDeviceData;
    if (!hasNoDetails || status == iot::NotSent || shareId.isEmpty())
        return result;
    // A camera that was removed from the organisation and added again has another share, and other numbers.
    lookUpCamera(deviceId, device.getBranchId(), device.type);
    return device.getShareId() == shareId ? result : queryDetails(deviceId, device, refresh.onToken, status);
}
