#include "core/QvDataCore.h"

#include "cloudapi/facade/CRestApiInterface.h"
#include "cloudapi/facade/TokenStore.h"
#include "cloudapi/schema/BmsStarApi.pb.h"
#include "core/managers/MgrDevThumbnail.h"
#include "core/managers/MgrNetPoll.h"
#include "core/managers/MgrNetSg.h"
#include "core/managers/MgrNetStore.h"
#include "core/managers/MgrNetUser.h"
#include "core/queue/CGetDeviceInfo.h"
#include "core/upcalls/PlayerModule.h"
#include "records/DeviceMgr.h"
#include "restmgr/JxHttpData.h"
#include "restmgr/RequestGuard.h"
#include "restmgr/tools/Background.h"
#include "restmgr/tools/Times.h"

#include <Brannock/QvHostConfig.h>
#include <Brannock/QvLocalConfig.h>
#include <Deployment/Deployment.h>
#include <Pennock/Folders.h>
#include <Pennock/Pennock.h>
#include <Tervain/Logger.h>
#include <Tervain/SystemInfo.h>

#include <QCoreApplication>
#include <QThreadPool>

namespace {

constexpr int commandThreads = 6;
constexpr int commandIntervalMs = 10;
constexpr int facadeAttempts = 4;
constexpr int facadeRetryMs = 200;

int playerEnvironment()
{
    const qv::QvHostConfig &hosts = *qv::QvHostConfig::GetInstance();
    return (hosts.isStgUrl() ? 1 : 0) + (hosts.isOverseas() ? 2 : 0);
}

int startFacade()
{
    const bool isProduction = localConfigInstance()->IsOnlinePlatForm();
    return CRestApiInterface::Instance()->Intialize(
        qv::GetDecryptedProductKey(), qv::GetDecryptedSecret(), qv::GetModulePath() + "/config/host_config.json",
        deployment::text(isProduction ? "hosts.production.discovery" : "hosts.staging.discovery"));
}

} // namespace

QvDataCore::QvDataCore()
    : m_pool(new QThreadPool(this))
    , m_mgrNetSg(new MgrNetSg(this))
    , m_mgrNetStore(new MgrNetStore(this))
    , m_mgrNetUser(new MgrNetUser(this))
    , m_mgrNetPoll(new MgrNetPoll(this))
    , m_mgrDevThumbnail(new MgrDevThumbnail(this))
{
    m_pool->setMaxThreadCount(commandThreads);
    m_pool->setExpiryTimeout(-1); // commands come all the time
    qRegisterMetaType<QvStatus>("QvStatus");
    qRegisterMetaType<std::string>("std::string");
    qRegisterMetaType<QVector<QString>>();
    qRegisterMetaType<std::vector<StruHistoryInfo>>("std::vector<StruHistoryInfo>");
    qRegisterMetaType<iot::bms::GetStarCameraListResp>("iot::bms::GetStarCameraListResp");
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
        if (status == 0) {
            CRestApiInterface::Instance()->SetSystemVersion(GetOsVersionText());
            return true;
        }
        Log::error(logName, "Intialize error, {}", status);
        WaitProcessingEvents(facadeRetryMs, 1);
    }
    return false;
}

void QvDataCore::InitializePlayerEnv(QvPlayerEnv env)
{
    Log::info("QvDataCore::InitializePlayerEnv", "InitializePlayerEnv");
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
    qAddPostRoutine([] { GetInstance()->UnInitialize(); });
}

void QvDataCore::UnInitialize()
{
    m_isLoggedIn = false;
    JxHttpData::GetInstance()->cancelRequests();
    stopBackgroundWork();
    DeviceMgr::GetInstance()->Clear();
}

void QvDataCore::stopBackgroundWork()
{
    StopNotify();
    disconnect(this, &QvDataCore::signalNotifyContextInfo, this, &QvDataCore::onNotifyContextInfo);
    ClearContext();
    m_pool->clear();
    m_pool->waitForDone();
    m_platformReports.stop();
    m_organisationReports.stop();
    m_mgrNetStore->waitForOnlineStates();
    m_mgrDevThumbnail->stop();
}

void QvDataCore::onNotifyContextInfo()
{
    if (GetCount() > 0)
        m_pool->start(new CGetDeviceInfo);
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

void QvDataCore::SetRootBranch(const QString &tag, const QString &location)
{
    m_rootBranchTag = tag;
    m_rootBranchLocation = location;
}

std::vector<OsdTextItem> QvDataCore::exchangeOsdTexts(OSDLocationType location, std::vector<OsdTextItem> texts)
{
    OsdTextMap all = m_osdTexts;
    std::swap(all[location], texts);
    m_osdTexts = std::move(all);
    return texts;
}

bool QvDataCore::QueryAlarmPopStatus() const
{
    return Pennock::GetInstance()->QueryAlarmPopStatus(m_userId);
}

void QvDataCore::UpdateAlarmPopStatus(bool popsUp)
{
    Pennock::GetInstance()->UpdateAlarmPopStatus(popsUp, m_userId);
}

bool QvDataCore::UpdateDeviceInfoStayStatus(bool stay)
{
    const bool isStored = Pennock::GetInstance()->UpdateDeviceInfoStayStatus(stay, m_userId);
    m_deviceInfoStays = stay;
    emit signalDeviceInfoStayStateusChanged(stay);
    return isStored;
}

bool QvDataCore::UpdateShowLatitudeStatus(bool show)
{
    const bool isStored = Pennock::GetInstance()->UpdateShowLatitudeStatus(show, m_userId);
    m_showsLatitude = show;
    emit signalShowLatitudeStatusChanged(show);
    return isStored;
}

bool QvDataCore::QueryShowDevTotal(int &total) const
{
    return Pennock::GetInstance()->QueryShowDevTotal(total, m_userId);
}

bool QvDataCore::UpdateShowDevTotal(const int &total)
{
    m_pollDeviceLimit = total;
    return Pennock::GetInstance()->UpdateShowDevTotal(total, m_userId);
}
