// The tabs and their pages.

#include "pages/web/WgtQuorvaleHome.h"

#include "core/QvCore.h"
#include "core/queue/UserEvents.h"
#include "core/upcalls/PlayerModule.h"
#include "globals/LogExcerpt.h"
#include "globals/UsageEvents.h"
#include "pages/web/ClientInfo.h"
#include "pages/web/PageLinks.h"
#include "pages/web/WebViweContainer.h"
#include "pages/web/WgtMiniBlinkPlus.h"
#include "records/JsonValues.h"
#include "widgets/notices/CommonUi.h"

#include <Gorrin/TimeText.h>
#include <Quenby/Quenby.h>
#include <Tervain/Logger.h>

#include <QDateTime>
#include <QPushButton>
#include <QStackedWidget>
#include <QTabBar>

namespace {

constexpr int maxTabs = 10;
constexpr char sceneryAppId[] = "601783044802992128"; // the app that the pop-up belongs to

QVariantMap tabDataOf(const QJsonObject &request)
{
    QVariantMap app{{"isReload", true}};
    for (const char *key : {"url", "name", "appId", "webViewType"})
        app[key] = GetJsonString(request, key);
    return app;
}

// A single "&" would mark a shortcut.
QString tabTextOf(const QVariantMap &app)
{
    return app["name"].toString().replace('&', "&&");
}

void recordOpening(const QString &appId)
{
    if (const auto event = g_villageApplicationEvents.find(appId); event != g_villageApplicationEvents.end())
        recordUserEvent(event->second, 0, {{"clickTime", Gorrin::timeText(QDateTime::currentMSecsSinceEpoch())}});
}

} // namespace

WgtQuorvaleHome::WgtQuorvaleHome(QWidget *parent) : QWidget(parent)
{
    using Self = WgtQuorvaleHome;
    createWidgets();
    connect(m_pBtnFullScreen, &QPushButton::clicked, this, &Self::OnShowOrExitFullScreen);
    connect(m_pBtnExit, &QPushButton::clicked, this, &Self::OnShowOrExitFullScreen);
    connect(m_pTabBar, &QTabBar::currentChanged, this, &Self::OnCurrentRowChange);
    connect(m_pTabBar, &QTabBar::tabCloseRequested, this, &Self::OnCloseTab);
    connect(QvCore::Instance(), &QvCore::signalLogout, this, &Self::OnLoginout);
    connect(m_pPopupView->getMessageProcessor(), &WebMessageProcessor::signalCloseWidget, this, &Self::closePopup);
    connectMessages(m_wgtWebViewCommon);
    connect(m_wgtWebViewCommon, &WebViweContainer::signalWebView2NavigationEnd, this, &Self::OnHomeLoadEnd);

    const Quenby *bridge = JsBridgeInst();
    connect(bridge, &Quenby::signalOpenNewTab, this, &Self::OnQuorvaleHomeAppClicked);
    connect(bridge, &Quenby::signalOpenURL, this, openInBrowser);
    connect(bridge, &Quenby::signalOpenWebWidget, this, &Self::onOpenWebWidget);
    connect(bridge, &Quenby::signalGetClientInfoData, this, &Self::OnGetClientInfoData, Qt::DirectConnection);
    connect(this, &Self::signalOpenModelEdit, this, &Self::OnQuorvaleHomeAppClicked);
}

void WgtQuorvaleHome::connectMessages(WebViweContainer *host)
{
    const WebMessageProcessor *messages = host->getMessageProcessor();
    connect(messages, &WebMessageProcessor::signalOpenNewTab, this, &WgtQuorvaleHome::OnQuorvaleHomeAppClicked);
    connect(messages, &WebMessageProcessor::signalGetClientInfoData, this, &WgtQuorvaleHome::OnGetClientInfoData);
    connect(messages, &WebMessageProcessor::signalOpenPage, this, openInBrowser);
}

void WgtQuorvaleHome::LoadQuorlaneHome(const QString &url)
{
    if (m_pTabBar->count() == 0)
        m_pTabBar->insertTab(0, tr("home"));
    m_pTabBar->setTabButton(0, QTabBar::RightSide, nullptr);
    m_pTabBar->setCurrentIndex(0);
    m_pTabBar->setTabData(0, QVariantMap{{"url", url}, {"isReload", true}}); // the first return loads it again
    layOutTabBar();
    stackedWidget->setCurrentIndex(0);
    m_wgtWebViewCommon->loadUrl(url);
    Log::info("WgtQuorvaleHome::LoadQuorlaneHome", "home url: {}", withoutQuery(url));
}

void WgtQuorvaleHome::UpdateQuorlaneHome(const QString &url)
{
    if (m_pTabBar->tabData(0).toMap()["url"] == url)
        return;
    m_pTabBar->setTabData(0, QVariantMap{{"url", url}, {"isReload", true}});
    if (m_pTabBar->currentIndex() == 0)
        OnCurrentRowChange(0);
}

void WgtQuorvaleHome::OnHomeLoadEnd(int)
{
    if (m_wgtWebViewCommon->url() == "about:blank" || std::exchange(m_isHomeLoaded, true) || m_pendingApp.isEmpty())
        return;
    QVariantMap app = tabDataOf(m_pendingApp);
    app.remove("appId");
    openApp(app);
}

