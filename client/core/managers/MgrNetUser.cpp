/*
 * Each sign-in sends the user's credentials through the cloud facade and, if the answer is still
 * wanted, passes it to the overload that applies it. The organisation sign-in takes two requests,
 * one to learn the user's organisations and one to sign in to the first of them, while the store
 * sign-in takes one. Applying a response replaces the stored copy, then spreads its tokens, names
 * and ids over the token store, the session data and the page URLs. The stored copy is emptied
 * before the first request, so a failure leaves no earlier user's response behind.
 */
#include "core/managers/MgrNetUser.h"

#include "cloudapi/facade/CRestApiInterface.h"
#include "cloudapi/facade/TokenStore.h"
#include "cloudapi/text/Crypto.h"
#include "cloudapi/text/CurrentTime.h"
#include "cloudapi/transport/MessageJson.h"
#include "core/QvDataCore.h"
#include "globals/ClientVersion.h"
#include "restmgr/JxHttpData.h"
#include "restmgr/RequestGuard.h"

#include <Brannock/H5Url.h>
#include <Tervain/Logger.h>

namespace {

constexpr char clientType[] = "qt";

// The secret goes into one field only, as a password or as a verification code; loginRequest
// differs in this.
iot::bms::PreLoginBmsReq preLoginRequest(const std::string &userName, const std::string &secret, bool isPassword)
{
    iot::bms::PreLoginBmsReq request;
    request.set_username(userName);
    if (isPassword)
        request.set_pwd(secret);
    else
        request.set_verifycode(secret);
    request.set_orgtype(1);
    return request;
}

iot::bms::LoginBmsReq loginRequest(const std::string &userName, const std::string &secret, bool isPassword,
                                   const std::string &orgName)
{
    iot::bms::LoginBmsReq request;
    request.set_username(userName);
    request.set_pwd(secret); // a verification code travels in both fields
    if (!isPassword)
        request.set_verifycode(secret);
    request.set_orgname(orgName);
    request.mutable_clientinfo()->set_clienttype(clientType);
    request.mutable_clientinfo()->set_clientversion(g_clientVersion);
    request.mutable_clientinfo()->set_systemversion(g_clientVersion);
    // The step that applies the response reads the virtual users out of its organisation, so both
    // have to be asked for here.
    request.set_returnorg(true);
    request.set_returnvirtualuser(true);
    request.set_returnrootbranches(true);
    return request;
}

} // namespace

void MgrNetUser::slotBmsUserLogin(QString aUserName, QString aPassword, bool bPwdFlg)
{
    // Taken before the first request, so that a sign-out during either request is noticed.
    const RequestGuard guard;
    CRestApiInterface &cloud = *CRestApiInterface::Instance();
    const std::string userName = aUserName.toStdString(), secret = aPassword.toStdString();
    m_organisationLogin = iot::bms::LoginBmsResp();

    iot::bms::PreLoginBmsReq preLogin = preLoginRequest(userName, secret, bPwdFlg);
    iot::bms::PreLoginBmsResp organisations;
    iot::bms::LoginBmsResp response;
    int status = cloud.PreLoginBms(preLogin, organisations);
    // The second request needs the organisation name from the first, so it is sent only after a
    // success. `status` belongs to the last request sent, and the checks below thus cover both.
    if (status == 0 && guard.isWanted()) {
        const std::string orgName = organisations.data().empty() ? "" : organisations.data(0).orgname();
        iot::bms::LoginBmsReq login = loginRequest(userName, secret, bPwdFlg, orgName);
        status = cloud.LoginBms(login, response);
    }
    // An unwanted result is dropped even if it succeeded: no signal, no log entry, and nothing is
    // applied.
    if (!guard.isWanted())
        return;

    // The signal carries the organisations from the first request, not the sign-in response. It is
    // emitted after a success too, and before the response is applied, so a directly connected
    // receiver still sees the previous session data.
    const std::string json = ProtoToJson(organisations, false);
    if (status != 0)
        Log::error("MgrNetUser::slotBmsUserLogin", "{} PreLogin FAIL{}", __LINE__, json);
    emit QvDataCore::Instance()->signalLoginRespErr(json);
    if (status == 0)
        slotBmsUserLogin(response, 0);
}

