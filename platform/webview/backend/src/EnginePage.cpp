// A page in Qt WebEngine.

#include "CertificateCheck.h"
#include "EngineTrust.h"
#include "FrameLocks.h"
#include "Page.h"
#include "Question.h"

#include <Deployment/Deployment.h>
#include <PlatformOs/Folders.h>
#include <WebBackend/Export.h>

#include <QApplication>
#include <QAuthenticator>
#include <QDir>
#include <QElapsedTimer>
#include <QFileDialog>
#include <QFileInfo>
#include <QMimeDatabase>
#include <QNetworkProxyFactory>
#include <QPointer>
#include <QRegularExpression>
#include <QScopeGuard>
#include <QShortcut>
#include <QWebEngineCertificateError>
#include <QWebEngineDownloadItem>
#include <QWebEngineFullScreenRequest>
#include <QWebEngineProfile>
#include <QWebEngineScript>
#include <QWebEngineScriptCollection>
#include <QWebEngineSettings>
#include <QWebEngineView>

#include <memory>

namespace webview {

namespace {

using Profile = std::shared_ptr<QWebEngineProfile>;

constexpr int inputEffectMs = 5000; // as in the engine

// The engine's own page about a failed load shows the URL, whose query has the user's token.
constexpr char withoutTokens[] = R"(
    if (location.protocol === 'chrome-error:')
        for (const url of document.querySelectorAll('[jscontent=failedUrl]'))
            url.textContent = url.textContent.split('?')[0];)";

// By user agent. They keep everything in memory. The application owns what is left at its end.
QHash<QString, Profile> &profiles()
{
    static auto *const all = new QHash<QString, Profile>;
    return *all;
}

void onDownloadRequested(QWebEngineDownloadItem *download);

bool isOfOneSite(const QUrl &left, const QUrl &right)
{
    return left.scheme() == right.scheme() && left.host() == right.host() && left.port() == right.port();
}

// The site that the file belongs to. A page may have made it itself.
QUrl sourceOf(const QWebEngineDownloadItem &download)
{
    return download.url().scheme() == "blob" ? QUrl(download.url().path()) : download.url();
}

Profile profileFor(const PageSetup &setup)
{
    Profile &profile = profiles()[setup.userAgent];
    if (profile)
        return profile;

    profile = Profile(new QWebEngineProfile(qApp), [](QWebEngineProfile *unused) {
        // A download's destructor uses the profile, which is half destroyed when it deletes its children.
        for (auto *download : unused->findChildren<QWebEngineDownloadItem *>()) {
            download->cancel();
            delete download;
        }
        unused->deleteLater();
    });
    profile->setHttpUserAgent(setup.userAgent);
    profile->setHttpAcceptLanguage(QLocale().name().replace('_', '-'));
    QWebEngineSettings *settings = profile->settings();
    settings->setAttribute(QWebEngineSettings::FullScreenSupportEnabled, true);
    settings->setAttribute(QWebEngineSettings::FocusOnNavigationEnabled, false);
    settings->setAttribute(QWebEngineSettings::JavascriptCanOpenWindows, false); // only on a click
    settings->setUnknownUrlSchemePolicy(QWebEngineSettings::DisallowUnknownUrlSchemes);
    QObject::connect(profile.get(), &QWebEngineProfile::downloadRequested, onDownloadRequested);
    return profile;
}

// For what a page accepts: suffixes and MIME types, also like "image/*". The operator can choose all other files, too.
QStringList nameFilters(const QStringList &types)
{
    QStringList patterns;
    for (const QString &type : types) {
        if (type.startsWith('.'))
            patterns << '*' + type;
        for (const QMimeType &known : type.contains('/') ? QMimeDatabase().allMimeTypes() : QList<QMimeType>()) {
            if (QDir::match(type, known.name()))
                patterns << known.globPatterns();
        }
    }
    const QString allFiles = QFileDialog::tr("All Files (*)");
    return patterns.isEmpty() ? QStringList(allFiles)
                              : QStringList{types.join(", ") + " (" + patterns.join(' ') + ')', allFiles};
}

// The page that the engine demands for a link to a new window. It only passes the URL on.
class LinkTarget final : public QWebEnginePage
{
public:
    LinkTarget(QWebEngineProfile *profile, const std::function<void(const QString &)> &open, QObject *parent)
        : QWebEnginePage(profile, parent), m_open(open)
    {
    }

protected:
    bool acceptNavigationRequest(const QUrl &url, NavigationType, bool) override
    {
        if (url.scheme() == "about")
            return true; // the page may set the address later
        if (!std::exchange(m_isUsed, true))
            m_open(url.toString(QUrl::FullyEncoded));
        deleteLater();
        return false;
    }

