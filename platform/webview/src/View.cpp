/*
 * Shows one page at a time and passes events and calls between it and the program. load() marks a
 * web address as waiting, and openWaitingPage() later creates the page for it. The engine's
 * callbacks end in noteProgress() and handleCall(), which update the state at once but leave
 * signals to defer(). Each deferred action belongs to a load number, and closePage() raises that
 * number, which silences whatever the old page has queued. All views share hasLoadedPage, which
 * ends the waiting of hidden ones.
 */
#include <PlatformWebView/View.h>

#include <PlatformWebView/Policy.h>

#include "Page.h"
#include "StartScript.h"

#include <QApplication>
#include <QClipboard>
#include <QJsonArray>
#include <QJsonDocument>
#include <QLabel>
#include <QVBoxLayout>

namespace webview {

namespace {

constexpr int loadTimeoutMs = 20000;

// Set when the first load in any view ends or times out, and never reset.
bool hasLoadedPage = false;

// Another site's page could make a trusted frame act for it.
bool isTrusted(const QUrl &frameUrl, const QUrl &pageUrl)
{
    const QStringList &origins = policy().trustedOrigins;
    return origins.contains(originOf(frameUrl)) && origins.contains(originOf(pageUrl));
}

// The name of a message to the program; pages send JSON objects.
QString nameOf(const QString &message)
{
    // Text that is not a JSON object gives an empty name, which mayCall() checks like any other.
    return QJsonDocument::fromJson(message.toUtf8())["name"].toString();
}

} // namespace

View::View(QWidget *parent) : QWidget(parent), m_notice(new QLabel(this))
{
    setObjectName("webView");
    m_notice->setObjectName("webNotice");
    m_notice->setAlignment(Qt::AlignCenter);
    m_notice->setStyleSheet("background: white; color: #7A8A99; font-size: 14px;");
    m_notice->hide();
    connect(m_notice, &QLabel::linkActivated, this, [this] { load(m_url); });

    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins({});
    layout->addWidget(m_notice);
    m_loadTimer.setSingleShot(true);
    m_loadTimer.setInterval(loadTimeoutMs);
    // A document that is ready in time is no failure, even if its load still goes on. Either way
    // the hidden views need not wait longer.
    connect(&m_loadTimer, &QTimer::timeout, this, [this] {
        m_hasFailed = !m_hasNewDocument;
        openHiddenPages();
    });
    // The parent's show events start a waiting page and retry a failed one.
    if (parent)
        parent->installEventFilter(this);
}

View::~View()
{
    // The page's callbacks hold a pointer to this view, so they have to end before its members go.
    closePage();
}

void View::load(const QString &url)
{
    // Must come before the defer() calls below: it raises the load number, and actions queued
    // under the old one never run.
    closePage();
    m_notice->hide();
    m_url = url;

    m_loadTimer.stop();
    m_hasReportedRefusal = m_hasFailed = false;
    // Only http and https URLs with a host have an origin. Others never reach the engine, and of
    // these only about:blank counts as loaded.
    m_isWaiting = !originOf(QUrl(url)).isEmpty();
    if (!m_isWaiting) {
        defer([this] { emit loadStarted(); });
        defer([this] { emit loadFinished(m_url == "about:blank"); });
        return;
    }

    // Otherwise the page keeps waiting until the parent is shown or openHiddenPages() runs.
    if (hasLoadedPage || !parentWidget() || parentWidget()->isVisible())
        defer([this] { openWaitingPage(); });
}

bool View::eventFilter(QObject *, QEvent *event)
{
    // Several show events may queue the same step, yet it happens once: openWaitingPage() clears
    // m_isWaiting, and load() raises the load number, which drops the other retries.
    if (event->type() == QEvent::Show && m_isWaiting)
        defer([this] { openWaitingPage(); });
    else if (event->type() == QEvent::Show && m_hasFailed)
        defer([this] { load(m_url); });
    return false;
}

// A load also fails when it turns out to be a download, which leaves the document as it is.
void View::noteProgress(PageEvent event)
{
    if (event == PageEvent::LoadStarted) {
        m_hasNewDocument = false;
    } else if (event == PageEvent::Loaded || event == PageEvent::LoadFailed) {
        m_loadTimer.stop();
        // An error page has made its ready call by now, so m_hasNewDocument is true and the load
        // counts as failed. A download makes none, so the page is not loaded again at the next
        // show.
        m_hasFailed = event == PageEvent::LoadFailed && m_hasNewDocument;
    }
}

void View::openWaitingPage()
{
    // load(), a show event and openHiddenPages() can each queue this for the same load. Only the
    // first to run gets past here.
    if (!std::exchange(m_isWaiting, false))
        return;
    const CreatePage createPage = createPageFunction();
    if (!createPage) {
        showNotice(tr("This page needs the web engine, which is not installed."));
        return;
    }

    m_loadTimer.start();
    PageSetup setup;
    setup.url = QUrl(m_url);
    setup.userAgent = options.userAgent;
    setup.startScript = startScript(options);
    setup.opensDevTools = options.opensDevTools;
    setup.onCall = [this](const QUrl &frameUrl, const QString &name, const QString &arguments) {
        return handleCall(frameUrl, name, arguments);
    };
    // The state changes at once, but the signals wait: the engine stands still during the
    // callback, and a receiver may delete the page.
    setup.onEvent = [this](PageEvent event) {
        noteProgress(event);
        defer([this, event] {
            switch (event) {
            case PageEvent::LoadStarted:
                return emit loadStarted();
            case PageEvent::Loaded:
            case PageEvent::LoadFailed:
                openHiddenPages();
                return emit loadFinished(event == PageEvent::Loaded);
            case PageEvent::EnteredFullScreen:
            case PageEvent::LeftFullScreen:
                return emit fullScreenChanged(event == PageEvent::EnteredFullScreen);
            case PageEvent::CloseRequested:
                return emit closeRequested();
            case PageEvent::Crashed:
                // Also drops events that the crashed page has still queued. The notice comes after
                // it, so that its own signals carry the new load number.
                closePage();
                return showNotice(tr("This page has stopped working. <a href=\"reload\">Reload</a>"));
            }
        });
    };
    setup.isTrusted = isTrusted;
    setup.openLink = policy().openLink;
    setup.chooseSavePath = policy().chooseSavePath;
    setup.showDownload = policy().showDownload;
    setup.reportDownload = policy().reportDownload;
    m_page = createPage(setup, this);
    layout()->addWidget(m_page->widget());
}

// They would compete with the page that the operator waits for.
void View::openHiddenPages()
{
    if (std::exchange(hasLoadedPage, true))
        return;
    // Views without a waiting page are queued as well, but openWaitingPage() returns at once for
    // them.
    for (QWidget *widget : QApplication::allWidgets()) {
        if (auto *view = qobject_cast<View *>(widget))
            view->defer([view] { view->openWaitingPage(); });
    }
}

void View::closePage()
{
    ++m_loadNumber;
    // The pointer is cleared before dispose() runs, so code that is called meanwhile finds no
    // page.
    if (m_page)
        std::exchange(m_page, nullptr)->dispose();
}

// In place of a page: nobody has to wait for that any more.
void View::showNotice(const QString &text)
{
    m_notice->setText(text);
    m_notice->show();
    defer([this] { emit documentReady(); });
    defer([this] { emit loadFinished(false); });
}

// Runs `action` from the event loop, unless the page has been replaced by then.
void View::defer(std::function<void()> action)
{
    // Qt drops the queued call if the view is deleted first. The load number is taken now: an
    // action queued under 3 is skipped if the number is 4 when its turn comes.
    QMetaObject::invokeMethod(
        this,
        [this, action = std::move(action), loadNumber = m_loadNumber] {
            if (loadNumber == m_loadNumber)
                action();
        },
        Qt::QueuedConnection);
}

// Answers a prompt() of the start script, which waits for the result. Functions and the clipboard
// are therefore handled right here, while signals are deferred. An unknown name or a refused
// function gives [0], a refused copy [false].
QString View::handleCall(const QUrl &frameUrl, const QString &name, const QString &argumentsJson)
{
    QStringList arguments;
    for (const QJsonValue argument : QJsonDocument::fromJson(argumentsJson.toUtf8()).array())
        arguments << argument.toString();

    QJsonValue result = 0;
    if (name == readyCall) {
        // The engine's error pages come here, too. They have no origin, and count as failed once their load ends.
        m_hasNewDocument = true;
        // A document that arrives after the timeout clears the failure, so the next show does not
        // load it again.
        m_hasFailed = false;
        if (!originOf(frameUrl).isEmpty())
            defer([this] { emit documentReady(); });
    } else if (name == paintedCall) {
        defer([this] { emit contentShown(); });
    } else if (name == messageCall && options.hasMessages) {
        // The policy is asked about the name inside the message, not about messageCall.
        if (mayCall(frameUrl, nameOf(arguments.value(0))))
            defer([=] { emit messageReceived(arguments.value(0)); });
    } else if (name == copyCall) {
        const bool isAllowed = mayCall(frameUrl, name) && m_page && m_page->hasRecentInput();
        if (isAllowed && !arguments.isEmpty())
            QApplication::clipboard()->setText(arguments[0]);
        result = isAllowed;
    } else if (options.functions.contains(name) && mayCall(frameUrl, name)) {
        result = options.functionHandler(name, arguments);
    }
    return QJsonDocument(QJsonArray{result}).toJson(QJsonDocument::Compact);
}

// Admits a trusted frame in a trusted page, or a frame with the origin of the loaded URL if the
// call is among ownWindowCalls. Names in fullScreenCalls must also pass isExpected: from an
// untrusted page without a recent click or key they are refused, even if ownWindowCalls has them
// too.
bool View::mayCall(const QUrl &frameUrl, const QString &name)
{
    const QString origin = originOf(frameUrl);
    // Compared with m_url and not with url(), so the right does not pass to another origin that
    // the page navigates to.
    const bool isLoadedPage = !origin.isEmpty() && origin == originOf(QUrl(m_url));
    const bool isOwnPage = isTrusted(frameUrl, url());
    const bool isExpected =
        isVisible() && !window()->isMinimized() && (isOwnPage || (m_page && m_page->hasRecentInput()));
    if ((isOwnPage || (isLoadedPage && policy().ownWindowCalls.contains(name))) &&
        (isExpected || !policy().fullScreenCalls.contains(name)))
        return true;
    // The page chooses the name, so both texts are cut to a length that suits a log.
    if (!std::exchange(m_hasReportedRefusal, true) && policy().reportRefusal)
        policy().reportRefusal(name.left(50), origin.left(200));
    return false;
}

QString View::url() const
{
    const QUrl current = m_page ? m_page->currentUrl() : QUrl();
    // Without a page, or before it has a URL, this is the one given to load().
    return current.isEmpty() ? m_url : current.toString(QUrl::FullyEncoded);
}

void View::runScript(const QString &script, const std::function<void(const QVariant &)> &done)
{
    if (m_page)
        m_page->runScript(script, done);
    else if (done)
        done({});
}

void View::postMessage(const QString &message)
{
    // The script uses chrome.webview, which the start script creates only with
    // options.hasMessages.
    runScript(deliveryScript(message, policy().trustedOrigins));
}

} // namespace webview
