#include "core/QvDataCore.h"

#include "cloudapi/facade/CRestApiInterface.h"
#include "cloudapi/facade/TokenStore.h"
#include "cloudapi/files/Files.h"
#include "cloudapi/schema/BmsStarApi.pb.h"
#include "cloudapi/text/Crypto.h"
#include "core/managers/MgrDevThumbnail.h"
#include "core/managers/MgrNetPoll.h"
#include "core/managers/MgrNetSg.h"
#include "core/managers/MgrNetStore.h"
#include "core/requests/CameraLookup.h"
#include "core/requests/FileDownload.h"
#include "core/requests/OrganisationTree.h"
#include "core/session/SignIn.h"
#include "core/upcalls/PlayerModule.h"
#include "records/DeviceMgr.h"
#include "records/StoreMgr.h"
#include "restmgr/JxHttpData.h"
#include "restmgr/JxNetManager.h"
#include "restmgr/RequestGuard.h"
#include "restmgr/SessionRenewal.h"
#include "restmgr/tools/Background.h"
#include "restmgr/tools/Times.h"

#include <Brannock/QvHostConfig.h>
#include <Brannock/QvLocalConfig.h>
#include <Deployment/Deployment.h>
#include <Pennock/Folders.h>
#include <Tervain/Logger.h>
#include <Tervain/SystemInfo.h>

#include <QCoreApplication>
#include <QEventLoop>
#include <QFutureWatcher>
#include <QPixmap>
#include <QtConcurrentRun>

namespace {

constexpr int commandIntervalMs = 10;
constexpr int facadeAttempts = 4;
constexpr int facadeRetryMs = 200;
constexpr int facadeRetryInBackgroundMs = 5000;
constexpr std::chrono::seconds longestWaitAtSignIn(2);

int playerEnvironment()
{
    const qv::QvHostConfig &hosts = *qv::QvHostConfig::Instance();
    return (hosts.isStgUrl() ? 1 : 0) + (hosts.isOverseas() ? 2 : 0);
}

// Uses the start-up keys of the deployment, not those in the token store: a sign-in may come first, and stores the
// account's keys there.
int startFacade()
{
    const bool isProduction = localConfigInstance()->IsOnlinePlatForm();
    const int status = CRestApiInterface::Instance()->Intialize(
        qv::DecryptWithBuiltinKey(deployment::text("productKeys.start.key")),
        qv::DecryptWithBuiltinKey(deployment::text("productKeys.start.secret")),
        qv::GetModulePath() + "/config/host_config.json",
        deployment::text(isProduction ? "hosts.production.discovery" : "hosts.staging.discovery"));
    if (status == 0)
        CRestApiInterface::Instance()->SetSystemVersion(QvDataCore::GetOsVersionText());
    return status;
}

} // namespace

QvDataCore::QvDataCore()
    : m_mgrNetSg(new MgrNetSg(this))
    , m_mgrNetStore(new MgrNetStore(this))
    , m_mgrNetPoll(new MgrNetPoll(this))
    , m_mgrDevThumbnail(new MgrDevThumbnail(this))
    , m_signIn(std::make_unique<SignIn>())
{
    qRegisterMetaType<QvStatus>("QvStatus");
    qRegisterMetaType<std::string>("std::string");
    qRegisterMetaType<QVector<QString>>();
    qRegisterMetaType<std::vector<StruHistoryInfo>>("std::vector<StruHistoryInfo>");
    qRegisterMetaType<iot::bms::GetStarCameraListResp>("iot::bms::GetStarCameraListResp");

    connect(SessionRenewal::Instance(), &SessionRenewal::tokenReplaced, this, &SignIn::renewVirtualUser);

    m_facadeRetry.setSingleShot(true);
    m_facadeRetry.setInterval(facadeRetryInBackgroundMs);
    connect(&m_facadeRetry, &QTimer::timeout, this, [this] {
        // Not with runInBackground: a sign-in or sign-out must not end the attempts.
        QtConcurrent::run([this] {
            if (startFacade() != 0)
                QMetaObject::invokeMethod(&m_facadeRetry, qOverload<>(&QTimer::start));
        });
    });
}

QvDataCore::~QvDataCore()
{
    stopBackgroundWork();
}

