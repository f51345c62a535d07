#include "restmgr/JxNetManager.h"

#include "cloudapi/text/Crypto.h"
#include "cloudapi/text/CurrentTime.h"
#include "globals/LogExcerpt.h"
#include "records/DeviceMgr.h"
#include "records/JsonValues.h"
#include "restmgr/JxHttpData.h"
#include "restmgr/tools/Credentials.h"
#include "restmgr/tools/HttpExchange.h"
#include "restmgr/tools/RequestTexts.h"

#include <Brannock/QvHostConfig.h>
#include <Tervain/Logger.h>
#include <Tervain/SystemInfo.h>

#include <QDebug>
#include <QRandomGenerator>
#include <QUrl>

namespace {

const char rightsPath[] = "api/v1/users/getAllAvailablePrivs";

// Responses with personal data stay out of the log.
bool isAboutPeople(const QString &path)
{
    return path.startsWith("ai/suspect/") || path.startsWith("ai/white/");
}

bool isJson(int method)
{
    return method == JxNetManager::PostJson || method == JxNetManager::QueryJson;
}

bool isForm(int method)
{
    return method == JxNetManager::PostForm || method == JxNetManager::QueryForm;
}

// Usage events are signed once more, with a key of their own.
QVariantMap eventHeaders()
{
    const QString application = "tamberlisk", time = QString::number(qv::GetCurrentTimeMs());
    const QString key = QString::fromStdString(deployment::text("videoPlatform.eventSigningKey"));
    SystemInfoDetail system;
    Base::GetSystemInfoDetail(system);
    return {{"EventSign", Md5Hex(Md5Hex(application + ':' + key) + ':' + time)},
            {"AppKey", application},
            {"Timestamp", time},
            {"OsVersion", QString::fromStdString(system.OSName)}};
}

} // namespace

int JxNetManager::httpRequest(int method, QString path, QVariantMap params, QString deviceId, QJsonObject *reply,
                              bool retry)
{
    const RequestGuard guard;
    // The region and the token of a device that has just been looked up are not known yet.
    if (path.contains("dcs")) {
        const QSharedPointer<DeviceInfo> device = DeviceMgr::Instance()->GetDevice(deviceId);
        QString ignored;
        if (device->dcsUrl.isEmpty())
            fetchCameraCurrentRegions({deviceId});
        if (device->jwtoken.isEmpty() && guard.isWanted())
            refreshDeviceJwToken(deviceId, ignored);
        if (!guard.isWanted())
            return -1;
    }
    QJsonObject response;
    const QString token = JxHttpData::Instance()->m_authorizationToken;
    const int status = send(method, path, params, deviceId, response);
    if (status != 0)
        return status;
    if (!guard.isWanted()) // the user has changed meanwhile
        return -1;
    const int code = response.value("code").toInt();
    if (renew(code, deviceId, token) && retry)
        return guard.isWanted() ? httpRequest(method, path, params, deviceId, reply, false) : -1;
    if (code != 0)
        qDebug() << "http error: " << code << "  path: " << path;
    *reply = response;
    return 0;
}

