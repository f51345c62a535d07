// Play requests, from wherever they come: live views on the wall, play windows for web pages, and event clips.

#include "app/mainwindow/Orvane.h"

#include "app/SharedActions.h"
#include "app/mainwindow/ClientWidget.h"
#include "app/mainwindow/PageUrls.h"
#include "app/titlebar/CTitleWidget.h"
#include "cloudapi/facade/TokenStore.h"
#include "cloudapi/text/Coordinates.h"
#include "core/QvCore.h"
#include "core/QvDataCore.h"
#include "core/queue/Commands.h"
#include "core/queue/UsageRecording.h"
#include "globals/GlobalObj.h"
#include "globals/UsageEvents.h"
#include "pages/alarms/livepanel/DlgVideoPlay.h"
#include "pages/faces/AbnormalFaceBaseLibraryWgt.h"
#include "pages/recordings/WgtPlayBack.h"
#include "pages/web/WebViweContainer.h"
#include "records/DeviceMgr.h"
#include "restmgr/BmsNetClient.h"
#include "restmgr/tools/Times.h"
#include "video/ProxyCheckDownloadStatus.h"
#include "video/VideoManager.h"
#include "video/VideoPollManager.h"
#include "video/adapters/VideoCtrlAdapter.h"
#include "video/layouts/ScreenSplitMgr.h"
#include "video/manager/ViewPermission.h"
#include "widgets/notices/CommonUi.h"
#include "widgets/video/WgtFullScreenHelper.h"

#include <Pennock/Pennock.h>
#include <Tervain/Logger.h>

#include <QTimer>
#include <QtConcurrentRun>

#include <chrono>

namespace {

constexpr int highestCpuRate = 90;
constexpr int freeWindow = -1; // the wall chooses one
constexpr int notOfTheWall = -1;
constexpr int playbackWindowIndex = 0;
constexpr std::chrono::milliseconds startInterval(25); // a full wall starts within two seconds

int familyOf(const QString &deviceId)
{
    return DeviceMgr::Instance()->GetDevice(deviceId)->getType();
}

bool hasEventClips(int family)
{
    return family == 0 || family == 1 || family == 3;
}

// False when the window has been cleared, started or given another camera while the request for it was waiting.
bool isAwaitingStart(int window, const QString &deviceId)
{
    const auto adapter = VideoManager::Instance()->getVideoCtrlAdapter(window);
    const PlayState state = adapter ? adapter->playState(VIDEO_MODE_LIVE) : PlayState();
    return state.deviceId == deviceId && !state.isStarted();
}

// On a full wall, the next camera replaces that of the current window. This may be the camera of another alarm, which
// perhaps nobody has seen yet. A failed view may go, and a recorded one stays anyway.
void spareCurrentVideo(VideoManager &wall)
{
    const int current = wall.curVideoIndex();
    const PlayState state = wall.getVideoCtrlAdapter(current)->playState(VIDEO_MODE_LIVE);
    if (!state.deviceId.isEmpty() && state.controls.playStatus != PLAY_STATUS_FAILED && !state.controls.recording)
        wall.setCurVideoIndex((current + 1) % wall.getScreenSplitMgr()->currentLayout().windowCount());
}

} // namespace

void Orvane::queuePreview(const QString &deviceId, int index)
{
    PushContext({deviceId, QString::number(index)}, false);
}

