#include "restmgr/BmsNetClient.h"

#include "cloudapi/text/CurrentTime.h"
#include "globals/LogExcerpt.h"
#include "records/JsonValues.h"
#include "restmgr/JxHttpData.h"
#include "restmgr/SessionRenewal.h"
#include "restmgr/tools/Credentials.h"
#include "restmgr/tools/HttpExchange.h"
#include "restmgr/tools/RequestTexts.h"

#include <Brannock/QvHostConfig.h>
#include <Tervain/Logger.h>

#include <QUrl>

namespace {

constexpr int sessionEnded = 34102;

bool isJson(int method)
{
    return method == BmsNetClient::PostJson || method == BmsNetClient::QueryJson || method == BmsNetClient::Put;
}

// The body, or the query where there is none. The signature covers it.
QByteArray contentOf(int method, const QVariantMap &params)
{
    return isJson(method) ? JsonFromVariantMap(params, QJsonDocument::Compact) : BuildQueryString(params);
}

const char *httpMethodOf(int method)
{
    switch (method) {
    case BmsNetClient::PostForm:
    case BmsNetClient::PostJson:
    case BmsNetClient::QueryJson:
        return "POST";
    case BmsNetClient::Put:
        return "PUT";
    case BmsNetClient::Delete:
        return "DELETE";
    default:
        return "GET";
    }
}

} // namespace

BmsNetClient::BmsNetClient(QObject *parent) : QObject(parent) {}

int BmsNetClient::httpRequest(int method, const QString &path, const QVariantMap &params, QJsonObject &reply,
                              const QString &securityKey)
{
    JxHttpData *const session = JxHttpData::Instance();
    const RequestGuard guard;
    const QString token = session->m_orgToken;

    // QUrl undoes the escaping of an id "." or "..", which would then address the parent resource.
    if (const QStringList segments = path.split('/'); segments.contains("%2E") || segments.contains("%2E%2E"))
        return -1;

    QString url = buildUrl(path);
    QVariantMap headers = buildSignedHeaders(url, params, method, securityKey);
    if (path == QLatin1String("ms/v1/checkVersionUpdate"))
        headers["appName"] = "DORVIK";

    QByteArray body = contentOf(method, params);
    if (method == Get || method == Delete) {
        if (!body.isEmpty())
            url += '?' + QString::fromUtf8(body);
        body.clear();
    } else {
        headers["Content-Type"] = isJson(method) ? jsonContentType : "application/x-www-form-urlencoded";
    }

    const std::string shownUrl = url.toStdString();
    Log::info("BmsNetClient::httpRequest", "UserPermissionsRequest: {}", shownUrl);
    const RequestEffect effect = method == Get || method == QueryJson ? OnlyReads : MayChange;
    const HttpResponse response = sendAndWait(httpMethodOf(method), url, headers, body, effect);
    if (response.error != 0) {
        Log::error("BmsNetClient::httpRequest", "{} http request failed statusCode:{}, strUrl:{}, errorCode:{}",
                   __LINE__, response.status, shownUrl, response.error);
        return response.error;
    }
    const std::string shownBody = logExcerpt({response.body.data(), std::size_t(response.body.size())});
    Log::info("BmsNetClient::httpRequest", "UserPermissions: {}", shownBody);
    const QJsonDocument document = QJsonDocument::fromJson(response.body);
    if (document.isNull()) {
        Log::error("BmsNetClient::httpRequest", "{} {}, {}", __LINE__, shownUrl, shownBody);
        return -1;
    }
    reply = document.object();

    const int code = reply.value("code").toInt();
    // A response that arrives after another sign-in refers to the previous session.
    if (code == sessionEnded && session->m_loginMode == LOGIN_MODE_BMS && guard.isWanted())
        SessionRenewal::Instance()->handleRefusal(token);
    return code;
}

QVariantMap BmsNetClient::buildSignedHeaders(const QString &url, const QVariantMap &params, int method,
                                             const QString &securityKey)
{
    QString path = QUrl(url).path(QUrl::FullyDecoded);
    if (path.startsWith(QLatin1String("/dev")))
        path.remove(QLatin1String("/dev"));
    const QString accessKey = GetBmsAccessKey(), time = QString::number(qv::GetCurrentTimeMs());
    const QString signature = SignContent(accessKey, time, path, GetBmsSignKey(), contentOf(method, params));

    QVariantMap headers = {{"Accept-AccessKey", accessKey}, {"Accept-Time", time.toLongLong()},
                           {"Accept-Sign", signature},      {"token", QString(JxHttpData::Instance()->m_orgToken)},
                           {"Client-Type", "qt"},           {"Client-Version", GetClientVersion()},
                           {"Client-System", "windows"}};
    if (!securityKey.isEmpty())
        headers.insert("Security-Key", securityKey);
    return headers;
}

QString BmsNetClient::buildUrl(const QString &path)
{
    const QString host = qv::GetHostUrl(qv::HOST_ORGANISATION);
    return host.endsWith('/') ? host + path : host + '/' + path;
}
