#pragma once

#include <PlatformWebView/Export.h>

#include <QStringList>
#include <QUrl>

#include <functional>

namespace webview {

// What pages may do outside their own windows. The program sets it before it loads the first page; until then no page
// is trusted. GUI thread only.
struct Policy
{
    // Of documents that may call the program and get its data, such as "https://service.example:8443".
    QStringList trustedOrigins;

    // Calls that concern only the window of the page. The page that the program has loaded may make them, whoever it
    // belongs to.
    QStringList ownWindowCalls;

    // Calls that fill the screen or leave it. They count only from a page that the operator sees, and from another
    // site's only after a click or key there.
    QStringList fullScreenCalls;

    // For the log. Called for the first refusal after a load only, since a page can call in an endless loop.
    std::function<void(const QString &call, const QString &origin)> reportRefusal;

    // A link that would open a new window. The engine asks for it only on a click.
    std::function<void(const QString &url)> openLink;
    // Where to save a download; empty refuses it. May run an event loop. Other sites' pages and files get here only
    // after a click or key of the operator, and after a refusal all do only after the next.
    std::function<QString(const QString &fileName)> chooseSavePath;
    // Shows that a download runs, and calls `cancel` when the operator has had enough. The result is called at the end.
    std::function<std::function<void()>(const QString &fileName, std::function<void()> cancel)> showDownload;
    std::function<void(bool isSuccess)> reportDownload; // unless the operator has cancelled it
};

PLATFORMWEBVIEW_API Policy &policy();

// As a page's location.origin has it; empty for a URL that is not on the web.
PLATFORMWEBVIEW_API QString originOf(const QUrl &url);

} // namespace webview
