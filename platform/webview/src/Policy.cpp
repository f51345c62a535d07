/*
 * Holds the one policy object of the process, and reduces URLs to origins that can be compared as
 * text.
 */
#include <PlatformWebView/Policy.h>

namespace webview {

Policy &policy()
{
    static Policy instance;
    return instance;
}

QString originOf(const QUrl &url)
{
    const int defaultPort = url.scheme() == "https" ? 443 : url.scheme() == "http" ? 80 : 0;
    if (defaultPort == 0 || url.host().isEmpty())
        return {};
    QUrl origin = url.adjusted(QUrl::RemoveUserInfo | QUrl::RemovePath | QUrl::RemoveQuery | QUrl::RemoveFragment);
    // On https, port 443 is dropped and 8443 stays.
    if (origin.port() == defaultPort)
        origin.setPort(-1);
    return origin.toString(QUrl::FullyEncoded);
}

} // namespace webview
