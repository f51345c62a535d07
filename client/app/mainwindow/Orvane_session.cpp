// What the window does after a sign-in, and what it forgets at a sign-out.

#include "app/mainwindow/Orvane.h"

#include "app/SharedActions.h"
#include "app/mainwindow/ClientWidget.h"
#include "app/mainwindow/PageUrls.h"
#include "app/mainwindow/notices/AlarmLinkNotice.h"
#include "app/mainwindow/notices/WgtFeedBackNavigation.h"
#include "app/mainwindow/notices/WgtScreenshotEntranceTip.h"
#include "app/startup/StartupChecks.h"
#include "app/titlebar/CTitleWidget.h"
#include "app/titlebar/menus/WgtBigScreenSetting.h"
#include "app/titlebar/menus/WgtSetting.h"
#include "cloudapi/facade/TokenStore.h"
#include "core/QvCore.h"
#include "core/QvDataCore.h"
#include "core/queue/Commands.h"
#include "core/queue/UserEvents.h"
#include "globals/ClientVersion.h"
#include "globals/UsageEvents.h"
#include "pages/alarms/pushed/JxSuspectAlertDlg.h"
#include "pages/faces/FaceManagerCenter.h"
#include "pages/preferences/UserFolders.h"
#include "pages/preferences/update/WgtUpdateManagerLowerRight.h"
#include "pages/recordings/WgtPlayBack.h"
#include "pages/recordings/WgtRecordDown.h"
#include "pages/web/WebViweContainer.h"
#include "pages/web/WgtMiniBlinkPlus.h"
#include "records/JsonValues.h"
#include "records/JxPermissionsManager.h"
#include "restmgr/BmsNetClient.h"
#include "restmgr/RequestGuard.h"
#include "restmgr/SessionRenewal.h"
#include "restmgr/tools/Background.h"
#include "restmgr/tools/SideBySide.h"
#include "restmgr/tools/Times.h"
#include "video/VideoManager.h"
#include "video/layouts/ScreenSplitMgr.h"
#include "widgets/frames/RunWithLoading.h"
#include "widgets/notices/CommonUi.h"

#include <Brannock/H5Url.h>
#include <Pennock/Pennock.h>
#include <PlatformWebView/Engine.h>
#include <Tervain/Logger.h>

#include <QTimer>

namespace {

bool loadRights()
{
    return isResponse(BmsNetClient::fetchAllAvailablePrivs());
}

bool updateRights(Orvane *window, const RequestGuard &guard)
{
    const bool areKnown = loadRights();
    if (areKnown)
        QvDataCore::Instance()->Deliver(guard, [=] { emit window->signalPermissionsDidChanged(); });
    return areKnown;
}

// These run on a worker. The first needs no service, except for users of the cloud broadcast alone.
void takeAccount(const QString &signInResult)
{
    QvDataCore *data = QvDataCore::Instance();
    data->setDeviceInfoStayStatus(Pennock::Instance()->QueryDeviceInfoStayStatus(data->getUserId()));
    data->setShowLatitude(Pennock::Instance()->QueryShowlatitude(data->getUserId()));
    data->bmsUserLoginFinish(signInResult.toStdString());
}

void loadRightsAndFeatures(Orvane *window, const RequestGuard &guard)
{
    const auto requestRights = [&] {
        if (!loadRights())
            retryInBackground(guard, [=] { return updateRights(window, guard); });
    };
    runSideBySide(guard, {requestRights, [] { QvCore::Instance()->RefreshFeatureFlags(); }});
}

} // namespace

