#include "pages/devicesettings/MgrPcSetting.h"

#include "cloudapi/facade/CRestApiInterface.h"
#include "cloudapi/facade/TokenStore.h"
#include "cloudapi/schema/EsdApi.pb.h"
#include "cloudapi/schema/SmbApi.pb.h"
#include "cloudapi/schema/UpdateApi.pb.h"
#include "core/devices/DeviceToken.h"
#include "player/DeviceCommands.h"
#include "player/PlayerFacade.h"
#include "records/DeviceMgr.h"
#include "restmgr/JxNetManager.h"
#include "restmgr/RequestGuard.h"
#include "restmgr/tools/Background.h"
#include "restmgr/tools/SideBySide.h"
#include "streams/ZdrSessionManager.h"
#include "streams/messages/QvAppMessage.h"

#include <Brannock/JoinedRequests.h>
#include <Tervain/Logger.h>

#include <QCoreApplication>
#include <QTimer>

// What the manager reads from a camera: its details, its settings and the state of its memory card.

using namespace std::chrono_literals;

namespace {

constexpr auto formatCheckInterval = 5s;

QSharedPointer<DeviceInfo> recordOf(const std::string &deviceId)
{
    return DeviceMgr::Instance()->GetDevice(QString::fromStdString(deviceId));
}

// The video platform manages these. They have no settings document.
bool isPlatformDevice(int family)
{
    return family == DEVICE_FACTORY_CRESK || family == DEVICE_FACTORY_JX || isSensor(family);
}

void fetchVersions(const std::string &deviceId, CAMERA_DETAIL &detail)
{
    iot::api::CameraInfoV2Req request;
    request.add_cameras()->set_cameraid(deviceId);
    iot::api::CameraInfoV2Resp reply;
    if (CRestApiInterface::Instance()->GetCameraVersion(request, reply) != 0 || reply.datalist().empty())
        return;
    const auto &versions = reply.datalist(0).updateinfo();
    detail.firmwareVersion = QString::fromStdString(versions.currentfirmwareversion());
    detail.appVersion = QString::fromStdString(versions.currentcameraappversion());
}

QString withColons(QString macAddress)
{
    for (int position = 10; position > 0; position -= 2) {
        if (position < macAddress.size())
            macAddress.insert(position, ':');
    }
    return macAddress;
}

bool isNearlyEmpty(const qv::SDCARD_INFO &card)
{
    return card.totalSize > 0 && card.freeSize >= card.totalSize / 10 * 9;
}

struct CardReply
{
    QvStatus status = -1;
    qv::SDCARD_INFO card = {};
};

CardReply sendCardQuery(const std::string &deviceId)
{
    const char *const function = "MgrPcSetting::_GetSdCardInfo";
    if (deviceId.empty()) {
        Log::error(function, "Device id empty");
        return {};
    }
    const auto record = recordOf(deviceId);
    if (record->getToken().isEmpty()) {
        if (const QvStatus status = fetchDeviceToken(QString::fromStdString(deviceId), *record).status; status != 0) {
            Log::error(function, "{} GetDeviceInfo fail,status:{}", __LINE__, status);
            return {status};
        }
    }
    const Qv_DEVICE_INFO playerRecord = record->GetDeviceInfo();
    CardReply reply;
    reply.status = qv::Api_GetSDCardInfo(&playerRecord, &reply.card);
    // Players have connections of their own, so nobody else would close the one that the query has opened.
    qv::RemoveSession(ZdrSessionManager::KeyOf(playerRecord).c_str());
    return reply;
}

// A second query at the same time would lose its connection at the end of the first one.
CardReply queryCard(const std::string &deviceId)
{
    static JoinedRequests<CardReply> queries;
    return queries.get(deviceId, [&] { return sendCardQuery(deviceId); }).value_or(CardReply());
}

} // namespace

void MgrPcSetting::GetCameraDetail(const std::function<void()> &useToken)
{
    const Device device = currentDevice();
    const std::string &id = device.id;
    if (id.empty())
        return;
    const auto record = recordOf(id);
    if (isPlatformDevice(record->getType())) {
        QJsonObject fullInfo;
        const QvStatus status = JxNetManager::Instance()->getDeviceFullInfo(QString::fromStdString(id), &fullInfo);
        if (isCurrent(device))
            emit signalJxFinishGetCameraDetail(status, fullInfo);
        return;
    }

    const RequestGuard guard;
    const auto detail = std::make_shared<CAMERA_DETAIL>();
    detail->macAddress = withColons(QString::fromStdString(id).split("xxS_").value(1));
    QvStatus status = -1;
    std::atomic<int> missingParts{2};
    const auto finishPart = [&] {
        if (--missingParts == 0 && isCurrent(device))
            emit signalFinishGetCameraDetail(status, detail);
    };
    const auto fetchVersionPart = [&] {
        fetchVersions(id, *detail);
        finishPart();
        return true;
    };
    const auto fetchInfoPart = [&] {
        iot::api::GetDeviceInfoReq request;
        request.set_deviceid(id);
        iot::api::GetDeviceInfoResp reply;
        status = CRestApiInterface::Instance()->GetDeviceInfo(request, reply);
        if (status != 0 || reply.data().empty())
            return finishPart(), true;
        const iot::api::DeviceListItem &item = reply.data(0);
        detail->cameraType = QString::fromStdString(item.devicetype());
        detail->deviceId = QString::fromStdString(item.serialnumber());
        keepOnlineState(id, item.onlinestatus() == "1" || item.onlinestatus() == "available");
        finishPart();
        adoptDeviceToken(id, item, *record, guard);
        if (useToken && guard.isWanted())
            useToken();
        return true;
    };
    requestSideBySide(guard, {fetchVersionPart, fetchInfoPart});
}