    void javaScriptAlert(const QUrl &, const QString &) override {}
    bool javaScriptConfirm(const QUrl &, const QString &) override { return false; }
    bool javaScriptPrompt(const QUrl &, const QString &, const QString &, QString *) override { return false; }

private:
    const std::function<void(const QString &)> m_open;
    bool m_isUsed = false;
};

// Owned by its view.
class EnginePage final : public QWebEnginePage, public Page
{
public:
    EnginePage(const PageSetup &setup, const Profile &profile, QWebEngineView *view)
        : QWebEnginePage(profile.get(), view), m_setup(setup), m_view(view)
    {
        // The profile must outlive the base class, and so cannot be a member.
        connect(this, &QObject::destroyed, [profile] {});

        QWebEngineScript script;
        script.setSourceCode(setup.startScript);
        script.setInjectionPoint(QWebEngineScript::DocumentCreation);
        script.setWorldId(QWebEngineScript::MainWorld);
        script.setRunsOnSubFrames(true);
        scripts().insert(script);

        QWebEngineScript errorPage;
        errorPage.setSourceCode(withoutTokens);
        errorPage.setInjectionPoint(QWebEngineScript::DocumentReady);
        errorPage.setWorldId(QWebEngineScript::ApplicationWorld);
        errorPage.setRunsOnSubFrames(true);
        scripts().insert(errorPage);

        connect(this, &QWebEnginePage::loadStarted, [this] { report(PageEvent::LoadStarted); });
        connect(this, &QWebEnginePage::loadFinished, [this](bool ok) {
            adoptBackground();
            report(ok ? PageEvent::Loaded : PageEvent::LoadFailed);
        });
        connect(this, &QWebEnginePage::windowCloseRequested, [this] { report(PageEvent::CloseRequested); });
        connect(this, &QWebEnginePage::renderProcessTerminated, [this] { report(PageEvent::Crashed); });
        connect(this, &QWebEnginePage::fullScreenRequested, [this](QWebEngineFullScreenRequest request) {
            if (request.toggleOn() && !mayFillScreen(request.origin()))
                return request.reject();
            request.accept();
            report(request.toggleOn() ? PageEvent::EnteredFullScreen : PageEvent::LeftFullScreen);
        });
        // Without an answer a page would wait for ever, for the computer's position for example.
        connect(this, &QWebEnginePage::featurePermissionRequested, [this](const QUrl &origin, Feature feature) {
            setFeaturePermission(origin, feature, PermissionDeniedByUser);
        });

        connect(this, &QWebEnginePage::loadStarted, [this] { m_hasLoggedInToProxy = false; });
        connect(this, &QWebEnginePage::proxyAuthenticationRequired, this, &EnginePage::logInToProxy);

        auto *devToolsKey = new QShortcut(Qt::Key_F12, view);
        devToolsKey->setContext(Qt::WidgetWithChildrenShortcut);
        connect(devToolsKey, &QShortcut::activated, this, [this] { openDevTools(); });

        view->installEventFilter(this);
        view->setPage(this);
        load(setup.url);
        if (setup.opensDevTools)
            openDevTools();
    }

    QWidget *widget() override { return m_view; }
    QUrl currentUrl() const override { return url(); }

    void runScript(const QString &script, const std::function<void(const QVariant &)> &done) override
    {
        done ? runJavaScript(script, done) : runJavaScript(script);
    }

    void dispose() override
    {
        m_isDisposed = true;
        if (m_openDialogs == 0)
            return delete m_view;

        // The engine is on the stack, below a dialog's event loop.
        for (QDialog *dialog : m_view->findChildren<QDialog *>())
            dialog->reject();
        m_view->setParent(nullptr);
    }

    bool hasRecentInput() const override { return m_lastInput.isValid() && !m_lastInput.hasExpired(inputEffectMs); }

