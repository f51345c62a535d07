#include "pages/web/WebWindow.h"

#include "cloudapi/files/Machine.h"
#include "restmgr/JxHttpData.h"

#include <Pennock/Folders.h>
#include <PlatformOs/Folders.h>
#include <PlatformWebView/EngineBinding.h>
#include <Quenby/Quenby.h>

#include <QLabel>
#include <QTimer>

namespace {

constexpr char sessionToken[] = "sessionToken"; // the property of a window for the token at the time of its last load

void loadInto(void *handle, const QString &url)
{
    const EngineBinding &engine = webEngine();
    if (QWidget *window = engine.wkeGetWindowHandle(handle))
        window->setProperty(sessionToken, JxHttpData::Instance()->m_orgToken.get());
    engine.wkeLoadURL(handle, qUtf8Printable(url));
}

// A page may also have asked the client for the token, so its URL alone does not tell.
bool isOutdated(void *handle)
{
    const EngineBinding &engine = webEngine();
    JxHttpData *const session = JxHttpData::Instance();
    const QString url = engine.wkeGetURL(handle);
    return engine.wkeGetWindowHandle(handle)->property(sessionToken) != session->m_orgToken.get() ||
           session->withPresentTokens(url) != url;
}

void reportReady(void *view, void * = nullptr)
{
    emit JsBridgeInst()->signalLoadFinish(view);
}

} // namespace

const EngineBinding &webEngine()
{
    static const EngineBinding engine = [] {
        EngineBinding binding;
        binding.initialize();
        return binding;
    }();
    return engine;
}

bool reopenOutdatedPage(void *handle)
{
    if (!isOutdated(handle))
        return false;
    const auto reopen = [handle] {
        if (isOutdated(handle)) // a page calls this after each refused request
            loadInto(handle, JxHttpData::Instance()->withPresentTokens(webEngine().wkeGetURL(handle)));
    };
    QMetaObject::invokeMethod(webEngine().wkeGetWindowHandle(handle), reopen, Qt::QueuedConnection);
    return true;
}

WebWindow::WebWindow(int type, QWidget *host, const QRect &geometry)
    : m_handle(
          webEngine().wkeCreateWebWindow(type, host, geometry.x(), geometry.y(), geometry.width(), geometry.height()))
{
    if (!m_handle) {
        m_notice = new QLabel(tr("This page needs the web engine, which is not installed."), host);
        m_notice->setObjectName("webNotice");
        m_notice->setAlignment(Qt::AlignCenter);
        m_notice->hide();
        m_handle = m_notice;
        return;
    }
    const EngineBinding &engine = webEngine();
    engine.wkeSetLocalStorageFullPath(m_handle, qv::GetAppDataPathW().c_str());
    engine.wkeSetCspCheckEnable(m_handle, false);
    engine.wkeOnDocumentReady(m_handle, reportReady, nullptr);
    const std::string version = qv::GetFileVersion(os::programFile());
    engine.wkeSetUserAgent(m_handle, (engine.wkeGetUserAgent(m_handle) + (" Dorvik_PC@" + version)).c_str());
}

WebWindow::~WebWindow()
{
    webEngine().wkeDestroyWebWindow(m_handle);
    delete m_notice;
}

void WebWindow::load(const QString &url)
{
    loadInto(m_handle, url);
    if (m_notice && url != "about:blank")
        QTimer::singleShot(0, m_notice, [handle = m_handle] { reportReady(handle); });
}

QString WebWindow::url() const
{
    return webEngine().wkeGetURL(m_handle);
}

void WebWindow::setVisible(bool isVisible)
{
    webEngine().wkeShowWindow(m_handle, isVisible);
    if (m_notice)
        m_notice->setVisible(isVisible);
}

void WebWindow::setGeometry(const QRect &geometry)
{
    webEngine().wkeMoveWindow(m_handle, geometry.x(), geometry.y(), geometry.width(), geometry.height());
    if (m_notice)
        m_notice->setGeometry(geometry);
}
