#include "core/session/SignIn.h"

#include "cloudapi/facade/CRestApiInterface.h"
#include "cloudapi/facade/TokenStore.h"
#include "cloudapi/transport/MessageJson.h"
#include "cloudapi/transport/ReplyStatus.h"
#include "core/QvDataCore.h"
#include "core/models/DevSortRole.h"
#include "core/session/UserRow.h"
#include "records/JxPermissionsManager.h"
#include "records/StoreMgr.h"
#include "restmgr/BmsResponse.h"
#include "restmgr/JxHttpData.h"
#include "restmgr/JxNetManager.h"
#include "restmgr/RequestGuard.h"
#include "restmgr/tools/Background.h"

#include <Tervain/Logger.h>

#include <QJsonArray>

namespace {

QvPlayerEnv signedInPlayerEnv()
{
    CRestApiInterface &cloud = *CRestApiInterface::Instance();
    QvPlayerEnv env;
    env.virtualUserName = cloud.GetVirtualUserName();
    env.virtualPassword = cloud.GetStoreVirtualPassword();
    env.virtualUserId = cloud.GetVirtualUserId();
    env.virtualToken = cloud.GetVirtualToken();
    env.loginUserName = cloud.GetUserName();
    return env;
}

// The sign-in has chosen one of the organisation's virtual users, not necessarily the first of this list.
QString virtualTokenIn(const QJsonArray &users)
{
    const QString name = QvDataCore::Instance()->user.virtualName;
    for (const QJsonValue &user : users) {
        if (user["username"] == name || users.size() == 1)
            return user["token"].toString();
    }
    return {};
}

// Everywhere the sign-in has stored the former one, except for the cloud facade, where only the sign-in reads it.
void replaceVirtualToken(const QString &token, const RequestGuard &guard)
{
    QvDataCore *const core = QvDataCore::Instance();
    if (!JxHttpData::Instance()->keepToken(core->user.virtualToken, token, guard))
        return;
    const QByteArray text = token.toUtf8();
    qv::SetCurVirtualToken(text);
    qv::CacheToken(core->GetVirtualProductKey().toUtf8(), text);
    QvPlayerEnv env = signedInPlayerEnv();
    env.virtualToken = text.toStdString();
    core->InitializePlayerEnv(env);
}

void finishBroadcastLogin()
{
    const RequestGuard guard;
    const QString phone = JxHttpData::Instance()->m_phone;
    bool isAuthorised = false;
    JxNetManager::Instance()->checkBroadcast(phone, isAuthorised);
    if (!isAuthorised || !guard.isWanted())
        return;
    storeSignIn(phone);
    QvDataCore::Instance()->setUserId(phone);
}

} // namespace

void SignIn::finish(const std::string &response)
{
    qv::SetCurUserId(""); // should this sign-in fail halfway, the user must not get the former one's wall
    if (JxHttpData::Instance()->m_loginMode == LOGIN_MODE_HALVESK) {
        finishBroadcastLogin();
        return;
    }

    const RequestGuard guard;
    iot::bms::BmsWebLoginResp login;
    if (JsonToProto(response, login) != 0)
        return;
    SignedInUser &user = QvDataCore::Instance()->user;
    const QString userName = QString::fromStdString(login.username());
    const bool isPassword = !login.password().empty();
    const std::string &secret = isPassword ? login.password() : login.verifycode();
    QvDataCore::Instance()->setUserId(userName);
    storeSignIn(userName, QByteArray::fromStdString(secret));
    if (!guard.isWanted())
        return;

    if (login.loginresp().empty()) {
        m_users.slotBmsUserLogin(userName, QString::fromStdString(secret), isPassword);
        return;
    }
    iot::api::LoginSmbResp account;
    int status = JsonToProto(login.loginresp(), account);
    if (status == 0 && account.data().token().empty())
        status = iot::UnreadableReply; // the facade would keep the previous account
    std::string key = std::to_string(user.signInTime) + login.username();
    if (status == 0)
        CRestApiInterface::Instance()->UpdateSmbLoginInfo(account, key);
    const QvStatus result = m_users.slotUserLogin(account, key, status);
    if (guard.isWanted())
        finishStoreLogin(result);
}

void SignIn::finishStoreLogin(QvStatus status)
{
    Log::info("SignIn::finishStoreLogin", "the status is {}", status);
    const RequestGuard guard;
    const iot::api::UserData account = m_users.GetLoginSmbResp().data();
    if (status != 0 || account.storevirusrlist().empty())
        return;
    QvDataCore *const core = QvDataCore::Instance();
    core->InitializePlayerEnv(signedInPlayerEnv());

    guard.ifWanted([&] {
        const auto text = &QString::fromStdString;
        const auto &root = account.storevirusrlist(0).storetree();
        const auto &virtualUser = account.storevirusrlist(0).virtualuser();
        SignedInUser &user = core->user;
        user.name = text(account.name());
        user.organisationId = text(root.storeid());
        user.organisationName = text(root.storename());
        JxPermissionsManager::Instance()->rootBranchId = text(root.storeid()); // the tree may be late
        user.virtualToken = text(virtualUser.token());
        user.virtualName = text(virtualUser.username());
        user.virtualProductKey = text(virtualUser.productkey());
        core->selection.selectRoot(text(root.storeid()), text(root.storename()), text(root.longitude()),
                                   text(root.latitude()));
        // The choice to sort cameras by labels outlives the session, but each organisation has labels of its own.
        if (core->GetDevSortRole() == DEV_SORT_LABEL &&
            StoreMgr::Instance()->GetStore(user.organisationId)->GetLabelList().isEmpty())
            core->SetDevSortRole(DEV_SORT_DEFAULT);
        user.isSignedIn = true;
    });
    core->Deliver(guard, [core] { emit core->signalLoginFinish(); });
}

void SignIn::renewVirtualUser()
{
    static RequestSeries renewals;
    const RequestGuard guard(QvDataCore::Instance(), renewals);
    loadUntilDone(guard, [guard] {
        const BmsResponse response(BmsNetClient::Get, "api/v1/users/sessions",
                                   {{"returnOrg", true}, {"returnVirtualUser", true}});
        if (!response.hasData() && !isResponse(response.code()))
            return false;
        const QString token = virtualTokenIn(response.data().value("org")["virtualUserVOList"].toArray());
        if (token.isEmpty())
            Log::warn("SignIn::renewVirtualUser", "the response has no token for the virtual user");
        else
            replaceVirtualToken(token, guard);
        QvDataCore *const core = QvDataCore::Instance();
        core->Deliver(guard, [core] { emit core->signalTokensRenewed(); });
        return !response.hasData() || !token.isEmpty();
    });
}