    // The engine expects the decision before this returns. It says neither whether the operator has clicked nor which
    // frame wants the file, and a frame could open one file dialog after the other.
    void save(QWebEngineDownloadItem *download)
    {
        const bool isAsked = m_hasInput && m_view->isVisible();
        const bool isExpected = !m_hasRefused && m_setup.isTrusted(sourceOf(*download), url());
        if (!m_setup.chooseSavePath || !(isAsked || isExpected))
            return;
        const QPointer<QWebEngineDownloadItem> alive(download);
        const QString path = withDialog([&] { return m_setup.chooseSavePath(download->suggestedFileName()); });
        if (path.isEmpty()) {
            m_hasInput = false;
            m_hasRefused = true;
        }
        if (path.isEmpty() || !alive || m_isDisposed)
            return;
        const QFileInfo file(path);
        download->setDownloadDirectory(file.path());
        download->setDownloadFileName(file.fileName());
        const auto isCancelled = std::make_shared<bool>(false);
        std::function<void()> hide;
        if (m_setup.showDownload)
            hide = m_setup.showDownload(file.fileName(), [alive, isCancelled] {
                *isCancelled = true;
                if (alive)
                    alive->cancel();
            });
        connect(download, &QWebEngineDownloadItem::finished, [=, report = m_setup.reportDownload] {
            if (hide)
                hide();
            if (!*isCancelled)
                report(download->state() == QWebEngineDownloadItem::DownloadCompleted);
            download->deleteLater();
        });
        // When its own retries have failed, the engine waits for a resume, for which the client has no button.
        connect(download, &QWebEngineDownloadItem::stateChanged, [download](int state) {
            if (state == QWebEngineDownloadItem::DownloadInterrupted)
                QMetaObject::invokeMethod(download, &QWebEngineDownloadItem::cancel, Qt::QueuedConnection);
        });
        download->accept();
    }

protected:
    // The engine's widget in the view gets the input.
    bool eventFilter(QObject *object, QEvent *event) override
    {
        if (event->type() == QEvent::ChildAdded && object == m_view)
            static_cast<QChildEvent *>(event)->child()->installEventFilter(this);
        else if (object == m_view->focusProxy() &&
                 (event->type() == QEvent::MouseButtonPress || event->type() == QEvent::KeyPress)) {
            m_hasInput = true;
            m_lastInput.start();
        }
        return false;
    }

    bool javaScriptPrompt(const QUrl &frameUrl, const QString &message, const QString &defaultValue,
                          QString *result) override
    {
        if (m_isDisposed)
            return false;
        if (message.startsWith(callPrefix)) {
            *result = m_setup.onCall(frameUrl, message.mid(qstrlen(callPrefix)), defaultValue);
            return true;
        }
        return ask(Question::Prompt, frameUrl, message, defaultValue, result);
    }

    void javaScriptAlert(const QUrl &frameUrl, const QString &message) override
    {
        ask(Question::Alert, frameUrl, message);
    }

    bool javaScriptConfirm(const QUrl &frameUrl, const QString &message) override
    {
        return ask(Question::Confirm, frameUrl, message);
    }

    QWebEnginePage *createWindow(WebWindowType) override
    {
        delete m_linkTarget;
        if (m_setup.openLink)
            m_linkTarget = new LinkTarget(profile(), m_setup.openLink, this);
        return m_linkTarget;
    }

    // The engine's own dialog would block all windows, and with them the alarms.
    QStringList chooseFiles(FileSelectionMode mode, const QStringList &, const QStringList &types) override
    {
        return withDialog([&] {
            QFileDialog dialog(m_view);
            dialog.setWindowModality(Qt::WindowModal);
            dialog.setOption(QFileDialog::HideNameFilterDetails);
            dialog.setNameFilters(nameFilters(types));
            dialog.setFileMode(mode == FileSelectOpen           ? QFileDialog::ExistingFile
                               : mode == FileSelectOpenMultiple ? QFileDialog::ExistingFiles
                                                                : QFileDialog::Directory);
            return dialog.exec() == QDialog::Accepted ? dialog.selectedFiles() : QStringList();
        });
    }

    // Console messages come with the page's URL, and so with its tokens.
    void javaScriptConsoleMessage(JavaScriptConsoleMessageLevel, const QString &, int, const QString &) override {}

    bool certificateError(const QWebEngineCertificateError &error) override
    {
        std::vector<std::string> authorityFiles{deployment::extraCertificateFile()};
        // The engine has a list of CAs of its own, which lacks those that an administrator has added to the system's.
        if (error.error() == QWebEngineCertificateError::CertificateAuthorityInvalid)
            authorityFiles.push_back(os::systemCertificateFile());
        return isCertified(error.certificateChain(), error.url().host(QUrl::FullyEncoded), authorityFiles);
    }

private:
    // Another site's frame could imitate the client, and a page in the background would come to the front.
    bool mayFillScreen(const QUrl &frameUrl) const
    {
        return m_view->isVisible() && (isOfOneSite(frameUrl, url()) || m_setup.isTrusted(frameUrl, url()));
    }

