#pragma once

#include <QUrl>
#include <QVariant>
#include <QWidget>

#include <functional>

// The interface between a view and the library WebBackend, which holds the browser engine.
namespace webview {

// A page calls native code with prompt(callPrefix + name, arguments): no other call to the browser process returns a
// value while the script waits.
inline constexpr char callPrefix[] = "dorvik-native-call:";

enum class PageEvent { LoadStarted, Loaded, LoadFailed, EnteredFullScreen, LeftFullScreen, CloseRequested, Crashed };

// The callbacks run inside the engine, which stands still meanwhile.
struct PageSetup
{
    QUrl url;
    QString userAgent;
    QString startScript; // runs in each frame before the document's own scripts
    bool opensDevTools = false;
    std::function<void(PageEvent)> onEvent;
    std::function<QString(const QUrl &frameUrl, const QString &name, const QString &arguments)> onCall;
    std::function<bool(const QUrl &frameUrl, const QUrl &pageUrl)> isTrusted;

    // As in Policy; they may be empty.
    std::function<void(const QString &url)> openLink;
    std::function<QString(const QString &fileName)> chooseSavePath;
    std::function<std::function<void()>(const QString &fileName, std::function<void()> cancel)> showDownload;
    std::function<void(bool isSuccess)> reportDownload;
};

class Page
{
public:
    virtual QWidget *widget() = 0;
    virtual QUrl currentUrl() const = 0;
    virtual bool hasRecentInput() const = 0; // a click or key, which may have asked for what the page does now
    virtual void runScript(const QString &script, const std::function<void(const QVariant &)> &done) = 0;

    // Ends the callbacks and deletes the page as soon as that is safe.
    virtual void dispose() = 0;

protected:
    ~Page() = default;
};

// Exported by the backend as "createPage".
using CreatePage = Page *(*)(const PageSetup &setup, QWidget *parent);

// Starts the engine if need be. Null when it is not installed.
CreatePage createPageFunction();

} // namespace webview
