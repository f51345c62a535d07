#include "pages/web/WgtMiniBlinkPlus.h"

#include "pages/web/MgrMiniBlink.h"
#include "widgets/notices/CommonUi.h"
#include "widgets/notices/QvWgtWaiting.h"

#include <PlatformWebView/EngineBinding.h>
#include <PlatformWebView/View.h>

namespace {

constexpr int loadTimeoutMs = 20000;

} // namespace

WgtMiniBlinkPlus::WgtMiniBlinkPlus(QWidget *parent)
    : WgtFullScreenHelper(parent)
    , m_pWaiting(std::make_shared<QvWgtWaiting>(tr("Data loading..."), loadTimeoutMs, parent))
{
    SetShowExitTip(false);
    // Queued, so that the panel is gone when the message appears.
    connect(m_pWaiting.get(), &QvWgtWaiting::signalTimeout, this, &WgtMiniBlinkPlus::onTimeout, Qt::QueuedConnection);
}

MgrMiniBlink *WgtMiniBlinkPlus::getMgr()
{
    if (!m_pMgrMiniBlink) {
        m_pMgrMiniBlink = new MgrMiniBlink(this, WKE_WINDOW_TYPE_CONTROL);
        connect(m_pMgrMiniBlink, &MgrMiniBlink::signalLoadFinish, this, [this] { setWaiting(false); });
        connect(m_pMgrMiniBlink, &MgrMiniBlink::signalShowWindow, this, &WgtMiniBlinkPlus::signalShowWindow);
        if (auto *view = qobject_cast<webview::View *>(webEngine().wkeGetWindowHandle(getWebView())))
            m_loadingSign.watch(view);
    }
    return m_pMgrMiniBlink;
}

bool WgtMiniBlinkPlus::loadUrl(const QString &url, bool suppressWaiting)
{
    const bool isLoading = getMgr()->LoadUrl(url);
    if (isLoading) {
        setWaiting(!suppressWaiting);
        m_loadingSign.setWanted(suppressWaiting);
    }
    return isLoading;
}

QString WgtMiniBlinkPlus::url() const
{
    return m_pMgrMiniBlink ? m_pMgrMiniBlink->url() : QString();
}

qint64 WgtMiniBlinkPlus::runJS(const std::string &script)
{
    return getMgr()->RunJS(script);
}

void *WgtMiniBlinkPlus::getWebView()
{
    return getMgr()->GetWebView();
}

void WgtMiniBlinkPlus::ChangeConfig()
{
    getMgr()->ChangeConfig();
}

// The panel is a window of its own, and must not float over other modules.
void WgtMiniBlinkPlus::setWaiting(bool isWaiting)
{
    m_isWaiting = isWaiting;
    if (isWaiting && isVisible())
        m_pWaiting->startWaiting(parentWidget());
    else
        m_pWaiting->stopWaiting();
}

void WgtMiniBlinkPlus::onTimeout()
{
    if (parentWidget())
        ShowMessageBox(MessageError, tr("Error"),
                       tr("Request failed. Please check the status of the computer networking"), parentWidget());
}

void WgtMiniBlinkPlus::showEvent(QShowEvent *)
{
    setWaiting(m_isWaiting);
}

void WgtMiniBlinkPlus::hideEvent(QHideEvent *)
{
    m_pWaiting->stopWaiting();
}

void WgtMiniBlinkPlus::moveEvent(QMoveEvent *)
{
    m_pWaiting->_MoveToCenter(parentWidget());
}

void WgtMiniBlinkPlus::resizeEvent(QResizeEvent *)
{
    if (m_pMgrMiniBlink)
        m_pMgrMiniBlink->ResizeWebWindow();
    m_pWaiting->_MoveToCenter(parentWidget());
}