// On the queue's thread.
void Orvane::onPreviewQueue(void *window)
{
    auto *self = static_cast<Orvane *>(window);
    const RequestGuard guard;
    QStringList request;
    // One at a time: 64 starts at once would freeze the window.
    if (self->m_isPreviewStarting || !self->PopContext(request))
        return;
    const QString deviceId = request[0];
    const int index = request[1].toInt();
    if (index < 0)
        return;
    self->m_isPreviewStarting = true;
    QMetaObject::invokeMethod(self, [=] {
        if (guard.isWanted() && isAwaitingStart(index, deviceId)) {
            VideoManager::Instance()->setWindowDevice(deviceId, VIDEO_MODE_LIVE, index);
            emit self->signalStartPreview(deviceId, index);
        }
        QTimer::singleShot(startInterval, self, [self] { self->m_isPreviewStarting = false; });
    });
    // Elsewhere, so that a slow response does not hold up the next window.
    QtConcurrent::run(&self->m_abilityRequests, [=] {
        if (!guard.isWanted())
            return;
        QvCore::Instance()->getDeviceAbilities(deviceId);
        QvDataCore::Instance()->Deliver(guard, [deviceId] {
            VideoManager *const wall = VideoManager::Instance();
            if (wall->heldDevice(wall->curVideoIndex()) == deviceId)
                emit wall->signalVideoInfoChange(); // the toolbar offers what the camera can do
        });
    });
}

void Orvane::onStartPreview(QString aDeviceId, int videoIndex)
{
    VideoManager::Instance()->restartPreview(videoIndex);
    if (VideoPollManager::Instance()->isPolling())
        VideoManager::Instance()->stopPreview(videoIndex);
    QvDataCore::Instance()->PushContext(commands::generalStorePreviewScene(aDeviceId, videoIndex), true);
}

void Orvane::onRetryPreview(QString aDeviceId, int nIndex)
{
    VideoManager::Instance()->stopPlayback(playbackWindowIndex);
    VideoManager::Instance()->attachDevice(aDeviceId, nIndex);
    queuePreview(aDeviceId, nIndex);
}

void Orvane::slotDeviceNodeDoubleCllick(QString deviceId, QString deviceName)
{
    openDevice(deviceId, deviceName, PlayReason::Choice);
}

void Orvane::openDevice(const QString &deviceId, const QString &deviceName, PlayReason reason)
{
    if (!VideoManager::Instance()->checkViewPermission())
        return;
    VideoManager::Instance()->checkTryToView();
    if (!confirmStopPolling(this))
        return;
    RecordEventAspect::Before(g_usageEvents.pc_live);
    onDeviceNodeAction(deviceId, deviceName, reason);
}

void Orvane::onDeviceNodeAction(const QString &deviceId, const QString &deviceName, PlayReason reason)
{
    if (currentPage() == ClientWidget::MapPage && checkDeviceCoordinates())
        loadEMapPage();
    if (currentPage() != ClientWidget::VideoPage)
        return;
    if (isSensor(familyOf(deviceId)))
        emit QvCore::Instance()->signalshowYanganWgt(deviceId, deviceName, false);
    else
        previewProcess(deviceId, reason);
}

void Orvane::previewProcess(const QString &deviceId, PlayReason reason)
{
    Log::info("Orvane::previewProcess", "begin, deviceId:{}", deviceId.toStdString());
    // Nothing may hold up the video of an emergency.
    if (reason != PlayReason::Alarm && !admitPreview())
        return;
    if (!ProxyCheckDownloadStatus::checkDownloadStatus())
        return;
    leaveCertification();
    VideoManager *wall = VideoManager::Instance();
    wall->setVideoMode(VIDEO_MODE_LIVE);
    if (wall->isAlreadyPlaying(deviceId) || VideoPollManager::Instance()->isPolling())
        return;
    wall->stopPlayback(playbackWindowIndex);
    if (reason == PlayReason::Alarm)
        spareCurrentVideo(*wall);
    queuePreview(deviceId, wall->attachDevice(deviceId, freeWindow));
}

// Whether the processor load allows one more live view. One that plays alone makes no other stutter.
bool Orvane::admitPreview()
{
    if (averageCpuRate() <= highestCpuRate || !VideoManager::Instance()->playsBesideNext())
        return true;
    const bool isProtected = overloadProtection();
    const QString text =
        isProtected ? tr("You are not advised to continue the operation. If you still want to perform the operation, "
                         "disable the overload protection function in the Settings.<br> <font color=\"#FF0000\">Your "
                         "computer has reached its maximum capacity</font>")
                    : tr("Continuing the operation may affect the use experience or other issues. Do not continue? "
                         "<br> <font color=\"#FF0000\">Your computer has reached its maximum capacity</font>");
    return ShowMessageBox(MessageWarning, tr("Tips"), text, this, true, true, Qt::RichText) == MessageConfirmed &&
           !isProtected;
}

