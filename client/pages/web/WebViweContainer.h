#pragma once

#include "pages/web/PageLoadingSign.h"
#include "pages/web/WebMessageProcessor.h"

#include <QWidget>

namespace webview {
class View;
}

// Shows a web page that exchanges messages with the client through a WebMessageProcessor. It starts with "about:blank".
class WebViweContainer : public QWidget
{
    Q_OBJECT

public:
    explicit WebViweContainer(QWidget *parent = nullptr);

    void loadUrl(const QString &url);
    // The same, and each navigation that ends also emits signalWebView2loadBlankUrlEnd.
    void loadPage(const QString &url);
    // What was loaded last; the page may have navigated since.
    QString url() const { return m_url; }

    WebMessageProcessor *getMessageProcessor() const { return m_processor; }

    // Off: the page keeps the size given to resizeWebView instead of filling the widget.
    void setAutoResize(bool isOn) { m_autoResize = isOn; }
    void resizeWebView(int width, int height);

    // Leaves the widget empty until the next loadUrl.
    void closeWebView();

public slots:
    void onPostMessageToWeb(QString clientNotifyWebMseeage);

signals:
    void signalWebView2NavigationBegin();
    void signalWebView2NavigationEnd(int iErrorCode); // 0 for success
    void signalShowFullScreen();
    void signalShowNormal();
    void signalCloseWidget();
    void signalWebView2loadBlankUrlEnd();

protected:
    void resizeEvent(QResizeEvent *event) override;
    void showEvent(QShowEvent *event) override;

private:
    void createWebView();
    void fitWebView();
    void onNavigationCompleted(bool isSuccess);

    webview::View *m_webView = nullptr;
    PageLoadingSign m_loadingSign{this};
    QString m_url = "about:blank";
    WebMessageProcessor *const m_processor;
    bool m_loadPage = false;
    bool m_autoResize = true;
    QRect m_bounds{0, 0, 0, 0};
};