// With a status other than 0 this only logs, and leaves the session and the stored response as
// they are.
void MgrNetUser::slotBmsUserLogin(const iot::bms::LoginBmsResp &resp, int nState)
{
    if (nState != 0) {
        Log::error("MgrNetUser::slotBmsUserLogin", "{} slotBmsUserLogin fail,ret:{}", __LINE__, nState);
        return;
    }
    m_organisationLogin = resp;
    const auto &user = resp.data().user();
    const auto &virtualUsers = resp.data().org().virtualuservolist();

    JxHttpData &session = *JxHttpData::Instance();
    session.m_orgToken = QString::fromStdString(user.token());
    session.m_phone = QString::fromStdString(user.phone());
    // The new token and phone are in place before the old requests are cancelled, so a request
    // started from here on finds the new values. The sign-in above checks its own guard before it
    // calls this method.
    session.cancelRequests();

    qv::SetCurToken(qv::EncryptWithBuiltinKey(user.token()).c_str());
    // Without virtual users the current virtual name and token stay as they were. With several,
    // the first becomes the current one, and the loop at the end caches the tokens of all by
    // product key.
    if (!virtualUsers.empty()) {
        qv::SetCurVirtualUserName(virtualUsers[0].username().c_str());
        qv::SetCurVirtualToken(virtualUsers[0].token().c_str());
    }
    qv::SetCurUserId(std::to_string(user.id()).c_str());
    qv::QvSetBmsUserInfos(user.token(), user.username(), qv::GetDecryptedProductKey());
    CRestApiInterface::Instance()->UpdateBmsLoginInfo(resp);
    for (const auto &virtualUser : virtualUsers)
        qv::CacheToken(virtualUser.productkey().c_str(), virtualUser.token().c_str());
}

void MgrNetUser::slotUserLogin(QString aUserName, QString aPassword)
{
    const RequestGuard guard;
    m_storeLogin = iot::api::LoginSmbResp();
    iot::api::LoginSmbReq request;
    request.set_username(aUserName.toStdString());
    request.set_password(aPassword.toStdString());
    request.set_timestamp(std::to_string(qv::GetCurrentTimeMs()));
    request.set_type(clientType);
    request.set_ver(g_clientVersion);
    std::string key = request.timestamp() + request.username();

    iot::api::LoginSmbResp response;
    const int status = CRestApiInterface::Instance()->LoginSmb(request, response);
    // The status is passed on even after a failure, as the overload does the logging; an unwanted
    // answer is not even logged.
    if (guard.isWanted())
        slotUserLogin(response, key, status);
}

QvStatus MgrNetUser::slotUserLogin(const iot::api::LoginSmbResp &resp, std::string &, int nState)
{
    if (nState != 0) {
        Log::error("MgrNetUser::slotUserLogin", "{} UserLogin fail,ret:{}", __LINE__, nState);
        return nState;
    }
    m_storeLogin = resp;
    const auto &data = resp.data();
    // The product key is replaced first, because the end of this method asks for the decrypted key
    // and hands it on together with this user's token.
    qv::SetCurProductKey(qv::EncryptWithBuiltinKey(data.productkey()).c_str());

    // These values come from the facade and not from `resp`. If the facade still held an earlier
    // response, the token store would mix two users.
    CRestApiInterface &cloud = *CRestApiInterface::Instance();
    qv::SetCurToken(qv::EncryptWithBuiltinKey(cloud.GetUserToken()).c_str());
    qv::SetCurUserName(cloud.GetUserName().c_str());
    qv::SetCurVirtualUserName(cloud.GetVirtualUserName().c_str());
    qv::SetCurVirtualToken(cloud.GetVirtualToken().c_str());
    qv::SetCurVirtualDid(cloud.GetVirtualDid());
    qv::SetCurVirtualUserId(cloud.GetVirtualUserId().c_str());
    qv::SetCurUserId(cloud.GetUserId().c_str());
    qv::SetCurUserQrcode(cloud.GetUserQrcode().c_str());

    for (const auto &store : data.storevirusrlist())
        qv::CacheToken(store.virtualuser().productkey().c_str(), store.virtualuser().token().c_str());
    qv::QvSetBmsUserInfos(data.token(), data.username(), qv::GetDecryptedProductKey());
    return nState;
}
