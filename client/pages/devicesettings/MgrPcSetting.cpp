#include "pages/devicesettings/MgrPcSetting.h"

#include "cloudapi/facade/CRestApiInterface.h"
#include "cloudapi/schema/EsdApi.pb.h"
#include "cloudapi/schema/SmbApi.pb.h"
#include "cloudapi/settings/SettingChanges.h"
#include "core/QvDataCore.h"
#include "core/devices/SettingsSaves.h"
#include "core/managers/MgrDevThumbnail.h"
#include "player/DeviceCommands.h"
#include "records/DeviceMgr.h"
#include "restmgr/RequestGuard.h"
#include "video/VideoManager.h"
#include "video/toolbar/CurrentWindow.h"

#include <Tervain/Logger.h>

#include <QCoreApplication>
#include <QDateTime>
#include <QUrl>

#include <utility>

namespace {

void announceNewName(const QString &deviceId, const QString &name)
{
    VideoManager *const wall = VideoManager::Instance();
    if (CurrentWindow().deviceId == deviceId)
        emit wall->signalCurrentDeviceNameChange(name);
    emit QvDataCore::Instance()->signalUpdateDeviceName(deviceId, name);
}

} // namespace

MgrPcSetting::MgrPcSetting() : m_utcOffsetSeconds(QDateTime::currentDateTime().offsetFromUtc())
{
    qRegisterMetaType<QvStatus>("QvStatus");
    qRegisterMetaType<QvBoolean>("QvBoolean");
    qRegisterMetaType<QvInt64>("QvInt64");
    qRegisterMetaType<std::shared_ptr<CAMERA_DETAIL>>();
    initConnect();
}

MgrPcSetting::~MgrPcSetting()
{
    stop();
}

// The device is copied on the emitting thread: by the time the request runs, the operator may have opened another.
template <typename... Args>
void MgrPcSetting::queueRequests(void (MgrPcSetting::*signal)(Args...),
                                 void (MgrPcSetting::*slot)(const Device &, Args...), TokenUse tokenUse)
{
    const auto enqueue = [this, slot, tokenUse](Args... args) {
        const Device device = currentDevice();
        if (device.id.empty() || (tokenUse == TokenRequired && device.token.empty()))
            return;
        const auto save = settingsSaves::begin(QString::fromStdString(device.id));
        const auto run = [this, slot, device, args..., save, guard = RequestGuard()] {
            if (guard.isWanted() && !wasRemoved(device))
                (this->*slot)(device, args...);
        };
        QMetaObject::invokeMethod(this, run, Qt::QueuedConnection);
    };
    connect(this, signal, this, enqueue, Qt::DirectConnection);
}

void MgrPcSetting::initConnect()
{
    using Self = MgrPcSetting;
    queueRequests(&Self::signalModifyCameraTitle, &Self::slotModifyCameraTitle, TokenUnused);
    queueRequests(&Self::signalModifyCameraStatus, &Self::slotModifyCameraStatus);
    queueRequests(&Self::signalModifyTurnoffSchedule, &Self::slotModifyTurnoffSchedule);
    queueRequests(&Self::signalModifyHDStatus, &Self::slotModifyHDStatus);
    queueRequests(&Self::signalModifyCameraSound, &Self::slotModifyCameraSound);
    queueRequests(&Self::signalModifyStatusLight, &Self::slotModifyStatusLight);
    queueRequests(&Self::signalModifyNightVision, &Self::slotModifyNightVision);
    queueRequests(&Self::signalModifyCameraImageRotate, &Self::slotModifyCameraImageRotate);
    queueRequests(&Self::signalModifySoundSensitivity, &Self::slotModifySoundSensitivity);
    queueRequests(&Self::signalModifyMotionSensitivity, &Self::slotModifyMotionSensitivity);
    queueRequests(&Self::signalChangeRecordModel, &Self::slotChangeRecordModel);
    queueRequests(&Self::signalModifyTimeZone, &Self::slotModifyTimeZone);
    queueRequests(&Self::signalFormatSDCard, &Self::slotFormatSDCard);
    queueRequests(&Self::signalRestartDevice, &Self::slotRestartDevice);
    queueRequests(&Self::signalRemoveDevice, &Self::slotDeleteDevice);
    queueRequests(&Self::signalSetPassengerFlowStatus, &Self::slotSetPassengerFlowStatus);
    queueRequests(&Self::signalSetPassengerFlowSchedules, &Self::slotSetPassengerFlowSchedules);
    queueRequests(&Self::signalSetPassengerFlowRegion, &Self::slotSetPassengerFlowRegion);
    queueRequests(&Self::signalGetThumbnail, &Self::slotGetThumbnail);
    queueRequests(&Self::signalGetWifiList, &Self::slotGetWifiList);
    queueRequests(&Self::signalConnectWifi, &Self::slotConnectWifi);
}

