// Switching between the modules: which page each shows, and what it loads.

#include "app/mainwindow/Orvane.h"

#include "app/SharedActions.h"
#include "app/mainwindow/ClientWidget.h"
#include "app/mainwindow/PageUrls.h"
#include "app/titlebar/CTitleWidget.h"
#include "app/titlebar/menus/Quorvale.h"
#include "app/titlebar/menus/WgtBigScreenSetting.h"
#include "core/QvCore.h"
#include "core/QvDataCore.h"
#include "core/queue/UsageRecording.h"
#include "core/queue/UserEvents.h"
#include "core/upcalls/PlayerModule.h"
#include "devicetree/HomeTabWidget.h"
#include "devicetree/branches/JxSelectOrganization.h"
#include "globals/LogExcerpt.h"
#include "globals/UsageEvents.h"
#include "pages/faces/AbnormalFaceBaseLibraryWgt.h"
#include "pages/recordings/WgtRecordDown.h"
#include "pages/web/WebViweContainer.h"
#include "pages/web/WgtAppStore.h"
#include "pages/web/WgtMiniBlinkPlus.h"
#include "pages/web/WgtQuorvaleHome.h"
#include "records/JsonValues.h"
#include "records/JxPermissionsManager.h"
#include "restmgr/BmsNetClient.h"
#include "restmgr/ThirdNetClient.h"
#include "video/wall/WgtVideoMain.h"
#include "widgets/frames/RunWithLoading.h"
#include "widgets/notices/CommonUi.h"

#include <Gorrin/TimeText.h>
#include <Tervain/Logger.h>

#include <QDateTime>
#include <QStackedWidget>
#include <QTimer>

#include <chrono>

namespace {

constexpr std::chrono::seconds connectionCheckInterval(2);

qint64 now()
{
    return QDateTime::currentMSecsSinceEpoch();
}

void recordClick(const QString &eventId)
{
    recordUserEvent(eventId, 0, {{"clickTime", Gorrin::timeText(now())}});
}

void recordBigScreenClick(int screen)
{
    const UsageEvents &events = g_usageEvents;
    const QString eventId = QStringList{events.pc_data_screen_click,      events.pc_party_screen_click,
                                        events.pc_raise_old_screen_click, events.pc_module_editing_click,
                                        events.pc_a_manage_page_click,    events.pc_a_fire_control_screen_click}
                                .value(screen);
    if (!eventId.isEmpty())
        recordClick(eventId);
}

bool isOnline()
{
    return playermodule::isConnectedToInternet();
}

} // namespace

int Orvane::currentPage() const
{
    return m_pClientWidget->GetStackedWidget()->currentIndex();
}

void Orvane::showPage(int page)
{
    stopWebPlay();
    if (page != ClientWidget::VillagePage) // a hidden full-screen page would keep owning the dialogs
        m_pClientWidget->GetQuorvaleHome()->exitFullScreen();
    m_pClientWidget->GetStackedWidget()->setCurrentIndex(page);
    m_pClientWidget->GetQuorvaleHome()->setVisible(page == ClientWidget::VillagePage);
    placeFeedbackNavigation();
}

void Orvane::switchHomeMenu(int index, int page)
{
    m_pClientWidget->GetVideoMonitorClient()->m_pHomeMenuWidget->OnSwitchHomeMenu(index, page);
}

void Orvane::slotOnSwitchMenu(int index)
{
    if (index == VillageModule && m_bBrennScreen && !m_bInternetScreen)
        return; // the operator chooses from the village menu, or closes it
    if (index == m_nCurrentModule && index != SpeakerModule) {
        if (index == BigScreenModule)
            QvCore::Instance()->bigScreenClicked = false;
        return;
    }
    if (m_nCurrentModule == AlarmCentreModule &&
        !QList<int>{BigScreenModule, MoreModule, VillageModule}.contains(index))
        m_pClientWidget->GetWebViewCommon()->loadUrl("about:blank");
    if (m_nCurrentModule == VillageModule &&
        !QList<int>{BigScreenModule, AppStoreModule, AlarmCentreModule, TovrinModule}.contains(index))
        slotRecordLeaveQuorvale(now());
    m_nCurrentModule = index;
    showModule(index);
    if (index != MonitorModule && index != DownloadModule) // these have no pages
        repeatWhenOnline(index, [=] { showModule(index); });
}