bool QvDataCore::InitializePlayerSDK(int playerLevel, int tcpBufferLevel)
{
    constexpr char logName[] = "QvDataCore::InitializePlayerSDK";
    Log::info(logName, "InitializePlayerSDK playerLevel:{},tcpBufferLevel:{}", playerLevel, tcpBufferLevel);
    playermodule::start(playerLevel, tcpBufferLevel, playerEnvironment());
    for (int attempt = 0; attempt < facadeAttempts; ++attempt) {
        int status = -1;
        waitForBackground([&] { status = startFacade(); }); // the sign-in window stays usable
        if (status == 0)
            return true;
        Log::error(logName, "Intialize error, {}", status);
        WaitProcessingEvents(facadeRetryMs, 1);
    }
    m_facadeRetry.start();
    return false;
}

void QvDataCore::awaitServices()
{
    QEventLoop loop;
    QFutureWatcher<int> start;
    connect(&start, &QFutureWatcherBase::finished, &loop, &QEventLoop::quit);
    start.setFuture(QtConcurrent::run(startFacade));
    QTimer::singleShot(longestWaitAtSignIn, &loop, &QEventLoop::quit);
    loop.exec();
}

void QvDataCore::InitializePlayerEnv(QvPlayerEnv env)
{
    playermodule::setEnvironment(env);
}

void QvDataCore::Initialize()
{
    // Direct: the GUI thread, which posts most commands, must not wait while the pool starts a thread.
    connect(this, &QvDataCore::signalNotifyContextInfo, this, &QvDataCore::onNotifyContextInfo,
            Qt::ConnectionType(Qt::DirectConnection | Qt::UniqueConnection));
    SetNotifyMsgCallback([](void *core) { emit static_cast<QvDataCore *>(core)->signalNotifyContextInfo(); }, this,
                         commandIntervalMs);
    // Workers and thumbnails must not outlive the application object, whichever way the program ends.
    qAddPostRoutine([] { Instance()->UnInitialize(); });
}

void QvDataCore::UnInitialize()
{
    user.isSignedIn = false;
    JxHttpData::Instance()->cancelRequests();
    stopBackgroundWork();
    DeviceMgr::Instance()->Clear();
}

void QvDataCore::stopBackgroundWork()
{
    m_facadeRetry.stop();
    StopNotify();
    disconnect(this, &QvDataCore::signalNotifyContextInfo, this, &QvDataCore::onNotifyContextInfo);
    ClearContext();
    commandThreads.stop();
    m_mgrNetStore->waitForOnlineStates();
    m_mgrDevThumbnail->stop();
}

void QvDataCore::onNotifyContextInfo()
{
    if (GetCount() > 0)
        commandThreads.start();
}

void QvDataCore::Deliver(const RequestGuard &guard, std::function<void()> emitResult)
{
    QMetaObject::invokeMethod(this, [guard, emitResult = std::move(emitResult)] {
        if (guard.isWanted())
            emitResult();
    });
}

std::string QvDataCore::GetOsVersionText()
{
    SystemInfoDetail system;
    Base::GetSystemInfoDetail(system);
    return system.OSName.empty() ? "unknown" : system.OSName;
}

std::vector<OsdTextItem> QvDataCore::exchangeOsdTexts(OSDLocationType location, std::vector<OsdTextItem> texts)
{
    OsdTextMap all = m_osdTexts;
    std::swap(all[location], texts);
    m_osdTexts = std::move(all);
    return texts;
}

void QvDataCore::UpdateCoordinate(QString json)
{
    if (selection.updateCoordinates(json))
        emit signalUpdateCoordinat(json);
}

void QvDataCore::slotStoreIdChange(store_node node)
{
    selection.select(node);
}

void QvDataCore::AddStoreExpandPath(const QString &nodeId, QStringList ancestorIds)
{
    if (!nodeId.isEmpty() && !ancestorIds.isEmpty())
        expandedPaths.expand(nodeId, ancestorIds.last());
}

void QvDataCore::UpdateStoreExpandPath(const QString &nodeId)
{
    expandedPaths.collapse(nodeId);
}

void QvDataCore::RestoreStoreExpandPaths()
{
    if (user.mayRequest("QvDataCore::RestoreStoreExpandPaths"))
        expandedPaths.restore();
}

bool QvDataCore::UpdateDeviceInfoStayStatus(bool stay)
{
    preferences.deviceInfoStays = stay;
    const bool isStored = preferences.store(userswitches::deviceInfoStays, stay);
    emit signalDeviceInfoStayStateusChanged(stay);
    return isStored;
}

