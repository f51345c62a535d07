// The child windows, and the connections between the title bar, the pages, the core and the main window's slots.

#include "app/mainwindow/Orvane.h"

#include "app/SharedActions.h"
#include "app/mainwindow/ClientWidget.h"
#include "app/mainwindow/notices/AlarmLinkNotice.h"
#include "app/rights/AuthMessageBox.h"
#include "app/rights/WgtAuthority.h"
#include "app/titlebar/CTitleWidget.h"
#include "app/titlebar/menus/FeedBackMenuWgt.h"
#include "app/titlebar/menus/Quorvale.h"
#include "app/titlebar/menus/WgtBigScreenSetting.h"
#include "app/titlebar/menus/WgtSetting.h"
#include "core/QvCore.h"
#include "core/QvDataCore.h"
#include "core/queue/UsageRecording.h"
#include "devicetree/HomeTabWidget.h"
#include "devicetree/branches/JxSelectOrganization.h"
#include "globals/UsageEvents.h"
#include "pages/alarms/offline/WgtOfflineAlarmSet.h"
#include "pages/alarms/pushed/JxSuspectAlertDlg.h"
#include "pages/preferences/update/WgtUpdateManager.h"
#include "pages/recordings/WgtRecordDown.h"
#include "pages/web/PageLinks.h"
#include "pages/web/PagePolicy.h"
#include "pages/web/WebViweContainer.h"
#include "pages/web/WgtAppStore.h"
#include "pages/web/WgtMiniBlinkPlus.h"
#include "pages/web/WgtQuorvaleHome.h"
#include "restmgr/SessionRenewal.h"
#include "video/VideoManager.h"
#include "video/VideoPollManager.h"
#include "video/adapters/VideoCtrlAdapter.h"
#include "video/toolbar/WgtVideoControl.h"
#include "video/wall/WgtVideoMain.h"
#include "widgets/FormParts.h"
#include "widgets/notices/CommonUi.h"

#include <PlatformDisplay/VideoWindow.h>
#include <PlatformPush/QvGrpc.h>
#include <PlatformSession/ScreenSaverInhibitor.h>
#include <PlatformSession/SessionLock.h>
#include <PlatformWebView/Policy.h>
#include <Quenby/Quenby.h>
#include <Tervain/Logger.h>

#include <QApplication>
#include <QLabel>
#include <QShortcut>
#include <QTimer>

#include <chrono>
#include <utility>

using namespace std::chrono_literals;

namespace {

void hideUnlessHovered(TitleMenu *menu)
{
    if (menu && !menu->isUnderPointer())
        menu->hide();
}

bool hasLiveView()
{
    const VideoManager *wall = VideoManager::Instance();
    for (int window = 0; const auto adapter = wall->getVideoCtrlAdapter(window); ++window) {
        if (adapter->playState(VIDEO_MODE_LIVE).isStarted())
            return true;
    }
    return false;
}

// Nobody touches the mouse while watching, so the desktop would turn the screen off and lock the session. Live views
// show no frames behind another page, during an interruption or while the client is minimised, but some desktops would
// suspend the computer then, and with it recordings and alarms.
void keepScreenOnDuringVideo(QWidget *window)
{
    auto *screenSaver = new ScreenSaverInhibitor(window);
    auto *timer = form::named<QTimer>("m_pScreenSaverTimer", window);
    QObject::connect(timer, &QTimer::timeout, window, [=, lastCount = display::shownFrameCount()]() mutable {
        const uint64_t count = display::shownFrameCount();
        const bool hasVideo = count != std::exchange(lastCount, count) || hasLiveView();
        if (hasVideo || !window->isMinimized() || !QvDataCore::Instance()->IsUserLogin())
            screenSaver->setInhibited(hasVideo);
    });
    timer->start(10s);
}

// A line below the page while that loads or has failed, with a link that closes the pop-up. The pop-up is modal and its
// other close button belongs to the page.
QLabel *addLoadingNotice(QWidget *popup, const WebViweContainer *view)
{
    auto *notice = form::named<QLabel>("label_LoadingPage", popup);
    notice->setAlignment(Qt::AlignCenter);
    notice->setFixedHeight(40);
    notice->hide();
    popup->layout()->addWidget(notice);

    auto *appearance = new QTimer(notice);
    appearance->setSingleShot(true);
    appearance->setInterval(300ms);
    QObject::connect(appearance, &QTimer::timeout, notice, &QWidget::show);
    const auto setText = [notice](const QString &text) {
        notice->setText(text + " <a href=\"close\">" + Orvane::tr("Close") + "</a>");
    };
    QObject::connect(view, &WebViweContainer::signalWebView2NavigationBegin, notice, [=] {
        setText(Orvane::tr("Loading…"));
        appearance->start();
    });
    QObject::connect(view, &WebViweContainer::signalWebView2NavigationEnd, notice, [=](int error) {
        appearance->stop();
        setText({});
        notice->setVisible(error != 0);
    });
    return notice;
}

} // namespace