// False, too, when the same camera has been selected again.
bool MgrPcSetting::isCurrent(const Device &device) const
{
    return currentDevice().selection == device.selection;
}

void MgrPcSetting::keepOnlineState(const std::string &deviceId, bool isOnline)
{
    const std::lock_guard lock(m_mutex);
    if (m_device.id == deviceId)
        m_isOnline = isOnline;
}

void MgrPcSetting::_GetSdCardInfo()
{
    std::unique_lock lock(m_mutex);
    const std::string id = m_device.id;
    const bool isOnline = m_isOnline;
    lock.unlock();

    const auto [status, card] = isOnline ? queryCard(id) : CardReply();
    if (getDeviceId() == id)
        emit signalGetSdCardInfo(status, card.freeSize, card.totalSize, card.writable);
}

bool MgrPcSetting::GetCurrentSetting(std::shared_ptr<qv::DEVICE_CURRENT_SETTING_NEEDED> &settings)
{
    const Device device = currentDevice();
    if (device.id.empty() || isPlatformDevice(recordOf(device.id)->getType()))
        return false;
    emit signalStartGetSdCardInfo();
    runInBackground([this] { _GetSdCardInfo(); });

    // The title among the settings is read from this cache.
    qv::CacheDeviceName(device.id.c_str(), recordOf(device.id)->getDeviceName().toUtf8());
    iot::api::DeviceSettingReq request;
    request.set_deviceid(device.id);
    request.set_channelno(device.channelNo);
    request.set_token(device.token);
    settings = std::make_shared<qv::DEVICE_CURRENT_SETTING_NEEDED>();
    return qv::ServiceProfileAppGetCurrentSettingStruct(request, *settings) == 0;
}

// Whether a camera carries out a command is known only from the message with which it replies.
void MgrPcSetting::listenForFormatReplies()
{
    if (std::exchange(m_isListening, true))
        return;
    const auto onReply = [](int response, const char *deviceId, const char *, int, int subRequest, std::int64_t,
                            void *) {
        if (subRequest != appmessage::FormatCard)
            return;
        const FormatReply reply = response == 0 ? FormatReply::Accepted : FormatReply::Refused;
        QMetaObject::invokeMethod(qApp, [id = std::string(deviceId), reply] {
            MgrPcSetting *const manager = Instance();
            const std::lock_guard lock(manager->m_mutex);
            manager->m_formatReplies[id] = reply;
        });
    };
    qv::AddXmppResponseListener(onReply, nullptr);
}

MgrPcSetting::FormatReply MgrPcSetting::formatReplyOf(const std::string &deviceId) const
{
    const std::lock_guard lock(m_mutex);
    const auto reply = m_formatReplies.find(deviceId);
    return reply == m_formatReplies.end() ? FormatReply::None : reply->second;
}

void MgrPcSetting::slotFormatSDCard(const Device &device)
{
    if (m_formatting.count(device.id) > 0) { // the operator has left the page meanwhile
        emit signalStartWaitting();
        return;
    }
    listenForFormatReplies();
    std::unique_lock lock(m_mutex);
    m_formatReplies.erase(device.id);
    lock.unlock();
    if (const QvStatus status = qv::Api_FormatSDCard(device.id.c_str()); status != 0) {
        emit signalFinishChangeSetting(status);
        return;
    }
    m_formatting.insert(device.id);
    emit signalStartWaitting();
    awaitEndOfFormat(device.id, QDeadlineTimer(longestFormat));
}

// A camera does not report the end of a format, but its card can be queried again afterwards.
void MgrPcSetting::awaitEndOfFormat(const std::string &deviceId, QDeadlineTimer deadline)
{
    QTimer::singleShot(formatCheckInterval, this, [this, deviceId, deadline, guard = RequestGuard()] {
        if (!guard.isWanted()) {
            m_formatting.erase(deviceId);
            return;
        }
        if (formatReplyOf(deviceId) == FormatReply::Refused) {
            endFormat(deviceId, -1);
        } else if (const auto [status, card] = queryCard(deviceId); status == 0) {
            if (getDeviceId() == deviceId)
                emit signalGetSdCardInfo(status, card.freeSize, card.totalSize, card.writable);
            // A camera that was away for a moment has not received the command, and its card is as full as before.
            const bool isFormatted = formatReplyOf(deviceId) == FormatReply::Accepted || isNearlyEmpty(card);
            endFormat(deviceId, isFormatted ? 0 : -1);
        } else if (deadline.hasExpired()) {
            endFormat(deviceId, -1);
        } else {
            awaitEndOfFormat(deviceId, deadline);
        }
    });
}

void MgrPcSetting::endFormat(const std::string &deviceId, int result)
{
    m_formatting.erase(deviceId);
    // The page waits for the selected device, and would take this for its end.
    if (m_formatting.count(getDeviceId()) == 0)
        emit signalFormatSdCardEnd(result);
}
