#include "pages/web/PagePolicy.h"

#include "pages/web/PageLinks.h"
#include "pages/web/WebWindow.h"
#include "restmgr/JxHttpData.h"

#include <Brannock/QvHostConfig.h>
#include <Brannock/QvLocalConfig.h>
#include <Deployment/Deployment.h>
#include <PlatformWebView/Policy.h>
#include <Quenby/Quenby.h>
#include <Tervain/Logger.h>

#include <QUrl>

namespace {

// Partners' pages, such as those of the village management, are not among them: their own sign-on is in their URL.
std::vector<std::string> trustedUrls()
{
    std::vector<std::string> urls = deployment::texts("webPages.trustedOrigins");
    for (const qv::_HOST_TYPE_E host : {qv::HOST_WEB_PAGES, qv::HOST_VIDEO_WEB_PAGES, qv::HOST_CALLS})
        urls.emplace_back(qv::GetHostUrl(host));
    const std::string platform =
        localConfigInstance()->IsOnlinePlatForm() ? "webPages.production." : "webPages.staging.";
    for (const char *page : {"screens", "aiEvents"})
        urls.push_back(deployment::text(platform + page));
    return urls;
}

} // namespace

void applyPagePolicy()
{
    webview::Policy &policy = webview::policy();
    policy.trustedOrigins.clear();
    for (const std::string &url : trustedUrls())
        policy.trustedOrigins << webview::originOf(QUrl(QString::fromStdString(url)));
    policy.trustedOrigins.removeAll({});
    policy.trustedOrigins.removeDuplicates();
    policy.fullScreenCalls = QStringList{"QtBridge_FullScreen", "QtBridge_ShowFullScreen", "QtBridge_ShowNormal"};
    policy.ownWindowCalls = QStringList{"QtBridge_CloseDialog", "QtBridge_LoadFinish"} + policy.fullScreenCalls;
    policy.reportRefusal = [](const QString &call, const QString &origin) {
        Log::warn("applyPagePolicy", "calls of a page from '{}' are refused; the first is '{}'", origin.toStdString(),
                  call.toStdString());
    };
    policy.openLink = openInBrowser;
    JsBridgeInst()->reopenOutdatedPage = reopenOutdatedPage;
}

bool carriesUserToken(const QString &url)
{
    const JxHttpData *const session = JxHttpData::Instance();
    for (const QString &token : {session->m_orgToken.get(), session->m_authorizationToken.get()}) {
        if (!token.isEmpty() && (url.contains(token) || url.contains(QUrl::toPercentEncoding(token))))
            return true;
    }
    return false;
}

TrustedPage::TrustedPage(const QString &url) : m_origin(webview::originOf(QUrl(url)))
{
    if (!m_origin.isEmpty())
        webview::policy().trustedOrigins.append(m_origin); // a second entry if it is trusted anyway
}

TrustedPage::~TrustedPage()
{
    webview::policy().trustedOrigins.removeOne(m_origin);
}
