#include "restmgr/ThirdNetClient.h"

#include "cloudapi/text/CurrentTime.h"
#include "core/QvCore.h"
#include "globals/PartnerServices.h"
#include "records/JsonValues.h"
#include "restmgr/RequestGuard.h"
#include "restmgr/tools/HttpExchange.h"
#include "restmgr/tools/RequestTexts.h"
#include "restmgr/tools/RsaEncryption.h"

#include <Deployment/Deployment.h>

#include <QRandomGenerator>
#include <QUrl>

namespace {

constexpr int production = 1;
constexpr int staging = 0;

QString setting(const std::string &name)
{
    return QString::fromStdString(deployment::text("partner." + name));
}

QString platformSetting(int platform, const std::string &name)
{
    return setting((platform == production ? "production." : "staging.") + name);
}

QByteArray contentOf(int method, const QVariantMap &params)
{
    return method == ThirdNetClient::PostJson ? JsonFromVariantMap(params, QJsonDocument::Compact)
                                              : BuildQueryString(params);
}

QString encrypted(const QByteArray &plain, const std::string &keySetting)
{
    return QString::fromStdString(RsaEncryptByPublicKey(plain.toStdString(), setting(keySetting).toStdString()));
}

} // namespace

int ThirdNetClient::requestToken(const QString &token, const QString &phone, QJsonObject &data, const int &type)
{
    const QVariantMap params = {{"token", token},
                                {"phone", phone},
                                {"clientId", platformSetting(type, "clientId")},
                                {"requestTime", QString::number(qv::GetCurrentTimeMs())}};
    QJsonObject reply;
    httpRequest(PostJson, healthServiceAddress(type), params, reply, Signed);
    data = GetJsonObject(reply, "data");
    return reply.value("code").toInt();
}

int ThirdNetClient::ssoLogin(QString token, const QString &phone, QString orgId, QString orgName, const QString &role)
{
    const PartnerSignOn signOn = {QString::number(qv::GetCurrentTimeMs()),
                                  QString::number(QRandomGenerator::global()->bounded(10)),
                                  token,
                                  encrypted(phone.toUtf8(), "signOnPublicKey"),
                                  orgId,
                                  orgName,
                                  role};
    const QVariantMap params = {{"ts", signOn.time},    {"rnd", signOn.random},  {"appid", g_partnerApplicationId},
                                {"vantrytoken", token}, {"phone", signOn.phone}, {"orgid", orgId},
                                {"orgname", orgName},   {"role", role},          {"sig", partnerSignature(signOn)}};
    const RequestGuard guard;
    QJsonObject reply;
    int status = httpRequest(PostJson, partnerSignOnAddress(), params, reply, Unsigned);
    if (!guard.isWanted()) // the signal would open the partner's page for the next user
        return -1;
    if (status == 0)
        status = GetJsonInt(reply, "code"); // it may come as a string
    const bool hasFailed = status != 0;
    emit QvCore::Instance()->signalEmergencyPropagationRet(
        hasFailed, hasFailed ? QString() : JsonObjectToString(GetJsonObject(reply, "data"), QJsonDocument::Compact));
    return status;
}

QString ThirdNetClient::encryptParam(const QString &query)
{
    QVariantMap params;
    for (const QString &pair : query.split('&', Qt::SkipEmptyParts))
        params[pair.section('=', 0, 0)] = pair.section('=', 1); // Base64 values end in "="
    const QString cipher = encrypted(JsonFromVariantMap(params, QJsonDocument::Compact), "parameterPublicKey");
    return "param=" + QString::fromLatin1(QUrl::toPercentEncoding(cipher)) + "&appkey=" + setting("adminAppKey");
}

void ThirdNetClient::fetchAreaWebUrl(const QString &areaId, QJsonObject &reply)
{
    QJsonObject result;
    httpRequest(Get, regionalWebUrlAddress(), {{"areaId", areaId}}, result, Unsigned);
    reply = result;
}

int ThirdNetClient::httpRequest(int method, const QString &url, const QVariantMap &params, QJsonObject &reply, int kind)
{
    const RequestGuard guard;
    const QByteArray content = contentOf(method, params);
    QVariantMap headers;
    if (kind == Signed) {
        const QString signedUrl = url == healthServiceAddress(production) ? url : healthServiceAddress(staging);
        headers = buildSignHeaders(signedUrl, params, method, Signed);
    }
    HttpResponse response;
    if (method == PostJson) {
        headers["Content-Type"] = jsonContentType;
        // These requests only ask for a token, and a second one does no harm.
        response = sendAndWait("POST", url, headers, content, OnlyReads);
    } else {
        response = sendAndWait("GET", url + '?' + QString::fromUtf8(content), headers, {}, OnlyReads);
    }
    if (response.error != 0)
        return response.error;
    const QJsonObject object = QJsonDocument::fromJson(response.body).object();
    if (object.isEmpty() || !guard.isWanted())
        return -1;
    reply = object;
    return reply.value("code").toInt();
}

QVariantMap ThirdNetClient::buildSignHeaders(const QString &url, const QVariantMap &params, int method, int kind)
{
    QString clientId, requestTime, secret;
    if (kind == Signed) {
        clientId = params["clientId"].toString();
        requestTime = params["requestTime"].toString();
        // A deployment may have both platforms at one address; the client id then tells them apart.
        const bool isProduction =
            url == healthServiceAddress(production) && clientId == platformSetting(production, "clientId");
        secret = platformSetting(isProduction ? production : staging, "signingSecret");
    }
    return {{"sign", SignContent(clientId, requestTime, QUrl(url).path(QUrl::FullyDecoded), secret,
                                 contentOf(method, params))}};
}
