#include <PlatformWebView/View.h>

#include "Page.h"
#include "StartScript.h"

#include <Deployment/Deployment.h>

#include <QApplication>
#include <QJsonArray>
#include <QJsonDocument>
#include <QLabel>
#include <QVBoxLayout>

namespace webview {

namespace {

bool isPageOpen = false;

// As a page's location.origin has it; empty for a URL that is not on the web.
QString originOf(const QUrl &url)
{
    const int defaultPort = url.scheme() == "https" ? 443 : url.scheme() == "http" ? 80 : 0;
    if (defaultPort == 0 || url.host().isEmpty())
        return {};
    QUrl origin = url.adjusted(QUrl::RemoveUserInfo | QUrl::RemovePath | QUrl::RemoveQuery | QUrl::RemoveFragment);
    if (origin.port() == defaultPort)
        origin.setPort(-1);
    return origin.toString(QUrl::FullyEncoded);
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
    if (parent)
        parent->installEventFilter(this);
}

View::~View()
{
    closePage();
}

void View::load(const QString &url)
{
    closePage();
    m_notice->hide();
    m_url = url;

    const QString origin = originOf(QUrl(url));
    m_isWaiting = !origin.isEmpty();
    if (!m_isWaiting) {
        defer([this] { emit loadStarted(); });
        defer([this] { emit loadFinished(m_url == "about:blank"); });
        return;
    }

    m_trustedOrigins = QStringList{origin};
    for (const std::string &trusted : deployment::texts("webPages.trustedOrigins"))
        m_trustedOrigins << originOf(QUrl(QString::fromStdString(trusted)));
    m_trustedOrigins.removeAll({});
    if (isPageOpen || !parentWidget() || parentWidget()->isVisible())
        defer([this] { openWaitingPage(); });
}

bool View::eventFilter(QObject *, QEvent *event)
{
    if (event->type() == QEvent::Show && m_isWaiting)
        defer([this] { openWaitingPage(); });
    return false;
}

void View::openWaitingPage()
{
    if (!std::exchange(m_isWaiting, false))
        return;
    const CreatePage createPage = createPageFunction();
    if (!createPage) {
        showNotice(tr("This page needs the web engine, which is not installed."));
        defer([this] { emit documentReady(); });
        defer([this] { emit loadFinished(false); });
        return;
    }

    PageSetup setup{
        QUrl(m_url), options.storageFolder, options.userAgent, startScript(options), options.opensDevTools, {}, {}};
    setup.onCall = [this](const QUrl &frameUrl, const QString &name, const QString &arguments) {
        return handleCall(frameUrl, name, arguments);
    };
    setup.onEvent = [this](PageEvent event) {
        defer([this, event] {
            switch (event) {
            case PageEvent::LoadStarted:
                return emit loadStarted();
            case PageEvent::Loaded:
            case PageEvent::LoadFailed:
                return emit loadFinished(event == PageEvent::Loaded);
            case PageEvent::EnteredFullScreen:
            case PageEvent::LeftFullScreen:
                return emit fullScreenChanged(event == PageEvent::EnteredFullScreen);
            case PageEvent::CloseRequested:
                return emit closeRequested();
            case PageEvent::Crashed:
                closePage();
                return showNotice(tr("This page has stopped working. <a href=\"reload\">Reload</a>"));
            }
        });
    };
    m_page = createPage(setup, this);
    layout()->addWidget(m_page->widget());

    if (!std::exchange(isPageOpen, true)) {
        for (QWidget *widget : QApplication::allWidgets()) {
            if (auto *other = qobject_cast<View *>(widget))
                other->defer([other] { other->openWaitingPage(); });
        }
    }
}

void View::closePage()
{
    ++m_loadNumber;
    if (m_page)
        std::exchange(m_page, nullptr)->dispose();
}

void View::showNotice(const QString &text)
{
    m_notice->setText(text);
    m_notice->show();
}

// Runs `action` from the event loop, unless the page has been replaced by then.
void View::defer(std::function<void()> action)
{
    QMetaObject::invokeMethod(
        this,
        [this, action = std::move(action), loadNumber = m_loadNumber] {
            if (loadNumber == m_loadNumber)
                action();
        },
        Qt::QueuedConnection);
}

QString View::handleCall(const QUrl &frameUrl, const QString &name, const QString &argumentsJson)
{
    QStringList arguments;
    for (const QJsonValue argument : QJsonDocument::fromJson(argumentsJson.toUtf8()).array())
        arguments << argument.toString();
    const QString origin = originOf(frameUrl);
    const bool isTrusted = m_trustedOrigins.contains(origin);

    QJsonValue result = 0;
    if (name == readyCall && !origin.isEmpty()) // the engine's error pages have no origin
        defer([this] { emit documentReady(); });
    else if (name == messageCall && options.hasMessages)
        defer([=] { emit messageReceived(arguments.value(0), isTrusted); });
    else if (options.functions.contains(name))
        result = options.functionHandler(name, arguments, isTrusted);
    return QJsonDocument(QJsonArray{result}).toJson(QJsonDocument::Compact);
}

QString View::url() const
{
    const QUrl current = m_page ? m_page->currentUrl() : QUrl();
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
    runScript(deliveryScript(message, m_trustedOrigins));
}

} // namespace webview