// The session can end during each of the waits.
void Orvane::slotBmsLoginSuccess(QString aParam, LOGIN_MODE_TYPE enLoginType)
{
    m_bLoggedIn = true;
    if (enLoginType == LOGIN_MODE_BMS)
        UserFolders::load().apply();
    m_pTitleWidget->OnLoginSuccess(enLoginType);
    VideoManager *wall = VideoManager::Instance();
    emit wall->signalSplitScreenModeChange(1);
    WaitProcessingEvents(100, 1); // lets the window take its size before it is covered

    // While the data load, and before the wall plays.
    QTimer::singleShot(0, webview::startEngine);
    RunWithModalLoading(tr("getting data..."), this, [=] { takeAccount(aParam); });
    if (!m_bLoggedIn)
        return;
    const RequestGuard guard(this);
    if (enLoginType == LOGIN_MODE_BMS)
        RunTaskWithLoading(tr("getting data..."), m_pClientWidget, [=] { loadRightsAndFeatures(this, guard); });
    if (!guard.isWanted())
        return;
    wall->getScreenSplitMgr()->restoreSplitMode();
    m_pTitleWidget->UpdateVisibleButtons();

    if (enLoginType == LOGIN_MODE_HALVESK) {
        m_pTitleWidget->LoginHalvesk();
        JxPermissionsManager::Instance()->Reset();
        return loadVoiceMailPage();
    }

    Log::info("Orvane::slotBmsLoginSuccess", "login end: {}", QDateTime::currentDateTime().toString().toStdString());
    preloadManagementPage();
    SessionRenewal::Instance()->start();
    startAdminHelper();
    slotLoginFinish();
    if (!guard.isWanted())
        return;
    recordUserEvent(g_usageEvents.pc_login_version, 0, {{"version", g_clientVersion}});
    recordUserEvent(g_usageEvents.pc_get_user_computer_info, 0, describeComputer());
    checkOldScreenAccess();
}

void Orvane::refreshRights()
{
    // A push link that keeps breaking during an outage must not add a repeated request each time.
    const RequestGuard guard(this, m_rightsRequests);
    loadUntilDone(guard, [this, guard] { return updateRights(this, guard); });
}

// Into a view that is never shown: it fills the cache and the local storage that the management pages share.
void Orvane::preloadManagementPage()
{
    if (!m_pPreloadedPage) {
        m_pPreloadedPage = new WgtMiniBlinkPlus(this);
        m_pPreloadedPage->resize(size());
        m_pPreloadedPage->hide();
    }
    m_pPreloadedPage->loadUrl(QString::fromStdString(qv::GetH5Url(qv::H5URL_SYSTEM_MANAGE, true)), true);
}

void Orvane::slotLoginFinish()
{
    if (JxHttpData::Instance()->m_loginMode != LOGIN_MODE_BMS)
        return;
    slotReNewSetting(true);

    // These wait for the operator or for a response, and the session may end meanwhile.
    const RequestGuard guard(this);
    for (const auto step :
         {&Orvane::slotAuthShow, &Orvane::slotAuthMessBox_email, &Orvane::slotAuthMessBox_org, &Orvane::slotOpenExVideo,
          &Orvane::refreshPlayHistory, &Orvane::loadFeedbackPage, &Orvane::showTips}) {
        (this->*step)();
        if (!guard.isWanted())
            return;
    }
    m_pTitleWidget->openModules();
    if (!guard.isWanted())
        return;
    // These pages are prepared, unless the operator has opened one of them.
    if (m_strBigScreenUrl.isEmpty())
        slotShowBigScreen(WgtBigScreenSetting::DataScreen, 0, true);
    if (m_strCommonUrl.isEmpty())
        loadSystemManagePage();
    emit VideoManager::Instance()->signalCurVideoIndexChange(0, 0);
    uploadCrashReports();
    offerUpdate(); // last: during its request the operator already opens pages
}

void Orvane::refreshPlayHistory()
{
    std::vector<StruHistoryInfo> history;
    Pennock::Instance()->QueryAllHistory(qv::GetCurUserId(), history);
    if (history.empty())
        return;
    QvDataCore *data = QvDataCore::Instance();
    for (const StruHistoryInfo &entry : history)
        data->PushContext(commands::deviceStatus(entry.device_id, true, entry.brandId), false);
    emit data->signalGetHistory(history);
}

void Orvane::showTips()
{
    if (!m_pScreenshotTip) {
        m_pScreenshotTip = new WgtScreenshotEntranceTip(this);
        m_pScreenshotTip->hide();
        m_pFeedBackNavigation = new WgtFeedBackNavigation(this);
        connect(m_pFeedBackNavigation, &WgtFeedBackNavigation::signalShowFeedbackWgt, this, &Orvane::slotShowFeedback);
        connect(m_pFeedBackNavigation, &WgtFeedBackNavigation::signalShowFeedbackWgt, m_pTitleWidget,
                &CTitleWidget::slotUploadFile);
    }

    m_pScreenshotTip->loadUserState();
    m_pFeedBackNavigation->loadUserState();
    placeFeedbackNavigation();

    if (!m_pScreenshotTip->getShowFlag()) {
        m_pScreenshotTip->show();
        m_pScreenshotTip->raise();
        placeScreenshotTip();
        m_pScreenshotTip->startCountdown();
    }
}