void MgrPcSetting::setDevice(const std::string &deviceId, const std::string &channelNo, const std::string &deviceToken)
{
    const std::lock_guard lock(m_mutex);
    m_device = {deviceId, channelNo, deviceToken, m_device.selection + 1};
}

std::string MgrPcSetting::getDeviceId() const
{
    return currentDevice().id;
}

MgrPcSetting::Device MgrPcSetting::currentDevice() const
{
    const std::lock_guard lock(m_mutex);
    return m_device;
}

// A device that is selected after its removal has been added again.
bool MgrPcSetting::wasRemoved(const Device &device) const
{
    const auto removal = m_removals.find(device.id);
    return removal != m_removals.end() && device.selection <= removal->second;
}

void MgrPcSetting::slotModifyCameraTitle(const Device &device, QString aTitle)
{
    const RequestGuard guard;
    iot::api::UpdateDeviceNameReq request;
    request.set_deviceid(device.id);
    request.set_devicename(QUrl::toPercentEncoding(aTitle).toStdString());
    iot::api::UpdateDeviceNameResp reply;
    const QvStatus status = CRestApiInterface::Instance()->UpdateDeviceName(request, reply);

    const QString id = QString::fromStdString(device.id);
    if (status == 0 && guard.ifWanted([&] { DeviceMgr::Instance()->GetDevice(id)->setDeviceName(aTitle.toUtf8()); }))
        QMetaObject::invokeMethod(qApp, [id, aTitle] { announceNewName(id, aTitle); });
    emit signalFinishChangeSetting(status);
}

void MgrPcSetting::slotModifyCameraStatus(const Device &device, QvBoolean aStatus)
{
    const QvStatus status = qv::ModifyCurrentSettingCameraStatus(device.id, device.channelNo, device.token, aStatus);
    Log::info("MgrPcSetting::slotModifyCameraStatus", "===settings===ModifyCurrentSettingCameraStatus,ret:{}", status);
    emit signalFinishChangeSetting(status);
}

void MgrPcSetting::slotModifyTurnoffSchedule(const Device &device, qv::TURNOFF_SCHEDULE_SETTING aScheduleSetting)
{
    emit signalFinishChangeSetting(
        qv::ModifyCurrentSettingClosePlan(device.id, device.channelNo, device.token, aScheduleSetting));
}

void MgrPcSetting::slotModifyHDStatus(const Device &device, QvBoolean aOpen)
{
    const QvStatus status = qv::ModifyCurrentSettingHDVideo(device.id, device.channelNo, device.token, aOpen);
    emit signalFinishChangeSetting(status);
    if (status == 0) {
        QMetaObject::invokeMethod(qApp, [id = QString::fromStdString(device.id), aOpen] {
            VideoManager::Instance()->updateDeviceHdStatus(id, aOpen != 0);
        });
    }
}

void MgrPcSetting::slotModifyCameraSound(const Device &device, QvBoolean aOpen)
{
    emit signalFinishChangeSetting(
        qv::ModifyCurrentSettingCameraSound(device.id, device.channelNo, device.token, aOpen));
}

void MgrPcSetting::slotModifyStatusLight(const Device &device, QvBoolean aOpen)
{
    emit signalFinishChangeSetting(
        qv::ModifyCurrentSettingStatusLight(device.id, device.channelNo, device.token, aOpen));
}

void MgrPcSetting::slotModifyNightVision(const Device &device, qv::NIGHT_VISION_STATUS aStatus)
{
    emit signalFinishChangeSetting(
        qv::ModifyCurrentSettingNightVision(device.id, device.channelNo, device.token, aStatus));
}

void MgrPcSetting::slotModifyCameraImageRotate(const Device &device, QvBoolean aOpen)
{
    emit signalFinishChangeSetting(
        qv::ModifyCurrentSettingImageRotate(device.id, device.channelNo, device.token, aOpen ? 180 : 0));
}

