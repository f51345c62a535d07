#include "pages/web/WebViweContainer.h"

#include "globals/ClientVersion.h"

#include <PlatformWebView/View.h>

#include <QPointer>

WebViweContainer::WebViweContainer(QWidget *parent) : QWidget(parent), m_processor(new WebMessageProcessor(this))
{
    setObjectName("WebViweContainer");
    setWindowTitle(tr("WebViweContainer"));
    resize(786, 501);
    createWebView();
    connect(m_processor, &WebMessageProcessor::signalPostMessageToWeb, this, &WebViweContainer::onPostMessageToWeb);
}

void WebViweContainer::createWebView()
{
    using webview::View;
    m_webView = new View(this);
    m_webView->options.hasMessages = true;
    m_webView->options.userAgent += QString(" Dorvik_PC@") + g_clientVersion;
    m_webView->setGeometry(m_autoResize ? rect() : m_bounds);
    m_webView->show();

    m_loadingSign.watch(m_webView);
    connect(m_webView, &View::loadStarted, this, &WebViweContainer::signalWebView2NavigationBegin);
    connect(m_webView, &View::loadFinished, this, &WebViweContainer::onNavigationCompleted);
    connect(m_webView, &View::fullScreenChanged, this,
            [this](bool isFullScreen) { isFullScreen ? emit signalShowFullScreen() : emit signalShowNormal(); });
    connect(m_webView, &View::closeRequested, this, [this] {
        closeWebView();
        emit signalCloseWidget();
    });
    connect(m_webView, &View::messageReceived, m_processor, &WebMessageProcessor::processMessage);
    m_webView->load(m_url);
}

void WebViweContainer::closeWebView()
{
    if (!m_webView)
        return;
    m_webView->disconnect(this);
    m_webView->load("about:blank"); // ends the page now; the view itself may be on the stack
    m_webView->hide();
    std::exchange(m_webView, nullptr)->deleteLater();
}

void WebViweContainer::loadUrl(const QString &url)
{
    m_url = url;
    m_loadPage = false;
    m_webView ? m_webView->load(url) : createWebView();
}

void WebViweContainer::loadPage(const QString &url)
{
    loadUrl(url);
    m_loadPage = true;
}

void WebViweContainer::onNavigationCompleted(bool isSuccess)
{
    const QPointer<QObject> alive(this);
    emit signalWebView2NavigationEnd(isSuccess ? 0 : 1);
    if (alive && (m_loadPage || m_url == "about:blank"))
        emit signalWebView2loadBlankUrlEnd();
}

void WebViweContainer::onPostMessageToWeb(QString clientNotifyWebMseeage)
{
    if (m_webView)
        m_webView->postMessage(clientNotifyWebMseeage);
}

void WebViweContainer::resizeWebView(int width, int height)
{
    m_bounds = {0, 0, width, height};
    if (m_webView)
        m_webView->setGeometry(m_bounds);
}

void WebViweContainer::fitWebView()
{
    if (m_autoResize && m_webView)
        m_webView->setGeometry(rect());
}

void WebViweContainer::resizeEvent(QResizeEvent *)
{
    fitWebView();
}

void WebViweContainer::showEvent(QShowEvent *)
{
    fitWebView();
}