// What a module requests while the internet cannot be reached never arrives.
void Orvane::repeatWhenOnline(int module, std::function<void()> show)
{
    if (module != m_nCurrentModule) // the operator has gone on during a request
        return;
    m_pReconnectTimer->stop();
    if (isOnline())
        return;
    m_pReconnectTimer->disconnect(this);
    connect(m_pReconnectTimer, &QTimer::timeout, this, [this, module, show = std::move(show), guard = RequestGuard()] {
        if (guard.isWanted() && module == m_nCurrentModule && !isOnline())
            return;
        m_pReconnectTimer->stop();
        if (guard.isWanted() && module == m_nCurrentModule)
            show();
    });
    m_pReconnectTimer->start(connectionCheckInterval);
}

void Orvane::showModule(int index)
{
    const QvDataCore *data = QvDataCore::Instance();
    switch (index) {
    case BigScreenModule:
        return slotShowBigScreen(WgtBigScreenSetting::DataScreen, 1);
    case MonitorModule:
        return showMonitor();
    case StaffModule:
        RecordEventAspect::Before(g_usageEvents.pc_staff_visit);
        showPage(ClientWidget::BridgeWebPage);
        loadSystemManagePage();
        return switchHomeMenu(index, ClientWidget::BridgeWebPage);
    case OfflineAlarmModule:
        showPage(ClientWidget::BridgeWebPage);
        loadBridgePage(pageurls::offlineAlarms(), true);
        return switchHomeMenu(index, ClientWidget::VideoPage);
    case FaceModule:
        m_pClientWidget->GetOrgTreeWidget()->RefreshRoot();
        RecordEventAspect::Before(g_usageEvents.pc_face_recognition_visit);
        switchHomeMenu(index, ClientWidget::FacePage);
        showPage(ClientWidget::FacePage);
        return m_pClientWidget->GetIntelligentMonitorWidget()->setOrganization(data->GetManagerOrgId(),
                                                                               data->GetManagerOrgName());
    case SpeakerModule:
        loadVoiceMailPage();
        return switchHomeMenu(index, ClientWidget::BridgeWebPage);
    case DownloadModule:
        return showDownloads();
    case AppStoreModule:
        return showAppStore();
    case EmergencyModule:
        return showEmergencyPage();
    case AlarmCentreModule:
        return showWebPage(pageurls::alarmCentre());
    case VillageModule:
        return showVillage();
    case TovrinModule:
        return showRegionPage();
    case MerrowDaleModule:
        return showWebPage(pageurls::merrowDale());
    default:
        switchHomeMenu(index, ClientWidget::VideoPage);
        return slotAuthShow();
    }
}

void Orvane::showMonitor()
{
    RecordEventAspect::Before(g_usageEvents.pc_monitor_visit);
    m_pClientWidget->GetVideoMonitorClient()->m_pHomeMenuWidget->SwitchOrgMenu();
    showPage(ClientWidget::VideoPage);
    switchHomeMenu(MonitorModule, ClientWidget::VideoPage);
    slotAuthShow();
    if (QvCore::Instance()->tryViewExpired)
        onTryToViewTimeExpire();
    emit signalUpdateVideoItemPos();
}

void Orvane::showDownloads()
{
    showPage(ClientWidget::DownloadPage);
    switchHomeMenu(DownloadModule, ClientWidget::DownloadPage);
    if (std::exchange(m_bRecordDownReset, false))
        m_pClientWidget->GetRecordDown()->TaskInit();
    m_pClientWidget->GetRecordDown()->showDowningPage();
    m_pTitleWidget->SetDuplex(false);
}

void Orvane::showAppStore()
{
    showPage(ClientWidget::AppStorePage);
    switchHomeMenu(AppStoreModule, ClientWidget::AppStorePage);
    // Until the last icon has loaded, the operator may come back to an application that is open.
    if (std::exchange(m_bAppStoreLoaded, true))
        return;
    const RequestGuard guard(this);
    const int status = BmsNetClient::fetchCurrentBranchEntrance(JxPermissionsManager::Instance()->rootBranchId);
    if (!guard.isWanted())
        return;
    m_bAppStoreLoaded = status == 0;
    if (!m_bAppStoreLoaded)
        m_pClientWidget->GetAppStore()->showLoadFailure();
}

