#include "pages/web/PageLinks.h"

#include <Tervain/Logger.h>

#include <QDesktopServices>
#include <QUrl>

void openInBrowser(const QString &address)
{
    const QUrl url(address);
    if (url.scheme() == "http" || url.scheme() == "https")
        QDesktopServices::openUrl(url);
    else
        Log::warn("openInBrowser", "a page's request to open a '{}' URL is refused", url.scheme().toStdString());
}
