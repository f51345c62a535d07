#include "core/QvDataCore.h"

#include "cloudapi/facade/CRestApiInterface.h"
#include "cloudapi/transport/MessageJson.h"
#include "cloudapi/transport/ReplyStatus.h"
#include "core/managers/MgrNetUser.h"
#include "core/requests/UserRow.h"
#include "core/upcalls/VideoWall.h"
#include "records/DeviceMgr.h"
#include "records/StoreMgr.h"
#include "restmgr/JxHttpData.h"
#include "restmgr/JxNetManager.h"
#include "restmgr/RequestGuard.h"

#include <Tervain/Logger.h>

// The end of a sign-in, and the sign-out.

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

} // namespace

void QvDataCore::bmsUserLoginFinish(std::string aJsonResp)
{
    constexpr char logName[] = "QvDataCore::bmsUserLoginFinish";
    Log::info(logName, "bmsUserLoginFinish");
    if (JxHttpData::GetInstance()->m_loginMode == LOGIN_MODE_HALVESK) {
        finishBroadcastLogin();
        return;
    }

    const RequestGuard guard;
    iot::bms::BmsWebLoginResp login;
    if (JsonToProto(aJsonResp, login) != 0)
        return;
    const QString userName = QString::fromStdString(login.username());
    const std::string &secret = login.password().empty() ? login.verifycode() : login.password();
    if (!secret.empty())
        m_isPasswordLogin = !login.password().empty();
    m_userId = userName;
    replaceUserRow(userName, videowall::splitMode(), QByteArray::fromStdString(secret));
    if (!guard.isWanted())
        return;

    if (login.loginresp().empty()) {
        Log::info(logName, "RequestBmsUserLogin");
        m_mgrNetUser->slotBmsUserLogin(userName, QString::fromStdString(secret), m_isPasswordLogin);
        return;
    }
    iot::api::LoginSmbResp response;
    int status = JsonToProto(login.loginresp(), response);
    if (status == 0 && response.data().token().empty())
        status = iot::UnreadableReply; // the facade would keep the previous account
    std::string key = std::to_string(m_loginTimestamp) + login.username();
    if (status == 0)
        CRestApiInterface::Instance()->UpdateSmbLoginInfo(response, key);
    const QvStatus result = m_mgrNetUser->slotUserLogin(response, key, status);
    if (guard.isWanted())
        slotUserLoginFinish(result);
}

void QvDataCore::finishBroadcastLogin()
{
    const RequestGuard guard;
    const QString phone = JxHttpData::GetInstance()->m_phone;
    bool isAuthorised = false;
    JxNetManager::GetInstance()->checkBroadcast(phone, isAuthorised);
    if (!isAuthorised || !guard.isWanted())
        return;
    replaceUserRow(phone, videowall::splitMode());
    m_userId = phone;
}

void QvDataCore::slotUserLoginFinish(QvStatus aStatus)
{
    Log::info("QvDataCore::slotUserLoginFinish", "slotUserLoginFinish, status is {}", aStatus);
    const RequestGuard guard;
    const iot::api::UserData user = m_mgrNetUser->GetLoginSmbResp().data();
    if (aStatus != 0 || user.storevirusrlist().empty())
        return;
    InitializePlayerEnv(signedInPlayerEnv());

    guard.ifWanted([&] {
        const auto text = &QString::fromStdString;
        const auto &store = user.storevirusrlist(0).storetree();
        const auto &virtualUser = user.storevirusrlist(0).virtualuser();
        m_accountName = text(user.name());
        m_orgId = text(store.storeid());
        m_orgName = text(store.storename());
        m_currentStoreId = text(store.storeid());
        m_currentStoreName = text(store.storename());
        m_currentLongitude = text(store.longitude());
        m_currentLatitude = text(store.latitude());
        m_virtualShortToken = text(virtualUser.shorttoken());
        m_virtualToken = text(virtualUser.token());
        m_virtualUserName = text(virtualUser.username());
        m_virtualProductKey = text(virtualUser.productkey());
        m_isLoggedIn = true;
    });
    Deliver(guard, [this] { emit signalLoginFinish(); });
}

bool QvDataCore::isLoggedInFor(const char *request) const
{
    Log::info("QvDataCore", "{}", request);
    if (m_isLoggedIn)
        return true;
    Log::info("QvDataCore", "Logouted,not handle finish");
    return false;
}

void QvDataCore::RequestLogout()
{
    Log::info("QvDataCore::RequestLogout", "RequestLogout");
    JxHttpData::GetInstance()->cancelRequests();
    ClearContext();
    m_isLoggedIn = false;
    emit signalResetModel(nullptr);
    emit signalResetPollModel();
}

void QvDataCore::ClearSessionData()
{
    DeviceMgr::GetInstance()->Clear();
    StoreMgr::GetInstance()->Clear();
    for (SharedText *text : {&m_accountName, &m_virtualUserName, &m_virtualToken, &m_virtualShortToken,
                             &m_virtualProductKey, &m_orgId, &m_orgName, &m_rootBranchTag, &m_rootBranchLocation,
                             &m_currentStoreId, &m_currentStoreName, &m_storeLongitude, &m_storeLatitude})
        *text = QString();
    clearSelectedCamera();
    m_checkedDeviceIds = QStringList();
    m_osdTexts = OsdTextMap();
    m_expandedPaths.set({});
    m_isAlarmShown = false;
    m_pollDeviceLimit = defaultDeviceLimit; // the next user may have stored none
}
