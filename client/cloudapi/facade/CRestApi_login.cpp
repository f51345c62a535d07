#include "cloudapi/facade/CRestApi.h"

#include "cloudapi/text/Crypto.h"
#include "cloudapi/transport/NetworkLog.h"

#include <Deployment/Deployment.h>

#include <cstdlib>
#include <initializer_list>

using namespace iot;

namespace {

void giveToken(std::initializer_list<BaseApi *> clients, const std::string &token)
{
    for (BaseApi *client : clients)
        client->UpdateToken(token);
}

// A response without a token is a failed sign-in, whatever its status.
bool isSignedIn(const std::string &token, const char *function)
{
    if (token.empty())
        NetworkLog::error(function, "error, token is empty()");
    return !token.empty();
}

} // namespace

const bms::BmsVirUserInfo &CRestApi::Login::virtualUser() const
{
    const auto &users = organisation.virtualuservolist();
    return users.empty() ? bms::BmsVirUserInfo::default_instance() : users[0];
}

std::string CRestApi::GetProductKey()
{
    const std::lock_guard<std::mutex> lock(m_loginMutex);
    return m_login.organisation.virtualuservolist().empty() ? m_productKey : m_login.virtualUser().productkey();
}

std::string CRestApi::GetVirtualUserId()
{
    const std::lock_guard<std::mutex> lock(m_loginMutex);
    return m_login.organisation.virtualuservolist().empty() ? "" : std::to_string(m_login.virtualUser().id());
}

std::string CRestApi::GetStoreVirtualPassword()
{
    const std::lock_guard<std::mutex> lock(m_loginMutex);
    const auto &users = m_login.store.storevirusrlist();
    return users.empty() ? "" : users[0].virtualuser().password();
}

int CRestApi::LoginSmb(api::LoginSmbReq &request, api::LoginSmbResp &response)
{
    if (!m_isStarted)
        return NotStarted;
    const int status = m_clients->store.LoginSmb(request, response);
    if (status != 0)
        return status;
    UpdateSmbLoginInfo(response, request.timestamp() + request.username());
    return response.data().token().empty() ? UnreadableReply : 0;
}

void CRestApi::UpdateSmbLoginInfo(const api::LoginSmbResp &response, const std::string &key)
{
    const api::UserData &data = response.data();
    const std::lock_guard<std::mutex> lock(m_loginMutex);
    if (!UpdateLoginUserInfo(data))
        return;
    const std::string secret = qv::Base64Aes128CbcDecrypt(data.secert(), key, deployment::text("ciphers.aesIv"));
    if (secret.empty()) {
        NetworkLog::error("CRestApi::UpdateSmbLoginInfo", "error, no secret for the account: the former keys stay");
    } else {
        m_login.accountKey = data.productkey();
        m_login.accountSecret = secret;
    }
    signClientsIn();
}

void CRestApi::signClientsIn()
{
    if (!m_clients)
        return;
    if (!m_login.accountSecret.empty())
        m_clients->lookup.SetKeys(m_login.accountKey, m_login.accountSecret);
    m_clients->store.SetLogin(m_login.user.token(), m_login.userId, m_login.accountKey, m_login.accountSecret);
    giveToken({&m_clients->user, &m_clients->branches, &m_clients->favourites, &m_clients->devices, &m_clients->gateway,
               &m_clients->nationalStandard},
              m_login.user.token());
}

bool CRestApi::UpdateLoginUserInfo(const api::UserData &data)
{
    if (!isSignedIn(data.token(), "CRestApi::UpdateLoginUserInfo"))
        return false;
    m_login.store = data;
    m_login.user.set_clientname(data.clientname());
    m_login.user.set_token(data.token());
    m_login.user.set_username(data.username());
    m_login.user.set_id(std::atoi(data.id().c_str()));
    m_login.userId = data.id();

    auto &users = *m_login.organisation.mutable_virtualuservolist();
    users.Clear();
    if (data.storevirusrlist().empty())
        return true;
    const api::VirtualUser &from = data.storevirusrlist(0).virtualuser();
    m_login.rootBranchId = from.storeid();
    bms::BmsVirUserInfo &user = *users.Add();
    user.set_unifiedid(from.unifiedid());
    user.set_uid(static_cast<std::int32_t>(from.uid()));
    user.set_did(from.did());
    user.set_username(from.username());
    user.set_token(from.token());
    user.set_productkey(from.productkey());
    return true;
}

void CRestApi::UpdateloginInfoBaseOnBms(const std::string &token, const std::string &uid)
{
    if (token.empty() || uid.empty()) {
        NetworkLog::error("CRestApi::UpdateloginInfoBaseOnBms", "error,token or uid is empty\n");
        return;
    }
    const std::lock_guard<std::mutex> lock(m_loginMutex);
    if (!m_clients)
        return;
    m_clients->store.SetLogin(token, uid);
    m_clients->updateToken(token);
}

void CRestApi::UpdateToken(const std::string &token)
{
    const std::lock_guard<std::mutex> lock(m_loginMutex);
    if (!token.empty())
        m_login.user.set_token(token);
    if (m_clients)
        m_clients->updateToken(token);
}

void CRestApi::Clients::updateToken(const std::string &token)
{
    giveToken(
        {&store, &user, &organisation, &branches, &favourites, &gateway, &update, &lookup, &devices, &nationalStandard},
        token);
}

void CRestApi::UpdateBmsLoginInfo(const bms::LoginBmsResp &response)
{
    const std::lock_guard<std::mutex> lock(m_loginMutex);
    if (UpdateBmsLoginData(response.data()))
        signClientsIn();
}

bool CRestApi::UpdateBmsLoginData(const bms::BmsLoginData &data)
{
    if (!isSignedIn(data.user().token(), "CRestApi::UpdateBmsLoginData"))
        return false;
    m_login.user = data.user();
    m_login.userId = std::to_string(data.user().id());
    m_login.organisation = data.org();
    if (!data.rootbranches().empty())
        m_login.rootBranchId = data.rootbranches(0).id();
    return true;
}

int CRestApi::LoginBms(bms::LoginBmsReq &request, bms::LoginBmsResp &response)
{
    if (!m_isStarted)
        return NotStarted;
    const int status = m_clients->user.LoginBms(request, response);
    if (status != 0)
        return status;
    const std::lock_guard<std::mutex> lock(m_loginMutex);
    return UpdateBmsLoginData(response.data()) ? 0 : UnreadableReply;
}

void CRestApi::SetSystemVersion(const std::string &version)
{
    const std::lock_guard<std::mutex> lock(m_loginMutex);
    if (!m_clients)
        return;
    m_clients->store.SetOsText(version);
    m_clients->update.SetOsText(version);
}