void Orvane::slotOpenExVideo()
{
    VideoManager *wall = VideoManager::Instance();
    const int windowCount = GlobalObj::Instance()->GetSplitWindowCount(wall->getScreenSplitMgr()->GetSplitMode());
    std::vector<StruPlayDeviceInfo> windows;
    Pennock::Instance()->QueryAllPlayDeviceInfos(qv::GetCurUserId(), windows);
    for (const StruPlayDeviceInfo &saved : windows) {
        if (windowCount > 0 && saved.windowIndex >= windowCount) {
            // Held by a hidden window, it starts when the operator chooses a larger layout.
            if (wall->mayView())
                wall->setWindowDevice(saved.deviceId, VIDEO_MODE_LIVE, saved.windowIndex);
            continue;
        }
        DeviceMgr::Instance()->GetDevice(saved.deviceId)->setType(saved.productType);
        // A refusal shows a notice, which one window is enough for.
        if (wall->attachDevice(saved.deviceId, saved.windowIndex) < 0 && !wall->mayView())
            break;
        restoreOneWindow(saved);
    }
}

// Looks the camera up on a worker, then queues its live view.
void Orvane::restoreOneWindow(const StruPlayDeviceInfo &saved)
{
    QtConcurrent::run([this, saved, guard = RequestGuard(this)] {
        QvDataCore *data = QvDataCore::Instance();
        const bool isLookedUp = data->RequestCameraInfoBySerialNos(saved.deviceId, saved.brandId, saved.productType);
        data->Deliver(guard, [this, saved, isLookedUp] {
            const auto device = DeviceMgr::Instance()->GetDevice(saved.deviceId);
            if (device->getBranchId().isEmpty()) // it may have moved to another branch since
                device->setBranchId(saved.brandId);
            // The live view looks up an unknown camera by itself, and its window tells when that fails.
            if (!isLookedUp)
                device->setType(DEVICE_FACTORY_UNSET);
            queuePreview(saved.deviceId, saved.windowIndex);
        });
    });
}

void Orvane::slotStoreNodeDoubleClick(QString storeId, QString storeName)
{
    if (currentPage() == ClientWidget::MapPage && checkDeviceCoordinates())
        loadEMapPage();
    else if (currentPage() == ClientWidget::FacePage)
        m_pClientWidget->GetIntelligentMonitorWidget()->setOrganization(storeId, storeName);
}

bool Orvane::checkDeviceCoordinates()
{
    const QvDataCore *data = QvDataCore::Instance();
    if (data->GetCurrentDeviceId().isEmpty() ||
        !qv::IsInvalidNumberPair(qUtf8Printable(data->GetCurrentLatitude(true)),
                                 qUtf8Printable(data->GetCurrentLongitude(true))))
        return true;
    ShowSuccessTip(tr("Please configure coordinates"), this);
    return false;
}

void Orvane::loadEMapPage()
{
    m_pClientWidget->GetEMapWebView()->loadUrl(pageurls::map());
}

bool Orvane::mayPlayForPage()
{
    if (QvCore::Instance()->tryViewExpired) {
        noticeEndOfTrial();
        return false;
    }
    if (!VideoManager::Instance()->checkViewPermission()) {
        ShowToast(ToastWarning, tr("Please return to the live broadcast page to apply for permission"), this, 3);
        return false;
    }
    return true;
}

