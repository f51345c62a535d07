#pragma once

#include "pages/web/PagePolicy.h"

#include <QJsonObject>
#include <QMap>
#include <QVariantMap>
#include <QWidget>

#include <map>

class FullScreenOwner;
class QPushButton;
class QStackedWidget;
class QTabBar;
class WebViweContainer;

// The village home page: a tab with the service's app centre, and a tab for each app that it opens. It also responds to
// the requests for client information and pop-ups of all pages that use the JavaScript bridge.
//
// An app request has the strings "url", "name", "appId" and "webViewType" ("webview2" or "miniblink"). Tab i shows page
// i of the stack, and its data is the request plus "isReload": whether the URL has yet to be loaded.
class WgtQuorvaleHome : public QWidget
{
    Q_OBJECT

public:
    explicit WgtQuorvaleHome(QWidget *parent = nullptr);

    // Adds the home tab, if there is none yet, and loads its page.
    void LoadQuorlaneHome(const QString &url);
    // Changes the home tab's URL, without leaving the app that is shown.
    void UpdateQuorlaneHome(const QString &url);
    // Opened as soon as the home page has loaded.
    void SetPendingApp(const QJsonObject &app) { m_pendingApp = app; }

    void exitFullScreen();

signals:
    // Emitted by the main window, to open an app.
    void signalOpenModelEdit(QJsonObject &param);
    // Such a request was refused, because too many apps are open.
    void signalChangeToBigScreen();

protected:
    void resizeEvent(QResizeEvent *event) override;
    void closeEvent(QCloseEvent *event) override;

private slots:
    void OnCurrentRowChange(int index);
    void OnCloseTab(int index);
    void OnShowOrExitFullScreen();
    void OnQuorvaleHomeAppClicked(QJsonObject &param);
    void OnGetClientInfoData(QJsonObject &param);
    void OnLoginout();
    void OnHomeLoadEnd(int iErrorCode);
    void onOpenWebWidget(QString url, int width, int height, QString webType);

private:
    void createWidgets();
    void connectMessages(WebViweContainer *host);
    void layOutTabBar();

    bool reopenApp(const QVariantMap &app);
    void openApp(const QVariantMap &app);
    void addAppTab(QWidget *page, const QVariantMap &app);
    void loadApp(QWidget *page, const QVariantMap &app);

    void placePopup();
    void closePopup();

    QWidget *m_pQuorvaleHome;
    QWidget *m_pWgtTabTitle;
    QPushButton *m_pBtnFullScreen;
    QPushButton *m_pBtnExit;
    QTabBar *m_pTabBar;
    QStackedWidget *stackedWidget;
    WebViweContainer *m_wgtWebViewCommon;
    QWidget *m_pPopupFrame;
    WebViweContainer *m_pPopupView;

    QMap<WebViweContainer *, QVariantMap> m_startingApps; // their hosts are not ready, and they have no tabs yet
    std::map<const QWidget *, TrustedPage> m_trustedApps; // by page
    QJsonObject m_pendingApp;
    bool m_isHomeLoaded = false;
    Qt::WindowFlags m_savedWindowFlags;
    FullScreenOwner *m_fullScreenOwner = nullptr; // while it fills the screen
};