// The sign-on's result arrives in slotEmergencyPropagationRet.
void Orvane::showEmergencyPage()
{
    showPage(ClientWidget::BridgeWebPage);
    switchHomeMenu(EmergencyModule, ClientWidget::BridgeWebPage);
    loadBridgePage("about:blank", true); // in place of another module's page
    RunTaskInside(tr("getting data..."), m_pClientWidget->GetMiniBlinkWeb()->parentWidget(), [] {
        const JxHttpData *session = JxHttpData::Instance();
        const QvDataCore *data = QvDataCore::Instance();
        ThirdNetClient::ssoLogin(session->m_orgToken, session->m_phone, data->GetManagerOrgId(),
                                 data->GetManagerOrgName(), JxPermissionsManager::Instance()->GetRoleTypeName());
    });
}

void Orvane::slotEmergencyPropagationRet(bool /*ret*/, QString strDate)
{
    if (m_nCurrentModule == EmergencyModule)
        loadBridgePage(pageurls::emergencyPublicity(GetJsonString(JsonObjectFromString(strDate), "uat")), true);
}

void Orvane::showRegionPage()
{
    showPage(ClientWidget::CommonWebPage);
    switchHomeMenu(TovrinModule, ClientWidget::CommonWebPage);
    const RequestGuard guard(this);
    const std::optional<QJsonObject> reply = fetchRegionPage();
    if (!guard.isWanted() || m_nCurrentModule != TovrinModule)
        return;
    if (!reply) // the page stays blank
        ShowToast(ToastError, tr("network error.."), this, 5);
    showWebPage(GetJsonString(reply.value_or(QJsonObject()), "data"));
}

void Orvane::showVillage()
{
    if (m_bInternetScreen) {
        showPage(ClientWidget::CommonWebPage);
        const RequestGuard guard(this);
        QJsonObject reply;
        BmsNetClient::fetchThirdSsoToken({}, reply);
        if (guard.isWanted() && m_nCurrentModule == VillageModule)
            showWebPage(pageurls::villageBigData(GetJsonString(reply, "thirdSsoToken")));
    } else {
        showVillageHome();
        m_pTitleWidget->setBtnQuorvaleChecked();
    }
    m_nQuorvaleEnterTime = now();
}

void Orvane::showVillageHome()
{
    showPage(ClientWidget::VillagePage);
    if (m_bQuorvaleLoaded)
        return;
    m_bQuorvaleLoaded = isOnline();
    m_pClientWidget->GetQuorvaleHome()->LoadQuorlaneHome(pageurls::villageHome());
}

void Orvane::slotShowQuorvale(int wgtType)
{
    if (!confirmStopPolling(this))
        return;
    if (wgtType == Quorvale::Home) {
        showVillageHome();
    } else if (wgtType == Quorvale::Management) {
        const QString url = pageurls::villageManagement();
        showWebPage(url);
        recordClick(g_usageEvents.pc_brenn_screen);
        Log::info("Orvane::slotShowQuorvale", "Quorvale url is: {}", withoutQuery(url));
    }
    enterVillage();
    repeatWhenOnline(VillageModule, [=] {
        wgtType == Quorvale::Home ? showVillageHome() : showWebPage(pageurls::villageManagement());
    });
}

void Orvane::enterVillage()
{
    m_pTitleWidget->setBtnQuorvaleChecked(); // reports a stay that ends here
    m_nCurrentModule = VillageModule;
    m_nQuorvaleEnterTime = now();
}

void Orvane::slotRecordLeaveQuorvale(qlonglong leaveTime)
{
    recordUserEvent(g_usageEvents.pc_quorvale_page_duration, leaveTime - m_nQuorvaleEnterTime,
                    {{"page", "None"},
                     {"managerOrgId", QvDataCore::Instance()->GetManagerOrgId()},
                     {"startTime", Gorrin::timeText(m_nQuorvaleEnterTime)},
                     {"endTime", Gorrin::timeText(leaveTime)}});
}

// The big screen asks for the village page's model editor.
void Orvane::onLoadUrl2Miniblink(QJsonObject &param)
{
    if (m_bInternetScreen)
        return Log::info("Orvane::onLoadUrl2Miniblink", "internet screen have load capability");
    enterVillage();
    const bool wasLoaded = m_bQuorvaleLoaded;
    showVillageHome();
    if (wasLoaded)
        emit m_pClientWidget->GetQuorvaleHome()->signalOpenModelEdit(param);
    else
        m_pClientWidget->GetQuorvaleHome()->SetPendingApp(param);
}