void Orvane::onShowWebPlayVideo(QString deviceId)
{
    if (!mayPlayForPage()) {
        if (QvCore::Instance()->tryViewExpired)
            hideBigScreenVideo();
        return;
    }
    VideoManager::Instance()->checkTryToView();
    const RequestGuard guard(this, m_webPlayRequests);
    if (familyOf(deviceId) == DEVICE_FACTORY_UNSET)
        BmsNetClient::searchBranchCameras(deviceId, false);
    if (!guard.isWanted())
        return;

    if (isSensor(familyOf(deviceId))) {
        // Opening an alarm announces that the former one is closed, which must not hide the page's video.
        QvCore *core = QvCore::Instance();
        disconnect(core, &QvCore::signalAlarmWgtClose, this, &Orvane::hideBigScreenVideoOnAlarmClose);
        emit core->signalshowYanganWgt(deviceId, DeviceMgr::Instance()->GetDevice(deviceId)->getDeviceName(), true);
        connect(core, &QvCore::signalAlarmWgtClose, this, &Orvane::hideBigScreenVideoOnAlarmClose);
        return;
    }
    if (!m_pWebPlayVideo)
        createWebPlayWindow();
    startWebPlay(deviceId, m_pClientWidget->rect().center() - m_pWebPlayVideo->rect().center());
}

void Orvane::onShowWebPlayLiveVideo(QString deviceId)
{
    if (!mayPlayForPage())
        return;
    VideoManager::Instance()->checkTryToView();
    if (!m_pWebPlayVideo) {
        createWebPlayWindow();
        m_pWebPlayVideo->resize(400, 300);
    }
    const QPoint corner = m_pClientWidget->rect().bottomRight();
    startWebPlay(deviceId, corner - QPoint(m_pWebPlayVideo->width() + 18, m_pWebPlayVideo->height() + 18));
}

void Orvane::createWebPlayWindow()
{
    m_pWebPlayVideo = new DlgVideoPlay(m_pClientWidget, notOfTheWall);
    connect(m_pWebPlayVideo, &DlgVideoPlay::signalClose, this, &Orvane::hideBigScreenVideo);
}

void Orvane::startWebPlay(const QString &deviceId, const QPoint &position)
{
    m_webPlayRequests.cancel();
    m_pWebPlayVideo->move(position);
    m_pWebPlayVideo->stopPlay();
    m_pWebPlayVideo->startPlay(deviceId);
    m_pWebPlayVideo->show();
    m_pWebPlayVideo->raise();
}

void Orvane::stopWebPlay()
{
    m_webPlayRequests.cancel();
    if (!m_pWebPlayVideo)
        return;
    m_pWebPlayVideo->stopPlay();
    m_pWebPlayVideo->hide();
}

void Orvane::hideBigScreenVideo()
{
    m_pClientWidget->GetWebViewBigScreen()->getMessageProcessor()->notifyWeb(WebMessageProcessor::HideVideo);
}

void Orvane::hideBigScreenVideoOnAlarmClose()
{
    if (m_nCurrentModule == BigScreenModule)
        hideBigScreenVideo();
}

void Orvane::onEventListPlay(QString startTime, QString endTime, QString deviceId, QString strOrgId, QString,
                             int alarmType)
{
    onEventListPlayAi(startTime, endTime, deviceId, strOrgId, alarmType);
}

// Pages name a device by its serial number.
void Orvane::onEventListPlayAi(QString startTime, QString endTime, QString serialNo, QString, int alarmType)
{
    const RequestGuard guard(this, m_clipRequests);
    QString deviceId = DeviceMgr::Instance()->GetDeviceIdBySerialNo(serialNo);
    if (deviceId.isEmpty())
        QvDataCore::Instance()->RequestCameraBySerialNo(serialNo, &deviceId);
    if (!guard.isWanted())
        return;
    if (deviceId.isEmpty()) // the search has failed, or the camera was removed
        return ShowToast(ToastError, tr("Service error"), this);
    playEventClip(startTime, endTime, deviceId, alarmType);
}

