#include "pages/web/PageLoadingSign.h"

#include <PlatformWebView/View.h>

#include <QEvent>

namespace {

constexpr std::chrono::seconds longestBlank(5); // of a complete page: then it has nothing to show

} // namespace

PageLoadingSign::PageLoadingSign(QWidget *host) : QObject(host), m_host(host)
{
    host->installEventFilter(this);
    m_blankTimer.setSingleShot(true);
    m_blankTimer.setInterval(longestBlank);
    m_blankTimer.callOnTimeout(this, &PageLoadingSign::end);
}

void PageLoadingSign::watch(const webview::View *view)
{
    using webview::View;
    connect(view, &View::loadStarted, this, [=] {
        end();
        m_isLoading = m_isBlank = view->url() != "about:blank";
        update();
    });
    connect(view, &View::contentShown, this, &PageLoadingSign::end);
    connect(view, &View::loadFinished, this, [this](bool isSuccess) {
        m_isLoading = false;
        isSuccess ? update() : end();
    });
    connect(view, &QObject::destroyed, this, &PageLoadingSign::end);
}

void PageLoadingSign::setWanted(bool isWanted)
{
    m_isWanted = isWanted;
    update();
}

// A prepared page may have been loaded before its widget is shown.
bool PageLoadingSign::eventFilter(QObject *, QEvent *event)
{
    if (event->type() == QEvent::Show)
        update();
    return false;
}

void PageLoadingSign::update()
{
    if (!m_isWanted)
        return m_sign.reset();
    if (!m_isBlank || !m_host->isVisible())
        return;
    if (!m_sign)
        m_sign.emplace(QString(), m_host);
    if (!m_isLoading)
        m_blankTimer.start();
}

void PageLoadingSign::end()
{
    m_isBlank = false;
    m_blankTimer.stop();
    m_sign.reset();
}
