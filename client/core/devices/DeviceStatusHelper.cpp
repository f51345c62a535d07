#include "core/devices/DeviceStatusHelper.h"

#include "cloudapi/facade/CRestApiInterface.h"
#include "cloudapi/schema/GBApi.pb.h"
#include "core/devices/DeviceToken.h"
#include "core/devices/JxDeviceState.h"
#include "core/devices/OwnDeviceDetails.h"
#include "core/upcalls/PlayerModule.h"
#include "globals/LogExcerpt.h"
#include "records/DeviceMgr.h"
#include "records/JxDeviceAbilitySet.h"
#include "records/JxDeviceConfig.h"
#include "restmgr/JxNetManager.h"
#include "restmgr/RequestGuard.h"

#include <Brannock/RequestTimeLimit.h>
#include <Tervain/Logger.h>

#include <QDeadlineTimer>

using namespace std::chrono_literals;

namespace {

constexpr int failedPlayState = 8;
constexpr int switchedOn = 1; // of g_settingModeMap

// Afterwards a device's zone may have changed to or from summer time.
constexpr std::chrono::milliseconds longestZoneAge = 12h;

constexpr std::chrono::milliseconds longestUsableAge = 1h;

bool hasDetails(const DeviceInfo &device, std::chrono::milliseconds longestAge)
{
    return device.GetDeviceInfoPtr()->detailValid &&
           QDeadlineTimer::current().deadline() - device.detailTime < longestAge.count();
}

int refreshNationalStandardDevice(const QString &deviceId, DeviceInfo &device)
{
    iot::gb::GBDeviceStatusReq request;
    request.mutable_data()->set_accessid(deviceId.toStdString());
    iot::gb::GBDeviceStatusResp reply;
    if (CRestApiInterface::Instance()->GBDeviceStatus(request, reply) != 0)
        return DeviceStatusHelper::QueryFailed;
    if (reply.data().status() != "OK")
        return DeviceStatusHelper::NoDeviceData;
    const bool isOnline = reply.data().online() == "ONLINE";
    device.onlineStatus = isOnline;
    device.deviceStatus = switchedOn;
    if (!isOnline)
        return DeviceStatusHelper::NotUsable;
    // It plays without a token, but its settings need one. They fetch it themselves if this takes too long.
    const RequestTimeLimit limit(device.getToken().isEmpty() ? 5s : 1s);
    fetchDeviceToken(deviceId, device);
    return DeviceStatusHelper::Usable;
}

// Returns whether the service says that the device is asleep.
bool refreshJxOnlineState(const QString &deviceId, DeviceInfo &device)
{
    QJsonObject states;
    JxNetManager::Instance()->fetchDevicesStatusByRegion({deviceId}, states);
    return states.contains(deviceId) && storeJxState(states[deviceId].toString(), device);
}

int reasonOf(int serviceCode)
{
    switch (serviceCode) {
    case 3006:
    case 5100002:
    case 5100006:
        return DeviceStatusHelper::Offline;
    case 3007:
        return DeviceStatusHelper::NotPlayable;
    default:
        return DeviceStatusHelper::NoLiveAddress;
    }
}

} // namespace

int DeviceStatusHelper::getDeviceDetailInfo(QString deviceId)
{
    const QSharedPointer<DeviceInfo> device = DeviceMgr::Instance()->GetDevice(deviceId);
    const int result = refreshByFamily(deviceId, *device);
    if (result == Usable)
        return Usable;
    if (!device->isOnline())
        return m_failureReason = Offline;
    // After a failed query the mode is an old one, or none yet, and the camera is worth another try.
    const bool isSwitchedOff = device->type == DEVICE_FACTORY_OWN && device->deviceStatus != switchedOn;
    const bool isAsleep = device->type == DEVICE_FACTORY_JX && device->sleepStatus;
    if (result == NotUsable && (isSwitchedOff || isAsleep))
        return m_failureReason = NotPlayable;
    return result;
}

bool DeviceStatusHelper::wasUsable(const DeviceInfo &device)
{
    return device.type == DEVICE_FACTORY_OWN && device.isOnline() && device.deviceStatus == switchedOn &&
           hasDetails(device, longestUsableAge);
}