void Orvane::_InitializeWidgets()
{
    m_pOfflineAlarmSet = new WgtOfflineAlarmSet(this);
    m_pAuthMessageBox = new AuthMessageBox(this);
    m_pAlarmLinkNotice = new AlarmLinkNotice(this);
    m_pSuspectAlertDlg = std::make_unique<JxSuspectAlertDlg>();

    m_pBigScreenSetting = new WgtBigScreenSetting(this);
    connect(m_pBigScreenSetting, &WgtBigScreenSetting::signalShowBigScreen, this, &Orvane::slotShowBigScreen);
    m_pQuorvalePopup = new Quorvale(this);
    connect(m_pQuorvalePopup, &Quorvale::signalShowQuorvale, this, &Orvane::slotShowQuorvale);
    slotReNewSetting(false);

    m_pWebPopup = form::named<QWidget>("m_pWebPopup", this, Qt::Dialog | Qt::FramelessWindowHint);
    m_pWebPopup->setStyleSheet("QWidget#m_pWebPopup { background: white; border: 1px solid #BAC3CC; }");
    m_pWebPopup->setWindowModality(Qt::WindowModal);
    m_pWebPopupView = form::named<WebViweContainer>("m_pWebPopupView", m_pWebPopup);
    form::column(m_pWebPopup, 0, {1, 1, 1, 1})->addWidget(m_pWebPopupView, 1);

    _InitializeWebViews();
    _InitializeBridgeConnect();
}

void Orvane::_InitializeWebViews()
{
    using Messages = WebMessageProcessor;
    QvCore *core = QvCore::Instance();

    applyPagePolicy();
    webview::policy().chooseSavePath = [this](const QString &fileName) { return chooseSavePath(fileName); };
    webview::policy().showDownload = [this](const QString &fileName, std::function<void()> cancel) {
        return showDownload(fileName, std::move(cancel));
    };
    webview::policy().reportDownload = [this](bool isSaved) { reportDownload(isSaved); };

    connect(m_pClientWidget, &ClientWidget::signalchangeToFullScreen, this, &Orvane::fitBigScreen);
    connect(m_pClientWidget->GetWebViewBigScreen(), &WebViweContainer::signalWebView2NavigationEnd, this,
            HideDlgWaiting);
    const Messages *bigScreen = m_pClientWidget->GetWebViewBigScreen()->getMessageProcessor();
    connect(bigScreen, &Messages::signalWebPlayVideo, this, &Orvane::onShowWebPlayVideo);
    connect(bigScreen, &Messages::signalWebPlayLiveVideo, this, &Orvane::onShowWebPlayLiveVideo);
    connect(bigScreen, &Messages::signalEventListPlay, this, &Orvane::onEventListPlay);
    connect(bigScreen, &Messages::signalShowNetworkNotConnectTip, core, &QvCore::signalShowNetworkNotConnect);
    connect(bigScreen, &Messages::signalLoadUrl2Miniblink, this, &Orvane::onLoadUrl2Miniblink);

    const Messages *common = m_pClientWidget->GetWebViewCommon()->getMessageProcessor();
    connect(common, &Messages::signalOpenPage, this, openInBrowser);
    connect(common, &Messages::signalAlarmSubscribeSet, this, &Orvane::slotAlarmSubscribeSet);

    for (const Messages *page : {bigScreen, common}) {
        connect(page, &Messages::signalShowFullScreen, this, &Orvane::onShowFullScreen);
        connect(page, &Messages::signalDownLoadFile, this, &Orvane::onDownLoadFile);
        connect(page, &Messages::signalPopupMsg, this, &Orvane::onAlarmOfflineSet);
    }

    connect(m_pClientWidget->GetEMapWebView()->getMessageProcessor(), &Messages::signalEmapPlayLiveVideo, core,
            &QvCore::signalEmapPlayLiveVideo);

    const Messages *popup = m_pWebPopupView->getMessageProcessor();
    connect(popup, &Messages::signalUploadLog, this, &Orvane::slotUploadLogFile);
    connect(popup, &Messages::signalCloseWidget, this, &Orvane::closeWebPopup);
    connect(new QShortcut(Qt::Key_Escape, m_pWebPopup), &QShortcut::activated, this, &Orvane::closeWebPopup);
    connect(addLoadingNotice(m_pWebPopup, m_pWebPopupView), &QLabel::linkActivated, this, &Orvane::closeWebPopup);
    connect(popup, &Messages::signalCoordinatePicker, this, [this](const QString &coordinates) {
        QvDataCore::Instance()->UpdateCoordinate(coordinates);
        loadEMapPage();
    });

    connect(m_pClientWidget->GetMiniBlinkWeb(), &WgtMiniBlinkPlus::signalShowWindow, this, [this](bool isShown) {
        if (!isShown)
            m_strCommonUrl.clear(); // a page that has closed itself is loaded again when the operator comes back
    });
    connect(m_pClientWidget->GetAppStore(), &WgtAppStore::signalDownLoadFile, this, &Orvane::onDownLoadFile);
    connect(m_pClientWidget->GetQuorvaleHome(), &WgtQuorvaleHome::signalChangeToBigScreen, this, [this] {
        m_pTitleWidget->setBtnBigSceenChecked();
        showPage(ClientWidget::BigScreenPage);
        m_nCurrentModule = BigScreenModule;
    });
}

