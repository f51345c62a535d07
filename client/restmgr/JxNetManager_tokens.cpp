#include "records/DeviceMgr.h"
#include "records/JsonValues.h"
#include "restmgr/BmsNetClient.h"
#include "restmgr/JxHttpData.h"
#include "restmgr/JxNetManager.h"
#include "restmgr/SessionRenewal.h"
#include "restmgr/tools/Credentials.h"
#include "restmgr/tools/HttpExchange.h"

#include <Brannock/JoinedRequests.h>
#include <Tervain/Logger.h>

#include <QCoreApplication>
#include <QDebug>
#include <QThread>

namespace {

enum Code {
    TokenExpired = 1009,
    LoginExpired = 1011,
    LoginMissing = 1014,
    SignedInElsewhere = 1040,
    DeviceHasMoved = 5100006,
    DeviceTokenExpired = 5200003,
    DeviceTokenWrong = 5200004
};

const char regionsPath[] = "fusion/appManage/getCameraCurrentRegions";

int keepRegions(const QJsonObject &reply)
{
    const int code = reply.value("code").toInt();
    if (code != 0 || !reply.value("data").isArray())
        return code != 0 ? code : -1;
    for (const QJsonValue &item : GetJsonArray(reply, "data")) {
        const QJsonObject device = item.toObject();
        const QString address = GetJsonString(device, "dcsUrl");
        if (!address.isEmpty())
            DeviceMgr::Instance()->GetDevice(GetJsonString(device, "macId"))->dcsUrl = address;
    }
    return 0;
}

// The service renews a token only while the login that issued it is still valid.
void renewToken()
{
    JxNetManager *const manager = JxNetManager::Instance();
    const JxHttpData *const session = JxHttpData::Instance();
    QString message;
    const int code = manager->refreshToken(&message);
    if (code == LoginExpired || code == LoginMissing)
        manager->loginByThird(session->m_phone, session->m_orgToken);
}

} // namespace

// Renewal requests do not trigger a renewal themselves: a service that answered them with the same code would cause an
// endless loop.
bool JxNetManager::renew(int code, const QString &deviceId, const QString &token)
{
    const JxHttpData *const session = JxHttpData::Instance();
    const RequestGuard guard;
    QString message;
    QJsonObject reply;
    switch (code) {
    case TokenExpired:
        Log::info("JxNetManager::httpRequest", "code is {}, need refreshToken", code);
        renewToken();
        return true;
    case LoginExpired:
    case LoginMissing:
        Log::info("JxNetManager::httpRequest", "code is {}, need loginByThird", code);
        if (session->m_authorizationToken.get() == token) // else another request has logged in meanwhile
            loginByThird(session->m_phone, session->m_orgToken);
        return true;
    case DeviceHasMoved:
        qDebug() << "Device region did changed: " << code << deviceId;
        if (send(QueryJson, regionsPath, {{"macIds", deviceId}}, {}, reply) == 0)
            keepRegions(reply);
        return true;
    case DeviceTokenExpired:
    case DeviceTokenWrong:
        Log::info("JxNetManager::httpRequest", "code is {}, deviceid is {}", code, deviceId.toStdString());
        renewToken();
        if (guard.isWanted()) // the next user may not have the device
            refreshDeviceJwToken(deviceId, message);
        return true;
    default:
        return false;
    }
}

HttpResponse JxNetManager::sendWithValidLogin(const std::function<HttpResponse()> &send)
{
    const RequestGuard guard;
    const QString token = JxHttpData::Instance()->m_authorizationToken;
    const HttpResponse response = send();
    const int code = GetJsonInt(QJsonDocument::fromJson(response.body).object(), "code");
    return guard.isWanted() && renew(code, {}, token) && guard.isWanted() ? send() : response;
}

