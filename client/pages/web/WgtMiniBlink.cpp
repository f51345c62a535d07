#include "pages/web/WgtMiniBlink.h"

#include "core/QvCore.h"
#include "globals/LogExcerpt.h"
#include "pages/web/PageLoadingSign.h"
#include "widgets/notices/CommonUi.h"

#include <Brannock/H5Url.h>
#include <Brannock/QvLocalConfig.h>
#include <PlatformWebView/EngineBinding.h>
#include <PlatformWebView/View.h>
#include <Quenby/Quenby.h>

#include <QHideEvent>
#include <QTimer>

void WgtMiniBlink::InitWebWindow(QWidget *host)
{
    m_pHost = host ? host : this;
    m_window.emplace(WKE_WINDOW_TYPE_CONTROL, m_pHost, m_pHost->rect());
    m_pHost->installEventFilter(this);
    if (const auto *view = qobject_cast<webview::View *>(webEngine().wkeGetWindowHandle(m_window->handle())))
        (new PageLoadingSign(m_pHost))->watch(view);
    if (const QvLocalConfig *config = localConfigInstance(); config->GetShowDevTool() == "true")
        webEngine().wkeSetDebugConfig(m_window->handle(), "showDevTools", config->GetDevToolPath().c_str());

    setObjectName("Dorvik");
    setStyleSheet("#Dorvik{border:solid;}");
    setWindowTitle("Telvarra5GQuorvill");
    m_pTimer = new QTimer(this);
    m_pTimer->setObjectName("loadTimer");
    m_pTimer->setSingleShot(true);
    m_pTimer->setInterval(loadTimeoutMs);
    connect(QvCore::Instance(), &QvCore::signalLogout, this, [this] { m_window->load("about:blank"); });
    connect(JsBridgeInst(), &Quenby::signalCloseWidget, this, &WgtMiniBlink::onCloseRequested);
    ConnectSignals();
}

void WgtMiniBlink::ConnectSignals()
{
    connect(JsBridgeInst(), &Quenby::signalLoadFinish, this, &WgtMiniBlink::onPageReady, Qt::UniqueConnection);
    connect(m_pTimer, &QTimer::timeout, this, &WgtMiniBlink::onLoadTimeout, Qt::UniqueConnection);
}

void WgtMiniBlink::loadUrl(const QString &url)
{
    m_window->load(url);
    m_window->setVisible(true);
}

void WgtMiniBlink::CloseWidget()
{
    m_pTimer->stop();
    m_window->setVisible(false);
    emit signalClose();
    close();
}

void WgtMiniBlink::onCloseRequested(void *view)
{
    if (view == m_window->handle())
        CloseWidget();
}

void WgtMiniBlink::onPageReady(void *view)
{
    if (view != m_window->handle() || !isVisible())
        return;
    m_pTimer->stop();
    m_window->setVisible(true);
}

void WgtMiniBlink::onLoadTimeout()
{
    const std::string loginPage = withoutQuery(QString::fromStdString(qv::GetH5Url(qv::H5URL_LOGIN, false)));
    const QString text = withoutQuery(m_window->url()) == loginPage
                             ? tr("Load login window failed,please check the network status of your computer")
                             : tr("Request failed. Please check the status of the computer networking");
    hide();
    emit signalClose();
    ShowMessageBox(MessageError, tr("Error"), text, this);
}

bool WgtMiniBlink::eventFilter(QObject *, QEvent *event)
{
    if (event->type() == QEvent::Resize)
        m_window->setGeometry(m_pHost->rect());
    return false;
}

// The main window also hides the dialog: at a sign-out, and when it is resized.
void WgtMiniBlink::hideEvent(QHideEvent *event)
{
    if (m_pTimer && !event->spontaneous())
        m_pTimer->stop();
}