    // A page can ask again and again. From its second question on, the operator can refuse the rest. In the background
    // it can't ask, as in a browser.
    bool ask(Question::Kind kind, const QUrl &frameUrl, const QString &message, const QString &defaultAnswer = {},
             QString *answer = nullptr)
    {
        if (m_isSilenced || !m_view->isVisible())
            return false;
        return withDialog([&] {
            Question question(kind, frameUrl.host(), message, defaultAnswer, m_view);
            if (m_hasAsked)
                question.offerSilence();
            m_hasAsked = true;
            const bool isAccepted = question.exec() == QDialog::Accepted;
            m_isSilenced = question.isSilenceChosen();
            if (answer && isAccepted)
                *answer = question.answer();
            return isAccepted;
        });
    }

    // One at a time: frames run in processes of their own.
    template <class Show>
    std::invoke_result_t<Show> withDialog(Show show)
    {
        if (m_isDisposed || m_openDialogs > 0)
            return std::invoke_result_t<Show>();
        ++m_openDialogs;
        const auto leave = qScopeGuard([this] {
            if (--m_openDialogs == 0 && m_isDisposed)
                m_view->deleteLater();
        });
        return show();
    }

    // The engine reads the proxy's address from the system's settings, but not the login. While the proxy refuses that,
    // the engine asks again, up to 32 times: enough to lock the user's account.
    void logInToProxy(const QUrl &url, QAuthenticator *login, const QString &host)
    {
        *login = QAuthenticator(); // unless it is filled, the engine gives up
        if (std::exchange(m_hasLoggedInToProxy, true))
            return;
        for (const QNetworkProxy &proxy : QNetworkProxyFactory::systemProxyForQuery(QNetworkProxyQuery(url))) {
            if (proxy.hostName() == host && !proxy.user().isEmpty()) {
                login->setUser(proxy.user());
                login->setPassword(proxy.password());
            }
        }
    }

    void report(PageEvent event)
    {
        if (!m_isDisposed)
            m_setup.onEvent(event);
    }

    // The engine paints it where a page has not been drawn yet, as after a change to full screen.
    void adoptBackground()
    {
        const QString script = "getComputedStyle(document.body).backgroundColor";
        runJavaScript(script, QWebEngineScript::ApplicationWorld, [this](const QVariant &color) {
            const QRegularExpression rgb("^rgb\\((\\d+), (\\d+), (\\d+)\\)$");
            if (const auto parts = rgb.match(color.toString()); parts.hasMatch())
                setBackgroundColor({parts.captured(1).toInt(), parts.captured(2).toInt(), parts.captured(3).toInt()});
        });
    }

    void openDevTools()
    {
        if (!devToolsPage()) {
            auto *tools = new QWebEngineView(m_view);
            tools->setWindowFlag(Qt::Window);
            tools->resize(900, 600);
            setDevToolsPage(tools->page());
        }
        devToolsPage()->view()->show();
    }

    const PageSetup m_setup;
    QWebEngineView *const m_view;
    QPointer<QWebEnginePage> m_linkTarget;
    int m_openDialogs = 0;
    QElapsedTimer m_lastInput;
    bool m_hasInput = false; // a click or key since the operator has last refused a download
    bool m_hasRefused = false;
    bool m_hasAsked = false;
    bool m_hasLoggedInToProxy = false; // since the page began to load
    bool m_isSilenced = false;
    bool m_isDisposed = false;
};

void onDownloadRequested(QWebEngineDownloadItem *download)
{
    if (auto *page = dynamic_cast<EnginePage *>(download->page()))
        page->save(download);
}

} // namespace

// A profile brings up the browser's threads and the process from which it forks those of the pages.
extern "C" WEBBACKEND_API void startBrowser()
{
    correctFrameLocks();
    trustAuthorities(deployment::extraCertificateFile());
    QWebEngineProfile();
}

extern "C" WEBBACKEND_API Page *createPage(const PageSetup &setup, QWidget *parent)
{
    return new EnginePage(setup, profileFor(setup), new QWebEngineView(parent));
}

// Each profile ends with its last page.
extern "C" WEBBACKEND_API void forgetStorage()
{
    profiles().clear();
}

} // namespace webview