int JxNetManager::loginByThird(const QString &phone, const QString &thirdToken)
{
    if (thirdToken.isEmpty()) {
        Log::info("JxNetManager::loginByThird", "loginByThird thirdToken is empty");
        return -1;
    }
    // Many requests are refused at the same time when the login is missing, and each login replaces the token of the
    // one before. The GUI thread can't wait: the login may be further down on its own stack.
    static JoinedRequests<int> logins;
    const auto logIn = [&] { return sendLogin(phone, thirdToken); };
    const bool isGuiThread = QThread::currentThread() == QCoreApplication::instance()->thread();
    return isGuiThread ? logIn() : logins.get((phone + ' ' + thirdToken).toStdString(), logIn).value_or(-1);
}

int JxNetManager::sendLogin(const QString &phone, const QString &thirdToken)
{
    QJsonObject reply;
    JxHttpData *const session = JxHttpData::Instance();
    const RequestGuard guard;
    const int status =
        send(PostForm, "user/login/loginByThird", {{"phone", phone}, {"thirdToken", thirdToken}}, {}, reply);
    if (status != 0)
        return status;
    if (!guard.isWanted()) // the user has signed out or changed meanwhile
        return -1;

    const int code = GetJsonInt(reply, "code");
    if (code != 0) {
        Log::error("JxNetManager::loginByThird", "{} error : {}", __LINE__, GetJsonString(reply, "data").toStdString());
        if (code == SignedInElsewhere)
            SessionRenewal::Instance()->handleRefusal(thirdToken);
        return code;
    }
    const QString token = GetJsonString(GetJsonObject(reply, "data"), "token");
    if (token.isEmpty())
        return -1;
    if (!session->keepToken(session->m_authorizationToken, token, guard))
        return -1;
    Log::info("JxNetManager::loginByThird", "token received");
    return 0;
}

int JxNetManager::refreshToken(QString *message)
{
    QJsonObject reply;
    JxHttpData *const session = JxHttpData::Instance();
    const RequestGuard guard;
    const int status = send(PostForm, "user/login/refreshToken", {{"phone", QString(session->m_phone)}}, {}, reply);
    if (status != 0)
        return status;
    const int code = GetJsonInt(reply, "code");
    if (code != 0) {
        *message = GetJsonString(reply, "msg");
        return code;
    }
    const QString token = GetJsonString(GetJsonObject(reply, "data"), "token");
    if (!token.isEmpty())
        session->keepToken(session->m_authorizationToken, token, guard);
    return 0;
}

int JxNetManager::refreshDeviceJwToken(const QString &macId, QString &tokenOrMessage)
{
    if (macId.isEmpty())
        return -1;
    const JxHttpData *const session = JxHttpData::Instance();
    const QSharedPointer<DeviceInfo> device = DeviceMgr::Instance()->GetDevice(macId);
    QJsonObject reply;
    BmsNetClient::refreshJxDeviceJwToken({{"serialNo", macId},
                                          {"anfang_authorizationToken", QString(session->m_authorizationToken)},
                                          {"anfang_appName", GetAppName()},
                                          {"anfang_deviceId", session->getComputerId()},
                                          {"anfang_version", GetClientVersion()},
                                          {"anfang_deviceType", "PC"}},
                                         reply);
    const int code = reply.value("code").toInt();
    if (code != 0) {
        tokenOrMessage = GetJsonString(reply, "msg");
        return code;
    }
    const QString token = GetJsonString(GetJsonObject(reply, "data"), "jwtoken");
    if (token.isEmpty())
        return -1;
    device->jwtoken = token;
    tokenOrMessage = token;
    return 0;
}

int JxNetManager::fetchCameraCurrentRegions(const QStringList &macIds)
{
    if (macIds.isEmpty())
        return -1;
    QJsonObject reply;
    const int status = httpRequest(QueryJson, regionsPath, {{"macIds", macIds.join(',')}}, {}, &reply, true);
    return status != 0 ? status : keepRegions(reply);
}
