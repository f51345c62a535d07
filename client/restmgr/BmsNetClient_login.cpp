#include "cloudapi/text/CurrentTime.h"
#include "core/QvDataCore.h"
#include "records/JsonValues.h"
#include "restmgr/BmsNetClient.h"
#include "restmgr/JxHttpData.h"
#include "restmgr/tools/Credentials.h"

#include <Quenby/Quenby.h>
#include <Tervain/Logger.h>

namespace {

constexpr int noConnection = 400;
constexpr int noResponse = 500;

int codeOf(const QJsonObject &reply)
{
    return reply.contains("code") ? reply.value("code").toInt() : noResponse;
}

} // namespace

int BmsNetClient::loginBms(const QString &securityKey, const QString &username, const QString &usernameEnc,
                           const QString &verifyCode, const QString &password, QJsonObject &result, QString &msg)
{
    const qint64 time = qv::GetCurrentTimeMs();
    QvDataCore::Instance()->user.signInTime = time;
    QJsonObject reply;
    httpRequest(PostForm, "app/v1/user/login",
                {{"username", username},
                 {"username_enc", usernameEnc},
                 {"verify_code", verifyCode},
                 {"type", "qtWeb"},
                 {"client_id", GetBmsAccessKey()},
                 {"password", password},
                 {"productKey", GetBmsAccessKey()},
                 {"device_id", "::1"},
                 {"requestFrom", "web"},
                 {"timestamp", QString::number(time)}},
                reply, securityKey);
    result["username"] = username;
    result["password"] = password;
    result["timestamp"] = QString::number(qv::GetCurrentTimeMs());
    result["loginResp"] = JsonObjectToString(reply, QJsonDocument::Compact);
    msg = GetJsonString(reply, "msg");

    // Without a session there is no token either.
    JsBridgeInst()->loginData = reply;
    JxHttpData *const session = JxHttpData::Instance();
    session->m_orgToken = GetJsonString(GetJsonObject(reply, "data"), "token");
    session->cancelRequests();

    const int code = codeOf(reply);
    Log::info("BmsNetClient::loginBms", "login ret is {}, {}", code, msg.toStdString());
    return code;
}

int BmsNetClient::getVerifycodes(const QString &phone, QString &msg)
{
    QJsonObject reply;
    const int status = httpRequest(PostJson, "ms/v1/verifycodes", {{"phone", phone}, {"type", 1}}, reply);
    if (reply.isEmpty() && status >= 1 && status < 100) // errors of the network, not of the service
        return noConnection;
    const int code = codeOf(reply);
    msg = GetJsonString(reply, "msg");
    if (code != 0)
        Log::info("BmsNetClient::getVerifycodes", "getVerifycodes error: {}", msg.toStdString());
    return code;
}

int BmsNetClient::checkVerifycodes(const QString &phone, const QString &code, QString &msg)
{
    QJsonObject reply;
    httpRequest(PostJson, "ms/v1/verifycodes/exists", {{"phone", phone}, {"type", 1}, {"code", code}}, reply);
    const int result = codeOf(reply);
    msg = GetJsonString(reply, "msg");
    if (result != 0)
        Log::info("BmsNetClient::checkVerifycodes", "checkVerifycodes error: {}", msg.toStdString());
    return result;
}