void Orvane::_InitializeBridgeConnect()
{
    const Quenby *bridge = JsBridgeInst();
    connect(bridge, &Quenby::signalEventListPlay, this, &Orvane::onEventListPlay);
    connect(bridge, &Quenby::signalEventListPlayAi, this, &Orvane::onEventListPlayAi);
    connect(bridge, &Quenby::signalAiAlertPlay, this, &Orvane::onAiAlertPlay);
    connect(bridge, &Quenby::signalDownLoadFile, this, &Orvane::onDownLoadFile);
    connect(bridge, &Quenby::signalCloseWidget, this, &Orvane::onCloseAuthWidget);
    connect(bridge, &Quenby::signalPopupMsg, this, &Orvane::onAlarmOfflineSet);
}

void Orvane::_InitializeConnect()
{
    connectTitleBar();
    connectCore();
    connectVideoPage();

    connect(this, &Orvane::signalPermissionsDidChanged, this, &Orvane::onRightsChanged);
    connect(new SessionLock(this), &SessionLock::lockChanged, this, &Orvane::onSessionLockChanged);
    keepScreenOnDuringVideo(this);
    connect(qApp, &QApplication::applicationStateChanged, this, &Orvane::placeFeedbackNavigation);

    // Queued, so that a dialog that a message opens does not hold up the following messages.
    connect(this, &Orvane::signalRecvSubProcessMsg, this, &Orvane::slotRecvSubProcessMsg, Qt::QueuedConnection);
    connect(this, &Orvane::signalSubProcessExit, this, &Orvane::slotSubProcessExit);

    connect(SessionRenewal::Instance(), &SessionRenewal::tokenReplaced, this, &Orvane::logInAtPushService);
    connect(QvDataCore::Instance(), &QvDataCore::signalTokensRenewed, this, &Orvane::renewPageTokens);

    const QvGrpc *push = Base::CSingleton<QvGrpc>::Instance();
    const JxSuspectAlertDlg *alerts = m_pSuspectAlertDlg.get();
    const WgtAppStore *appStore = m_pClientWidget->GetAppStore();
    connect(push, &QvGrpc::signalShowAlarm, alerts, &JxSuspectAlertDlg::slot_SetAlarmInfo);
    connect(push, &QvGrpc::signalShowAlarm, appStore, &WgtAppStore::onSuspectAlert);
    connect(push, &QvGrpc::signaluserDidKicked, alerts, &JxSuspectAlertDlg::slotClose);
    connect(push, &QvGrpc::signalloginFailure, m_pAlarmLinkNotice, &AlarmLinkNotice::reportLost);
    connect(push, &QvGrpc::signalloginSucess, m_pAlarmLinkNotice, &AlarmLinkNotice::reportRestored);
    connect(m_pAlarmLinkNotice, &AlarmLinkNotice::signalRestored, VideoManager::Instance(),
            &VideoManager::restartFailedPreviews);
    // Without the link the client is not told of changed rights, nor of the end of the session, after which the push
    // service refuses every login.
    connect(push, &QvGrpc::signalloginFailure, this, &Orvane::refreshRights);
    connect(m_pAlarmLinkNotice, &AlarmLinkNotice::signalRestored, this, &Orvane::refreshRights);
    connect(QvCore::Instance(), &QvCore::signalKickout, alerts, &JxSuspectAlertDlg::slotClose);

    connect(m_pClientWidget->GetOrgTreeWidget(), &JxSelectOrganization::signalStoreNodeDoubleClick, this,
            &Orvane::slotStoreNodeDoubleClick);
    connect(m_pClientWidget->GetRecordDown(), &WgtRecordDown::signalFinishInit, this, [this] {
        m_pTitleWidget->SetDuplex(false);
        m_pSettingMenu->setRedDot(false, WgtSetting::RecordDown, false);
    });
}