void DeviceStatusHelper::readMissingDetails(const QString &deviceId)
{
    const QSharedPointer<DeviceInfo> device = DeviceMgr::Instance()->GetDevice(deviceId);
    if (device->type != DEVICE_FACTORY_OWN || hasDetails(*device, longestZoneAge))
        return;
    const RequestTimeLimit limit(std::chrono::seconds(3));
    DeviceStatusHelper().getDeviceDetailInfo(deviceId);
}

int DeviceStatusHelper::refreshByFamily(const QString &deviceId, DeviceInfo &device)
{
    m_hasResponse = false;
    if (deviceId.isEmpty())
        return QueryFailed;
    if (!playermodule::isConnectedToInternet())
        return NoInternet;
    switch (device.type) {
    case DEVICE_FACTORY_OWN: {
        OwnDeviceRefresh refresh{m_onToken};
        const int result = refreshOwnDevice(deviceId, device, refresh);
        m_hasResponse = refresh.hasResponse;
        return result;
    }
    case DEVICE_FACTORY_GB:
        return m_skipRemoteQuery ? Usable : refreshNationalStandardDevice(deviceId, device);
    case DEVICE_FACTORY_CRESK:
        return Usable;
    case DEVICE_FACTORY_JX:
        return m_skipRemoteQuery ? Usable : refreshJxDevice(deviceId, device);
    default:
        return NotUsable;
    }
}

int DeviceStatusHelper::refreshJxDevice(const QString &deviceId, DeviceInfo &device)
{
    const RequestGuard guard;
    m_videoUrl.clear();
    JxNetManager::Instance()->fetchCameraCurrentRegions({deviceId});
    const bool isAsleep = guard.isWanted() && refreshJxOnlineState(deviceId, device);
    if (guard.isWanted())
        readJxSettings(deviceId, device);
    if (!guard.isWanted())
        return NotUsable;

    const int result = fetchVideoUrl(device.serialNo.isEmpty() ? deviceId : device.getSerialNo(), device);
    if (result == Usable)
        return Usable;
    m_failureReason = result;
    device.sleepStatus = isAsleep || result == NotPlayable;
    return NotUsable;
}

int DeviceStatusHelper::fetchVideoUrl(const QString &macId, DeviceInfo &device)
{
    const char function[] = "DeviceStatusHelper::fetchVideoUrl";
    JxNetManager *const manager = JxNetManager::Instance();
    QString address; // after a failure it may hold the service's message
    int timeout = 0;
    if (const int code = manager->fetchLiveAddress(macId, address, timeout); code != 0) {
        Log::info(function, "fetchLiveAddress error!, deviceID:{}, ret:{}, strVideoUrl:{}", macId.toStdString(), code,
                  address.toStdString());
        return reasonOf(code);
    }
    device.onlineStatus = 1; // even if it has just been woken up, or its state could not be queried
    device.sleepStatus = 0;
    Log::info(function, "fetchLiveAddress url:{}", withoutQuery(address));
    m_videoUrl = manager->getPlaybackUrl(address, macId);
    Log::info(function, "flvLiveAddressFrom url:{}", withoutQuery(m_videoUrl));
    return Usable;
}

void DeviceStatusHelper::readJxSettings(const QString &deviceId, DeviceInfo &device)
{
    const RequestGuard guard;
    JxDeviceAbilitySet abilities; // the session keeps them for the toolbar
    const bool hasAbilities = JxNetManager::Instance()->fetchDeviceCapability(deviceId, &abilities) == 0;
    if (!guard.isWanted())
        return;
    if (hasAbilities) // their query before the first start may have failed
        device.ptzSupported = abilities.ptz;

    JxDeviceConfig config;
    if (JxNetManager::Instance()->getDeviceConfigInfo(deviceId, &config) != 0 || config.channels.empty())
        return;
    const auto &encoding = config.channels.front()->videoEncoding;
    if (encoding && !encoding->quality.isEmpty())
        m_videoQuality = encoding->qualityCode();
}

int DeviceStatusHelper::refreshJxVideoUrl(QString deviceId)
{
    const QSharedPointer<DeviceInfo> device = DeviceMgr::Instance()->GetDevice(deviceId);
    m_videoUrl.clear();
    const int result = fetchVideoUrl(deviceId, *device);
    if (result == Offline)
        device->onlineStatus = 0;
    else if (result == NotPlayable)
        device->sleepStatus = 1;
    return result;
}

void DeviceStatusHelper::getStatus(int &kind, QVariant &value) const
{
    kind = failedPlayState;
    value = m_failureReason;
}
