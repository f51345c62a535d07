#include "core/QvCore.h"

#include "cloudapi/facade/CRestApiInterface.h"
#include "cloudapi/facade/TokenStore.h"
#include "cloudapi/schema/BmsDeviceApi.pb.h"
#include "core/QvDataCore.h"
#include "core/queue/UsageRecording.h"
#include "core/upcalls/PlayerModule.h"
#include "core/upcalls/VideoWall.h"
#include "globals/UsageEvents.h"
#include "globals/VideoTypes.h"
#include "records/DeviceMgr.h"
#include "records/JsonValues.h"
#include "records/JxPermissionsManager.h"
#include "restmgr/BmsNetClient.h"
#include "restmgr/JxHttpData.h"
#include "restmgr/JxNetManager.h"
#include "restmgr/RequestGuard.h"
#include "restmgr/tools/Background.h"
#include "restmgr/tools/SideBySide.h"

#include <Brannock/AbortableRequests.h>
#include <Brannock/H5Url.h>
#include <Pennock/Pennock.h>
#include <Pennock/TextField.h>
#include <PlatformOs/Threads.h>
#include <Quenby/Quenby.h>
#include <Tervain/Logger.h>

#include <QThreadPool>

#include <future>
#include <utility>

namespace {

constexpr std::chrono::seconds longestSignOut{1};

QThreadPool &signOuts()
{
    static auto *const threads = new QThreadPool; // never destroyed, since a request may still wait for a response
    return *threads;
}

} // namespace

QvCore::QvCore()
{
    qRegisterMetaType<RecordDownInfo>("RecordDownInfo");
    qRegisterMetaType<std::string>("std::string");
}

void QvCore::Initialize()
{
    playermodule::startConnectivityMonitor();
    videowall::create();
    connect(this, &QvCore::signalCompleted, this, &QvCore::markTaskCompleted, Qt::UniqueConnection);
}

// Before every step of a shut-down that could wait for a service.
void QvCore::UnIntialize()
{
    AbortableRequests::abortAll();
}

int QvCore::CheckNetworkConnected()
{
    if (playermodule::isConnectedToInternet())
        return 1;
    emit signalShowNetworkNotConnect();
    return 0;
}

void QvCore::RequestLogout(bool serverLogout)
{
    Log::info("QvCore::RequestLogout", "at the service too: {}", serverLogout);
    tryViewExpired = false;
    videowall::stopEverything();
    if (serverLogout)
        LogoutBms();
    QvDataCore::Instance()->RequestLogout();
    emit signalLogout();

    // Not before the signal: its receivers still need the user's data.
    JxHttpData::Instance()->clear();
    JxPermissionsManager::Instance()->Reset();
    qv::QvSetBmsUserInfos({}, {}, {});
    Quenby *bridge = JsBridgeInst();
    bridge->loginResp.clear();
    bridge->loginData = bridge->clientInfoData = {};
    QvDataCore::Instance()->ClearSessionData();
    clearWatchStatistics();
}

void QvCore::LogoutBms()
{
    CRestApiInterface *const service = CRestApiInterface::Instance();
    if (service->GetUserToken().empty())
        return; // nobody has signed in
    // The operator waits a second at most, while a slow service still gets the request.
    const auto isOver = std::make_shared<std::promise<void>>();
    signOuts().start([service, isOver] {
        os::prepareThread("sign-out");
        iot::bms::CommonResp ignored;
        service->LogoutBms(ignored);
        isOver->set_value();
    });
    isOver->get_future().wait_for(longestSignOut);
}

void QvCore::RefreshFeatureFlags()
{
    loadUntilDone([this] { return refreshPlatformFlags(); });

    const RequestGuard guard;
    const auto refresh = [this] { return refreshOrganisationFlags(); };
    if (!refresh())
        retryInBackground(guard, refresh);
}

bool QvCore::refreshOrganisationFlags()
{
    const RequestGuard guard;
    QvDataCore *const data = QvDataCore::Instance();
    bool areAlarmsKnown = false, areFeaturesKnown = false;
    const auto refreshAlarms = [&] {
        QJsonObject reply;
        BmsNetClient::alarmIsShow(reply);
        const int status = reply.isEmpty() ? -1 : GetJsonInt(reply, "code");
        if (status == 0) {
            const bool hasAlarms = reply.value("data") == 1;
            guard.ifWanted([&] { data->user.hasOfflineAlarms = hasAlarms; });
            data->Deliver(guard, [=] { emit signalShowAlarm(hasAlarms); });
        }
        areAlarmsKnown = isResponse(status);
    };
    const auto refreshFeatures = [&] {
        areFeaturesKnown = isResponse(BmsNetClient::fetchGrayscaleInfoPath(data->GetManagerOrgId()));
    };
    runSideBySide(guard, {refreshAlarms, refreshFeatures});
    return areAlarmsKnown && areFeaturesKnown;
}