void Orvane::connectTitleBar()
{
    const CTitleWidget *bar = m_pTitleWidget;
    connect(bar, &CTitleWidget::signalSwitchHomeMenu, this, &Orvane::slotOnSwitchMenu);
    connect(bar, &CTitleWidget::signalRecordLeaveQuorvale, this, &Orvane::slotRecordLeaveQuorvale);
    connect(bar, &CTitleWidget::signalShowLogin, this, &Orvane::slotShowLoginWnd);

    connect(bar, &CTitleWidget::signalShowBigScreen, this, [this](const QPoint &point) {
        m_pBigScreenSetting->setMenuItemVisible("raiseOldScreen", m_bOldScreen);
        m_pBigScreenSetting->setMenuItemVisible("tarrowbyScreen", m_bBrennScreen);
        m_pBigScreenSetting->popUp(mapToGlobal(point));
    });
    connect(bar, &CTitleWidget::signalShowQuorvale, this, [this](const QPoint &point) {
        if (m_bInternetScreen) {
            Log::info("Orvane::connectTitleBar", "show internet screen");
        } else if (m_bBrennScreen) {
            m_pQuorvalePopup->setMenuItemVisible("tarrowbyScreen", true);
            m_pQuorvalePopup->popUp(mapToGlobal(point));
        }
    });
    connect(bar, &CTitleWidget::signalShowSettingWgt, this, [this](const QPoint &point) {
        RecordEventAspect::Before(g_usageEvents.pc_setting);
        m_pSettingMenu->setRedDot(g_bUpdateAvailable, WgtSetting::CheckUpdate, false);
        m_pSettingMenu->setRedDot(m_pTitleWidget->isDuplex(), WgtSetting::RecordDown, false);
        m_pSettingMenu->popUp(mapToGlobal(point));
    });
    connect(bar, &CTitleWidget::signalShowFeedbackMenu, this,
            [this](const QPoint &point) { onShowFeedBackMenu(mapToGlobal(point)); });

    connect(bar, &CTitleWidget::signalHideBigScreenSetting, this, [this] { hideUnlessHovered(m_pBigScreenSetting); });
    connect(bar, &CTitleWidget::signalHideSettingWgt, this, [this] { hideUnlessHovered(m_pSettingMenu); });
    connect(bar, &CTitleWidget::signalHideFeedbackMenu, this, [this] { hideUnlessHovered(m_pFeedBackMenu); });
}