void MgrPcSetting::slotModifySoundSensitivity(const Device &device, QvUInt32 aSensitivity)
{
    emit signalFinishChangeSetting(
        qv::ModifyCurrentSettingSoundSensitivity(device.id, device.channelNo, device.token, aSensitivity));
}

void MgrPcSetting::slotModifyMotionSensitivity(const Device &device, QvUInt32 aSensitivity)
{
    emit signalFinishChangeSetting(
        qv::ModifyCurrentSettingMotionSensitivity(device.id, device.channelNo, device.token, aSensitivity));
}

void MgrPcSetting::slotChangeRecordModel(const Device &device, int nModel)
{
    emit signalFinishChangeSetting(
        qv::ModifyCurrentSettingSDRecordMode(device.id, device.channelNo, device.token, nModel));
}

void MgrPcSetting::slotModifyTimeZone(const Device &device, std::string strTimeZone)
{
    emit signalFinishChangeSetting(
        qv::ModifyCurrentSettingTimeZone(device.id, device.channelNo, device.token, strTimeZone));
}

void MgrPcSetting::slotRestartDevice(const Device &device)
{
    iot::api::RebootDeviceReq request;
    request.set_deviceid(device.id);
    request.set_token(device.token);
    iot::api::RebootDeviceResp reply;
    emit signalFinishReboot(CRestApiInterface::Instance()->RebootDevice(request, reply));
}

void MgrPcSetting::slotDeleteDevice(const Device &device)
{
    // No further request for the device is accepted while it is being removed.
    std::unique_lock lock(m_mutex);
    const bool wasShown = m_device.id == device.id;
    const quint64 selection = m_device.selection;
    if (wasShown)
        m_device.id.clear();
    lock.unlock();

    iot::api::DeviceUnregistReq request;
    request.set_deviceid(device.id);
    request.set_token(device.token);
    iot::api::DeviceUnregistResp reply;
    const QvStatus status = CRestApiInterface::Instance()->DeviceUnregist(request, reply);

    lock.lock();
    const bool isShown = m_device.id == device.id || (wasShown && m_device.selection == selection);
    if (isShown)
        m_device.id = status == 0 ? std::string() : device.id;
    if (status == 0)
        m_removals[device.id] = m_device.selection;
    lock.unlock();

    emit signalFinishDelete(status);
    if (status == 0 && isShown)
        emit signalDeviceDelete();
}

void MgrPcSetting::notePassengerFlowStatus(QvStatus status)
{
    if (m_passengerFlowStatus == 0)
        m_passengerFlowStatus = status;
}

void MgrPcSetting::slotSetPassengerFlowStatus(const Device &device, bool bOn)
{
    constexpr int on = 0, offByHand = 1;
    notePassengerFlowStatus(
        qv::ModifyCurrentSettingPersonStatus(device.id, device.channelNo, device.token, bOn ? on : offByHand));
}

void MgrPcSetting::slotSetPassengerFlowSchedules(const Device &device, QvInt64 startTime, QvInt64 endTime)
{
    notePassengerFlowStatus(
        qv::ModifyCurrentSettingPersonSchedules(device.id, device.channelNo, device.token, startTime, endTime));
}

void MgrPcSetting::slotSetPassengerFlowRegion(const Device &device, int x, int y, int width, int height)
{
    qv::PERSON_REGION region;
    region.x = x;
    region.y = y;
    region.width = width;
    region.height = height;
    notePassengerFlowStatus(qv::ModifyCurrentSettingPersonRegion(device.id, device.channelNo, device.token, region));
    emit signalPassengerFlowSettingResult(std::exchange(m_passengerFlowStatus, 0));
}

void MgrPcSetting::slotGetThumbnail(const Device &device)
{
    if (MgrDevThumbnail *const thumbnails = QvDataCore::Instance()->GetMgrDevThumbnail())
        thumbnails->RequestThumbnail(QString::fromStdString(device.id));
}

void MgrPcSetting::slotGetWifiList(const Device &device)
{
    qv::Api_GetWifiList(device.id.c_str());
}

void MgrPcSetting::slotConnectWifi(const Device &device, std::string aBssid, std::string aEncryption, std::string aSsid,
                                   std::string aKey)
{
    qv::Api_ConnectWifi(device.id.c_str(), aBssid.c_str(), aEncryption.c_str(), aSsid.c_str(), aKey.c_str());
}