bool QvCore::refreshPlatformFlags()
{
    const RequestGuard guard;
    QvDataCore *const data = QvDataCore::Instance();
    JxNetManager *const platform = JxNetManager::Instance();

    int checkResult = 0;
    QString approvedName, latestName;
    bool hasNameResponse = false;
    if (platform->fetchContentInfo(checkResult, approvedName, latestName, &hasNameResponse) == 0)
        data->Deliver(guard, [=] { emit signalchangeAppName(approvedName); });
    if (!guard.isWanted())
        return false;

    bool mayBroadcast = false, hasBroadcastResponse = false;
    platform->checkBroadcast(JxHttpData::Instance()->m_phone, mayBroadcast, &hasBroadcastResponse);
    if (hasBroadcastResponse)
        data->Deliver(guard, [=] { emit signalHalveskPermission(mayBroadcast); });
    return hasNameResponse && hasBroadcastResponse;
}

void QvCore::AddLiveDeviceList(const QString &deviceId)
{
    addWatchedDevice(m_liveSerialNos, deviceId, g_usageEvents.pc_live_pcs);
}

void QvCore::AddReplayDeviceList(const QString &deviceId)
{
    addWatchedDevice(m_replaySerialNos, deviceId, g_usageEvents.pc_replay_pcs);
}

void QvCore::addWatchedDevice(QStringList &serialNos, const QString &deviceId, const QString &eventId)
{
    const QString serialNo = DeviceMgr::Instance()->GetDevice(deviceId)->serialNo;
    if (serialNo.isEmpty())
        Log::warn("QvCore::addWatchedDevice", "GetDevIdBySerialNo error, macId is {}", deviceId.toStdString());
    {
        const std::lock_guard<std::mutex> lock(m_mutex);
        if (!serialNos.contains(serialNo))
            serialNos.append(serialNo);
    }
    RecordEventAspect::Before(eventId);
}

int QvCore::GetLiveDeviceList(QStringList &serialNos) const
{
    const std::lock_guard<std::mutex> lock(m_mutex);
    serialNos = m_liveSerialNos;
    return serialNos.size();
}

int QvCore::GetReplayDeviceList(QStringList &serialNos) const
{
    const std::lock_guard<std::mutex> lock(m_mutex);
    serialNos = m_replaySerialNos;
    return serialNos.size();
}

void QvCore::UpdateLiveWatchTime(int playStatus)
{
    const bool isLiveMode = !videowall::isInPlaybackMode();
    const bool isStop = isLiveMode && playStatus == PLAY_STATUS_STOPPED;
    const int playingWindows = videowall::playingWindowCount();
    qint64 total = 0;
    {
        const std::lock_guard<std::mutex> lock(m_mutex);
        m_liveWatchTimer.notePlayingWindows(playingWindows);
        if (isLiveMode && playStatus == PLAY_STATUS_PLAYING) {
            m_liveWatchTimer.notePlaying();
        } else if (playingWindows == 0) {
            // A run also ends when its last window fails, or stops after the switch to playback. It is reported once.
            total = std::exchange(m_liveWatchTimer, {}).noteStopped();
        }
    }
    if (isStop || total > 0) {
        RecordEventAspect::Before(g_usageEvents.pc_live_watch_time_all, total, {},
                                  QvDataCore::Instance()->GetManagerOrgId());
    }
}

void QvCore::clearWatchStatistics()
{
    const std::lock_guard<std::mutex> lock(m_mutex);
    m_liveSerialNos.clear();
    m_replaySerialNos.clear();
    m_liveWatchTimer = {};
}

void QvCore::InsertPlayDeviceInfo(const QString &deviceId, int windowIndex)
{
    const QSharedPointer<DeviceInfo> device = DeviceMgr::Instance()->GetDevice(deviceId);
    StruPlayDeviceInfo row;
    row.windowIndex = windowIndex;
    setText(row.deviceId, deviceId.toUtf8());
    setText(row.userId, qv::GetCurUserId());
    setText(row.brandId, device->getBranchId().toUtf8());
    row.productType = device->type;
    row.splitMode = row.currentSplitMode = videowall::splitMode();
    Pennock::Instance()->InsertPlayDeviceInfo(row);
}

void QvCore::UpdateSplitScreenMode(int mode)
{
    Pennock::Instance()->UpdateSplitScreenMode(mode, qv::GetCurUserId());
}

void QvCore::slotTaskDel(QString taskName, QString)
{
    Pennock::Instance()->DeleteTaskRecordDown(qv::GetCurUserId(), taskName);
}

void QvCore::markTaskCompleted(const QString &taskName)
{
    StruRecordDown task;
    task.userId = qv::GetCurUserId();
    task.taskName = taskName;
    task.status = RecordDownInfo::Completed;
    Pennock::Instance()->UpdateTaskRecordDown(task);
}