void WgtQuorvaleHome::OnQuorvaleHomeAppClicked(QJsonObject &param)
{
    const QVariantMap app = tabDataOf(param);
    if (reopenApp(app))
        return;
    if (stackedWidget->count() + m_startingApps.size() < maxTabs)
        return openApp(app);
    if (sender() == this)
        emit signalChangeToBigScreen();
    ShowToast(ToastWarning, tr("Currently up to %1 app can be open").arg(maxTabs - 1), nullptr, 2);
}

// Returns false when no app of this name is open.
bool WgtQuorvaleHome::reopenApp(const QVariantMap &app)
{
    for (int index = 0; index < m_pTabBar->count(); ++index) {
        if (m_pTabBar->tabText(index) != tabTextOf(app))
            continue;
        m_pTabBar->setTabData(index, app);
        index == m_pTabBar->currentIndex() ? OnCurrentRowChange(index) : m_pTabBar->setCurrentIndex(index);
        return true;
    }
    for (QVariantMap &starting : m_startingApps) {
        if (starting["name"] == app["name"]) {
            starting = app;
            return true;
        }
    }
    return false;
}

void WgtQuorvaleHome::openApp(const QVariantMap &app)
{
    // A page of another module may ask before there is a home tab. The app's tab would then belong to the home page.
    if (m_pTabBar->count() == 0) {
        m_pendingApp = QJsonObject::fromVariantMap(app);
        return;
    }
    if (app["webViewType"] == "miniblink") {
        addAppTab(new WgtMiniBlinkPlus, app);
    } else if (app["webViewType"] == "webview2") {
        auto *host = new WebViweContainer(this);
        host->hide();
        m_startingApps[host] = app;
        connectMessages(host);
        connect(host, &WebViweContainer::signalWebView2loadBlankUrlEnd, this, [this, host] {
            if (m_startingApps.contains(host))
                addAppTab(host, m_startingApps.take(host));
        });
    }
}

void WgtQuorvaleHome::addAppTab(QWidget *page, const QVariantMap &app)
{
    stackedWidget->addWidget(page);
    const int index = m_pTabBar->addTab(tabTextOf(app));
    m_pTabBar->setTabData(index, app);
    m_pTabBar->setCurrentIndex(index);
    if (QWidget *closeButton = m_pTabBar->tabButton(index, QTabBar::RightSide))
        closeButton->setToolTip(tr("close"));
    layOutTabBar();
}

void WgtQuorvaleHome::OnCurrentRowChange(int index)
{
    QVariantMap tab = m_pTabBar->tabData(index).toMap();
    if (tab.isEmpty())
        return;
    stackedWidget->setCurrentIndex(index);
    if (!tab["isReload"].toBool())
        return;
    tab["isReload"] = !playermodule::isConnectedToInternet();
    m_pTabBar->setTabData(index, tab);

    const QString url = tab["url"].toString();
    Log::info("WgtQuorvaleHome::OnCurrentRowChange", "{} url: {}", m_pTabBar->tabText(index).toStdString(),
              withoutQuery(url));
    index == 0 ? m_wgtWebViewCommon->loadUrl(url) : loadApp(stackedWidget->widget(index), tab);
}

// A page keeps the kind that it was created with, whichever kind a later request names.
void WgtQuorvaleHome::loadApp(QWidget *page, const QVariantMap &app)
{
    if (app["appId"] == sceneryAppId) {
        m_pPopupFrame->hide();
        m_pPopupView->closeWebView();
    }
    if (app["webViewType"] == "webview2" || app["webViewType"] == "miniblink") {
        const QString url = app["url"].toString();
        m_trustedApps.erase(page);
        if (carriesUserToken(url)) // an app of the service, whichever host it is on
            m_trustedApps.try_emplace(page, url);
        if (auto *host = qobject_cast<WebViweContainer *>(page))
            host->loadUrl(url);
        else
            static_cast<WgtMiniBlinkPlus *>(page)->loadUrl(url, false);
    }
    recordOpening(app["appId"].toString());
}

void WgtQuorvaleHome::OnCloseTab(int index)
{
    if (index <= 0)
        return;
    QWidget *page = stackedWidget->widget(index);
    if (m_pTabBar->tabData(index).toMap().value("appId") == sceneryAppId || m_pPopupFrame->parent() == page) {
        closePopup();
        m_pPopupFrame->setParent(m_pQuorvaleHome);
    }
    stackedWidget->removeWidget(page);
    m_trustedApps.erase(page);
    page->deleteLater();
    m_pTabBar->removeTab(index);
    layOutTabBar();
}

void WgtQuorvaleHome::OnGetClientInfoData(QJsonObject &param)
{
    const QJsonObject info = clientInfo(param);
    if (auto *messages = qobject_cast<WebMessageProcessor *>(sender()))
        messages->notifyWebText(WebMessageProcessor::GetClientInfoData,
                                JsonObjectToString(info, QJsonDocument::Compact));
    else
        JsBridgeInst()->clientInfoData = info;
}

void WgtQuorvaleHome::OnLoginout()
{
    if (m_pWgtTabTitle->isHidden())
        OnShowOrExitFullScreen();
    closePopup();
    for (WebViweContainer *host : std::exchange(m_startingApps, {}).keys())
        host->deleteLater();

    const QSignalBlocker loadNothing(m_pTabBar);
    while (m_pTabBar->count() > 1)
        OnCloseTab(1);
    m_pTabBar->removeTab(0);
    m_wgtWebViewCommon->closeWebView();
    m_isHomeLoaded = false;
    m_pendingApp = {};
}
