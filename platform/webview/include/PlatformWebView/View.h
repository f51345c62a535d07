#pragma once

#include <PlatformWebView/Export.h>

#include <QJsonValue>
#include <QTimer>
#include <QUrl>
#include <QWidget>

#include <functional>

class QLabel;

namespace webview {

class Page;
enum class PageEvent;

// Shows a web page, which runs in a process of its own. GUI thread only.
//
// Pages are large, so hidden ones wait until the first that the operator opens has been loaded.
// "about:blank" needs no engine. A page that has failed to load, or not loaded in time, is loaded again when the parent
// is shown again.
//
// Only documents with a trusted origin (see Policy) may call the program, get messages from it, and replace the
// clipboard after a click. A frame also needs a trusted page around it.
//
// All signals come from the event loop, so their receivers may open dialogs, load another page or delete the view
// later.
class PLATFORMWEBVIEW_API View : public QWidget
{
    Q_OBJECT

public:
    // All pages stand still while it runs: it must not wait.
    using FunctionHandler = std::function<QJsonValue(const QString &name, const QStringList &arguments)>;

    // Changes apply from the next load on.
    struct Options
    {
        QString userAgent =
            "Mozilla/5.0 (X11; Linux x86_64) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/87.0 Safari/537.36";
        bool hasMessages = false; // gives the main frame the object chrome.webview
        bool opensDevTools = false;
        QStringList functions; // global functions of every frame
        FunctionHandler functionHandler;
    };
    Options options;

    explicit View(QWidget *parent);
    ~View() override;

    // Replaces the page, also one that hangs or has crashed. Fails for schemes other than http and https.
    void load(const QString &url);
    QString url() const;

    // Runs in the main frame. `done` gets the script's value, or an invalid one when there is no page.
    void runScript(const QString &script, const std::function<void(const QVariant &)> &done = {});

    // Delivered only if the main frame holds a trusted document.
    void postMessage(const QString &message);

signals:
    void loadStarted();
    void documentReady();
    void contentShown(); // the page isn't blank any more
    void loadFinished(bool isSuccess);
    void fullScreenChanged(bool isFullScreen);
    void closeRequested();
    void messageReceived(const QString &message);

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    void openWaitingPage();
    static void openHiddenPages();
    void noteProgress(PageEvent event);
    void closePage();
    void showNotice(const QString &text);
    void defer(std::function<void()> action);
    QString handleCall(const QUrl &frameUrl, const QString &name, const QString &argumentsJson);
    bool mayCall(const QUrl &frameUrl, const QString &name);

    QString m_url = "about:blank";
    bool m_isWaiting = false;
    bool m_hasNewDocument = false; // since the last load began
    bool m_hasFailed = false;      // the page shows an error, or nothing in time
    bool m_hasReportedRefusal = false;
    QTimer m_loadTimer{this}; // runs until the first load ends
    int m_loadNumber = 0;
    Page *m_page = nullptr;
    QLabel *m_notice;
};

} // namespace webview