void Orvane::onAiAlertPlay(QString startTime, QString endTime, int alarmType, int error)
{
    if (error != 0) {
        Log::info("Orvane::onAiAlertPlay", "{} server error", __LINE__);
        return ShowToast(ToastError, tr("Server error"), this);
    }
    const QString deviceId = m_eventListDevice;
    if (const int family = familyOf(deviceId); !hasEventClips(family)) {
        Log::info("Orvane::onAiAlertPlay", "{} factoryType is illegal, deviceId [{}] factoryType [{}]", __LINE__,
                  deviceId.toStdString(), family);
        return ShowToast(ToastError, tr("Service error"), this);
    }
    playEventClip(startTime, endTime, deviceId, alarmType);
}

void Orvane::playEventClip(QString startTime, QString endTime, QString deviceId, int alarmType)
{
    if (showClipWindow(deviceId, alarmType))
        m_pPlayBack->startPlay(deviceId, startTime, endTime);
}

void Orvane::playEventClipForUpdateDevice(QString startTime, QString endTime, QString deviceId, int alarmType, int mode)
{
    if (showClipWindow(deviceId, alarmType))
        m_pPlayBack->startPlay(deviceId, startTime, endTime, mode);
}

// False, after a notice, when the user may not watch. The pages that list events stay open without the right.
bool Orvane::showClipWindow(const QString &deviceId, int alarmType)
{
    if (!mayPlayForPage())
        return false;
    m_clipRequests.cancel();
    if (!m_pPlayBack) {
        m_pPlayBack = std::make_unique<WgtPlayBack>();
        connect(m_pPlayBack.get(), &WgtPlayBack::signalNoCloudService, this, &Orvane::slotShowNoServiceWnd);
    }
    m_pPlayBack->setTitle(DeviceMgr::Instance()->GetDevice(deviceId)->getDeviceName());
    m_pPlayBack->setAlarmType(alarmType);
    m_pPlayBack->isMaximized() ? m_pPlayBack->showMaximized() : m_pPlayBack->showNormal();
    m_pPlayBack->raise();
    WaitProcessingEvents(10, 1); // the player needs a window that is shown
    return true;
}

void Orvane::showWallInFront()
{
    m_clipRequests.cancel();
    if (m_pPlayBack)
        m_pPlayBack->close(); // it would go on behind this window, and be heard
    for (WgtFullScreenHelper *part : findChildren<WgtFullScreenHelper *>())
        part->ExitFullScreen();
    uncoverWall();
    raise();
    activateWindow();
    slotOnSwitchMenu(MonitorModule);
    m_pTitleWidget->SetCurSelectIndex(MonitorModule);
}

void Orvane::slotShowSuspectPlayback(QString macId, qlonglong time)
{
    const RequestGuard guard(this, VideoManager::Instance()->playbackRequests());
    if (currentViewRight() == ViewRight::Trial) // which goes on: the notice of its end would take the wall away
        return ShowToast(ToastWarning, tr("Recordings are not part of the trial"), this, 5);
    if (currentViewRight() == ViewRight::None)
        return noticeMissingRight();
    QString deviceId = DeviceMgr::Instance()->findAlarmDevice(macId);
    if (deviceId.isEmpty()) {
        Log::info("Orvane::slotShowSuspectPlayback", "GetDevIdBySerialNo error, macId is {}", macId.toStdString());
        if (!macId.isEmpty()) // an empty key would find all cameras
            BmsNetClient::searchBranchCameras(macId, false);
        deviceId = DeviceMgr::Instance()->findAlarmDevice(macId);
    }
    if (!guard.isWanted())
        return;
    if (deviceId.isEmpty()) // the search has failed, or the camera was removed
        return ShowToast(ToastError, tr("Service error"), this);
    if (!ProxyCheckDownloadStatus::checkDownloadStatus() || !guard.isWanted())
        return;
    showWallInFront();
    leaveCertification();
    VideoManager::Instance()->setVideoMode(VIDEO_MODE_PLAYBACK);
    VideoManager::Instance()->startPlayback(deviceId, QDateTime::fromMSecsSinceEpoch(time), true);
}