void Orvane::offerUpdate()
{
    const RequestGuard guard(this);
    const QJsonObject update = fetchAvailableUpdate().value_or(QJsonObject());
    const QString url = GetJsonString(update, "appUrl");
    using Notice = WgtUpdateManagerLowerRight;
    if (!guard.isWanted() || url.isEmpty() || m_pUpdateNotice || Notice::isPostponed())
        return;

    m_pUpdateNotice = new Notice(g_clientVersion, GetJsonString(update, "latestVersion"), url, this);
    connect(m_pUpdateNotice, &Notice::signalIsDownloading, m_pSettingMenu, &WgtSetting::onCheckUpdateGrey);
    connect(m_pUpdateNotice, &Notice::signalDownloadFinished, m_pSettingMenu, &WgtSetting::onCheckUpdateEnabled);
    placeUpdateNotice();
    m_pUpdateNotice->show();
}

void Orvane::checkOldScreenAccess()
{
    loadUntilDone([this, guard = RequestGuard(this)] {
        QString url;
        const int code = pageurls::requestElderlyCare(url);
        QvDataCore::Instance()->Deliver(guard, [=] { m_bOldScreen = code == 200; });
        return code != 0; // 0 stands for no response
    });
}

void Orvane::slotLoginout()
{
    m_bLoggedIn = false;
    m_bWgvideoAuth = false;
    m_pTryViewTimer->stop();
    m_viewRightTimer->stop();
    m_pAlarmLinkNotice->forget();
    m_wantedFiles.clear();
    ClearContext();
    closeUserWindows();

    m_bRecordDownReset = true;
    m_bAppStoreLoaded = m_bQuorvaleLoaded = false;
    m_bOldScreen = m_bBrennScreen = m_bInternetScreen = false;
    m_strBigScreenUrl.clear();
    m_strCommonUrl.clear();
    m_pClientWidget->GetRecordDown()->resetTasks();
    // A page that stayed loaded could ask for the next user's tokens.
    for (WebViweContainer *host : findChildren<WebViweContainer *>())
        host->closeWebView();
    for (WgtMiniBlinkPlus *page : findChildren<WgtMiniBlinkPlus *>())
        page->loadUrl("about:blank", true);
    webview::forgetSession();
    FaceManagerCenter::Instance()->clearOrgInfo();
    slotReNewSetting(false);
}

// Windows above the main window do not hide with it. Their own code may be on the stack, so none is deleted at once.
void Orvane::closeUserWindows()
{
    closeDialogs();
    stopWebPlay();
    m_pClientWidget->ExitFullScreen();
    m_pSuspectAlertDlg->slotClose();
    if (m_pPlayBack)
        m_pPlayBack->close();
    if (m_pUpdateNotice) {
        m_pUpdateNotice->hide();
        std::exchange(m_pUpdateNotice, nullptr)->deleteLater();
    }
}

void Orvane::slotShowLoginWnd()
{
    QvCore::Instance()->CheckNetworkConnected();
    if (m_bLoggedIn)
        return;
    hide();
    emit QvCore::Instance()->signalShowLoginWiget({});
}

void Orvane::slotReNewSetting(bool isLoggedIn)
{
    if (m_pSettingMenu) {
        m_pSettingMenu->hide();
        m_pSettingMenu->deleteLater();
    }
    m_pSettingMenu = new WgtSetting(this);
    m_pSettingMenu->setLoginEntriesVisible(isLoggedIn);
    connect(m_pSettingMenu, &WgtSetting::signalShowPathSettingWnd, this, &Orvane::slotShowPathSettingWnd);
    connect(m_pSettingMenu, &WgtSetting::signalShowAboutWnd, this, &Orvane::slotShowAboutWnd);
    connect(m_pSettingMenu, &WgtSetting::signalChangeLanguage, this, &Orvane::slotShowChangeLanguageWnd);
    connect(m_pSettingMenu, &WgtSetting::signalRecordDown, this, &Orvane::slotRecordDown);
    connect(m_pSettingMenu, &WgtSetting::signalUserManual, this, &Orvane::slotUserManual);
}