int JxNetManager::send(int method, const QString &path, const QVariantMap &params, const QString &deviceId,
                       QJsonObject &reply)
{
    // Devices are asked at the service of their region.
    QString url =
        path.contains("dcs") ? DeviceMgr::Instance()->GetDevice(deviceId)->dcsUrl + '/' + path : buildBaseUrl(path);
    const QVariantMap signedParams = signParams(url, params, isJson(method));
    QByteArray body;
    if (isJson(method)) {
        url += '?' +
               buildQueryText(
                   {{"nonce", signedParams["nonce"]}, {"sign", signedParams["sign"]}, {"time", signedParams["time"]}});
        body = JsonFromVariantMap(params, QJsonDocument::Compact);
    } else if (isForm(method)) {
        body = BuildQueryString(signedParams);
    } else {
        url += '?' + buildQueryText(signedParams);
    }

    QVariantMap headers = buildCommonHeaders(deviceId);
    headers["Content-Type"] = isForm(method) ? "application/x-www-form-urlencoded" : jsonContentType;
    if (path == "event/statistic/addEventWithToken")
        headers.insert(eventHeaders());
    if (path == rightsPath || path == "flow/pc/onlineDevice")
        headers["token"] = QString(JxHttpData::Instance()->m_orgToken);

    const bool onlyReads = method == Get || method == QueryJson || method == QueryForm;
    const HttpResponse response = sendAndWait(isJson(method) || isForm(method) ? "POST" : "GET", url, headers, body,
                                              onlyReads ? OnlyReads : MayChange);
    if (response.error != 0) {
        qDebug() << "http error: " << response.error << "status: " << response.status << "  path: " << path;
        return response.error;
    }
    const QJsonDocument document = QJsonDocument::fromJson(response.body);
    const std::string shownUrl = url.toStdString(),
                      shownBody = isAboutPeople(path)
                                      ? fmt::format("code {}, {} bytes", document.object().value("code").toInt(),
                                                    response.body.size())
                                      : logExcerpt({response.body.data(), std::size_t(response.body.size())});
    Log::info("JxNetManager::httpRequest", "URL:{}, RESPONSEDATE:{}", shownUrl, shownBody);
    if (document.isNull())
        return -1;
    reply = document.object();
    return 0;
}

QVariantMap JxNetManager::signParams(const QString &url, const QVariantMap &params, bool isJsonBody)
{
    QVariantMap covered = {{"time", QString::number(qv::GetCurrentTimeMs())},
                           {"nonce", QString::number(QRandomGenerator::global()->bounded(10000, 99999))}};
    if (isJsonBody)
        covered["content"] = QString::fromUtf8(JsonFromVariantMap(params, QJsonDocument::Compact));
    else
        covered.insert(params); // a "time" parameter overrides the current time
    QStringList texts;
    for (auto param = covered.begin(); param != covered.end(); ++param)
        texts.append(param.key() + param.value().toString());
    texts.sort();
    const QString text = texts.join("") + QUrl(url).path(QUrl::FullyDecoded) + GetPlatformAppKey();

    QVariantMap signedParams = params;
    signedParams["time"] = covered["time"];
    signedParams["nonce"] = covered["nonce"];
    signedParams["sign"] = QString::fromStdString(qv::Md5Hex(text.toStdString()));
    return signedParams;
}

QVariantMap JxNetManager::buildCommonHeaders(const QString &deviceId)
{
    const JxHttpData *const session = JxHttpData::Instance();
    QVariantMap headers = {{"AppName", GetAppName()},
                           {"DeviceId", session->getComputerId()},
                           {"Version", GetClientVersion()},
                           {"DeviceType", "PC"}};
    const QString token = session->m_authorizationToken;
    if (!token.isEmpty())
        headers["AuthorizationToken"] = token;
    if (!deviceId.isEmpty())
        headers["AuthorizationJwtoken"] = QString(DeviceMgr::Instance()->GetDevice(deviceId)->jwtoken);
    return headers;
}

QString JxNetManager::buildBaseUrl(const QString &path)
{
    if (path != rightsPath)
        return qv::GetHostUrl(qv::HOST_VIDEO) + path;
    const std::string &host = deployment::text("organisation.rightsHost");
    return (host.empty() ? qv::GetHostUrl(qv::HOST_ORGANISATION) : QString::fromStdString(host)) + path;
}

QString JxNetManager::buildQueryText(const QVariantMap &params)
{
    return QString::fromUtf8(BuildQueryString(params));
}

QString JxNetManager::buildEscapedQuery(const QVariantMap &params)
{
    QVariantMap escaped = params;
    for (QVariant &value : escaped)
        value = percentEncodeUtf8(value.toString());
    return buildQueryText(escaped);
}

QByteArray JxNetManager::percentEncodeUtf8(const QString &text)
{
    return QUrl::toPercentEncoding(text);
}