void Orvane::connectCore()
{
    QvCore *core = QvCore::Instance();
    connect(core, &QvCore::signalLogout, this, &Orvane::slotLoginout);
    connect(core, &QvCore::signalShowApplication, this, &Orvane::onShowApplication);
    connect(core, &QvCore::signalBrennScreen, this, [this](bool has) { m_bBrennScreen = has; });
    connect(core, &QvCore::signalInternetScreen, this, [this](bool has) { m_bInternetScreen = has; });
    connect(core, &QvCore::signalChangeFeedbackNavigationState, this, [this](bool isHide) {
        m_bHideFeedbackNavigation = isHide;
        placeFeedbackNavigation();
    });

    connect(core, &QvCore::signalAuthMessBox_email, this, &Orvane::slotAuthMessBox_email);
    connect(core, &QvCore::signalAuthMessBox_org, this, &Orvane::slotAuthMessBox_org);
    connect(core, &QvCore::signalAuthMessBox_orgWait, this, &Orvane::slotAuthMessBox_orgWait);

    connect(core, &QvCore::signalConfigureCoordinates, this, &Orvane::slotShowConfCoordinates);
    connect(core, &QvCore::signalShowSettings, this, &Orvane::slotShowSettings);
    connect(core, &QvCore::signalDeviceCustomLabelWgt, this, &Orvane::onShowDeviceLabelWgt);
    connect(core, &QvCore::signalAlarmOfflineSet, this, &Orvane::slotAlarmOfflineSet);
    // The pages that can open the settings of offline alarms also list them.
    connect(core, &QvCore::signalChangeConfig, this, [this] {
        m_pClientWidget->GetMiniBlinkWeb()->ChangeConfig();
        for (const WebViweContainer *view :
             {m_pClientWidget->GetWebViewBigScreen(), m_pClientWidget->GetWebViewCommon()})
            view->getMessageProcessor()->notifyWeb(WebMessageProcessor::FinishEditAlarm);
    });
    connect(core, &QvCore::signalAlarmSubscribeSet, this, &Orvane::slotAlarmSubscribeSet);

    connect(core, &QvCore::signalEmergencyPropagationRet, this, &Orvane::slotEmergencyPropagationRet);
    connect(core, &QvCore::signalErrorTaskCreate, this, [this] { m_pTitleWidget->SetDuplex(true); });
    connect(core, &QvCore::signalGoToPer, this, [this] {
        slotOnSwitchMenu(DownloadModule);
        m_pTitleWidget->SetCurSelectIndex(MoreModule);
    });

    connect(core, &QvCore::signalStartPreview, this, [this](const QString &deviceId, const QString &deviceName) {
        showWallInFront();
        openDevice(deviceId, deviceName, PlayReason::Alarm);
    });
    connect(core, &QvCore::signalNeedShowPlayback, this, &Orvane::slotShowSuspectPlayback);
    connect(this, &Orvane::signalSetVideoItemHideFlag, core, &QvCore::signalSetVideoItemHideFlag);
    connect(this, &Orvane::signalUpdateVideoItemPos, core, &QvCore::signalUpdateVideoItemPos);
}

void Orvane::connectVideoPage()
{
    VideoManager *wall = VideoManager::Instance();
    m_pTryViewTimer = form::named<QTimer>("m_pTryViewTimer", this);
    m_pTryViewTimer->setInterval(std::chrono::seconds(wall->tryViewSeconds()));
    connect(m_pTryViewTimer, &QTimer::timeout, this, &Orvane::onTryToViewTimeExpire);
    connect(wall, &VideoManager::signalTryToView, this, [this] {
        if (!m_pTryViewTimer->isActive())
            m_pTryViewTimer->start();
    });

    m_viewRightTimer->setSingleShot(true);
    connect(m_viewRightTimer, &QTimer::timeout, this, &Orvane::refreshRights);

    connect(wall, &VideoManager::signalRetryPreview, this, &Orvane::onRetryPreview);
    connect(this, &Orvane::signalStartPreview, this, &Orvane::onStartPreview);
    wall->setDropCheck([this] { return confirmStopPolling(this) && admitPreview(); });

    connect(this, &Orvane::signalOptPollTask, this, &Orvane::onOptPollTask);

    connect(authorityPage(), &WgtAuthority::signalLoadAuth, this, &Orvane::slotLoadAuth);
    connect(authorityPage(), &WgtAuthority::signalAuthorityChanged, this, &Orvane::slotAuthShow);

    const HomeTabWidget *tabs = m_pClientWidget->GetVideoMonitorClient()->m_pHomeMenuWidget;
    connect(tabs, &HomeTabWidget::signalDeviceNodeDoubleCllick, this, &Orvane::slotDeviceNodeDoubleCllick);
    connect(tabs, &HomeTabWidget::signalStoreNodeDoubleClick, this, &Orvane::slotStoreNodeDoubleClick);

    const WgtVideoControl *toolbar = m_pClientWidget->GetVideoMonitorClient()->wgt_VideoFunction;
    connect(toolbar, &WgtVideoControl::signalShowEventList, this, &Orvane::slotShowEventList);
    connect(toolbar, &WgtVideoControl::signalShowDownloadVideo, this, &Orvane::slotShowDownloadVideo);
    connect(this, &Orvane::signalOptPollTaskToVideoControl, toolbar, &WgtVideoControl::onOptPollTask);
}

// Polling pauses while nobody can see the wall. It resumes afterwards, unless the operator had paused it.
void Orvane::onOptPollTask(bool stop)
{
    if (stop && !m_isWallUnseen)
        m_bPollTaskPaused = VideoPollManager::Instance()->isPaused();
    m_isWallUnseen = stop;
    if (stop || !m_bPollTaskPaused)
        emit signalOptPollTaskToVideoControl(stop);
}