bool QvDataCore::UpdateShowLatitudeStatus(bool show)
{
    preferences.showsCoordinates = show;
    const bool isStored = preferences.store(userswitches::showsCoordinates, show);
    emit signalShowLatitudeStatusChanged(show);
    return isStored;
}

bool QvDataCore::RequestStoreListRoot(void *model)
{
    return organisationtree::loadRoot(model);
}

bool QvDataCore::RequestBmsStoreList(const QString &storeId, void *model, bool withCameras)
{
    return organisationtree::loadBranch(storeId, model, withCameras);
}

bool QvDataCore::RequestBmsBranchGetCameraList(QString storeId, void *model, QVector<QString> *deviceIds, bool *more)
{
    return organisationtree::loadCameras(storeId, model, *deviceIds, *more);
}

bool QvDataCore::loadStorageDeviceList(QString strStroeId, void *pObj)
{
    return organisationtree::reloadCameras(strStroeId, pObj);
}

bool QvDataCore::RequestSgRemoveDevice(QString deviceId, void *pObj)
{
    return organisationtree::removeCamera(deviceId, pObj);
}

bool QvDataCore::RequestCameraInfoBySerialNos(QString id, QString branchId, int family)
{
    return lookUpCamera(id, branchId, family);
}

void QvDataCore::RequestCameraBySerialNo(QString serialNo, QString *deviceId)
{
    if (const QString found = lookUpCameraBySerialNo(serialNo); !found.isEmpty())
        *deviceId = found;
}

bool QvDataCore::RequestSgDevList(bool notify, QString groupId, void *model)
{
    return m_mgrNetSg->announceCameras(notify, groupId, model);
}

bool QvDataCore::RequestSgFollowDevice(QString groupId, QString deviceId)
{
    return m_mgrNetSg->follow(groupId, deviceId);
}

bool QvDataCore::RequestSgUnFollowDevice(QString groupId, QString deviceId)
{
    return m_mgrNetSg->unfollow(groupId, deviceId);
}

QvStatus QvDataCore::RequestPollDelPollSetting(QString id)
{
    return m_mgrNetPoll->DelPollTask(id);
}

QvStatus QvDataCore::RequestPollGetPollSetting(void *model)
{
    return m_mgrNetPoll->GetPollTaskList(model);
}

QvStatus QvDataCore::RequestPollGetPollSettingInfo(QString id)
{
    return m_mgrNetPoll->GetPollSettingInfoAsync(id);
}

QvStatus QvDataCore::UpdatePoolDeviceTree()
{
    return m_mgrNetPoll->GetPollTaskList(nullptr);
}

int QvDataCore::RequestDownLoadBigFile(std::string url, std::string fileName, qv::HttpClient::Progress progress,
                                       void *userData)
{
    return qv::DownloadFile(url, fileName, progress, userData);
}

void QvDataCore::CancelDownLoad()
{
    qv::CancelDownloadFile();
}

bool QvDataCore::RequestDownLoadFile(std::wstring url, std::wstring savePath, bool picture)
{
    return downloadFile(QString::fromStdWString(url), QString::fromStdWString(savePath), picture);
}

bool QvDataCore::RequestDownLoadPixmap(std::string url, QPixmap *out)
{
    *out = JxNetManager::Instance()->getThumbnailRequest(QString::fromStdString(url), false);
    return !out->isNull();
}

void QvDataCore::setUserId(const QString &userId)
{
    if (user.id.get() != userId) { // the order of the tree is the former user's
        SetDevSortRole(DEV_SORT_DEFAULT);
        StoreMgr::Instance()->ClearAll();
    }
    user.id = userId;
}

void QvDataCore::bmsUserLoginFinish(std::string aJsonResp)
{
    m_signIn->finish(aJsonResp);
}

void QvDataCore::slotUserLoginFinish(QvStatus aStatus)
{
    m_signIn->finishStoreLogin(aStatus);
}

void QvDataCore::RequestLogout()
{
    JxHttpData::Instance()->cancelRequests();
    ClearContext();
    user.isSignedIn = false;
    emit signalResetModel(nullptr);
    emit signalResetPollModel();
}

void QvDataCore::ClearSessionData()
{
    DeviceMgr::Instance()->Clear();
    StoreMgr::Instance()->Clear();
    user.clear();
    selection.clear();
    expandedPaths.clear();
    preferences.cameraLimit = UserPreferences::defaultCameraLimit; // the next user may have stored none
    m_osdTexts = OsdTextMap();
}