// With a `type` other than 0 the title bar has already asked about polling. `bDefaultLoad` only prepares the page.
void Orvane::slotShowBigScreen(int index, int type, bool bDefaultLoad)
{
    if (type == 0 && !confirmStopPolling(this))
        return;
    RecordEventAspect::Before(g_usageEvents.pc_information_screen_visit);
    RecordEventAspect::Before(g_usageEvents.pc_information_screen_duration);
    if (!bDefaultLoad) {
        m_pTitleWidget->setBtnBigSceenChecked();
        showPage(ClientWidget::BigScreenPage);
        m_nCurrentModule = BigScreenModule;
    }
    fitBigScreen();
    QvCore::Instance()->bigScreenClicked = false;

    const RequestGuard guard(this, m_bigScreenRequests);
    const QString url =
        index == WgtBigScreenSetting::ElderlyCareScreen ? requestElderlyCareUrl() : pageurls::bigScreen(index);
    if (!guard.isWanted())
        return;
    recordBigScreenClick(index);
    Log::info("Orvane::slotShowBigScreen", "big screen url is: {}", withoutQuery(url));
    WebViweContainer *view = m_pClientWidget->GetWebViewBigScreen();
    if (url.isEmpty())
        view->loadPage("about:blank");
    else if (url != m_strBigScreenUrl)
        view->loadUrl(url);
    m_strBigScreenUrl = isOnline() ? url : QString();
    m_nBigScreen = index;
    if (!bDefaultLoad)
        repeatWhenOnline(BigScreenModule, [=] { slotShowBigScreen(index, 1); });
}

// Nobody may touch these pages for days, and they cannot tell that their tokens have ended.
void Orvane::renewPageTokens()
{
    const bool isPartnersPage = m_strBigScreenUrl.isEmpty() || m_nBigScreen == WgtBigScreenSetting::ElderlyCareScreen;
    const QString bigScreenUrl = isPartnersPage ? JxHttpData::Instance()->withPresentTokens(m_strBigScreenUrl)
                                                : pageurls::bigScreen(m_nBigScreen);
    if (std::exchange(m_strBigScreenUrl, bigScreenUrl) != bigScreenUrl)
        m_pClientWidget->GetWebViewBigScreen()->loadUrl(bigScreenUrl);
    if (m_bQuorvaleLoaded)
        m_pClientWidget->GetQuorvaleHome()->UpdateQuorlaneHome(pageurls::villageHome());
}

QString Orvane::requestElderlyCareUrl()
{
    QString url;
    switch (pageurls::requestElderlyCare(url)) {
    case 1003:
        ShowToast(ToastWarning,
                  tr("You don't have pension permission yet. Please go to the app store to open a smart pension "
                     "account before using it"),
                  this, 5);
        break;
    case 0:
        ShowToast(ToastError, tr("network error.."), this, 5);
        break;
    case -1:
        ShowToast(ToastError, tr("network error..."), this, 5);
        break;
    default:
        break;
    }
    return url;
}

void Orvane::showWebPage(const QString &url)
{
    showPage(ClientWidget::CommonWebPage);
    m_pClientWidget->GetWebViewCommon()->loadUrl(url);
}

void Orvane::loadBridgePage(const QString &url, bool suppressWaiting)
{
    if (url == m_strCommonUrl)
        return;
    WgtMiniBlinkPlus *view = m_pClientWidget->GetMiniBlinkWeb();
    const bool isLoading = view->loadUrl(url, suppressWaiting);
    m_strCommonUrl = isLoading ? url : QString();
    if (!isLoading)
        view->loadUrl("about:blank", true); // in place of another module's page
}

void Orvane::loadSystemManagePage()
{
    loadBridgePage(pageurls::systemManagement(), false);
}

void Orvane::loadVoiceMailPage()
{
    showPage(ClientWidget::BridgeWebPage);
    loadBridgePage(pageurls::voiceMail(), true);
}

void Orvane::slotRecordDown()
{
    if (!confirmStopPolling(this))
        return;
    // Not setBtnSettingChecked(): it and the switch would each report a stay in the village.
    m_pTitleWidget->SetCurSelectIndex(MoreModule);
    slotOnSwitchMenu(DownloadModule);
    m_pTitleWidget->SetDuplex(false);
}

void Orvane::slotUserManual()
{
    if (!confirmStopPolling(this))
        return;
    RecordEventAspect::Before(g_usageEvents.pc_guide);
    openUserManual();
}

void Orvane::openUserManual()
{
    showWebPage(pageurls::userManual());
    m_pTitleWidget->setBtnSettingChecked();
    m_nCurrentModule = MoreModule;
    repeatWhenOnline(MoreModule, [this] { showWebPage(pageurls::userManual()); });
}
