#include "records/JsonValues.h"
#include "records/JxPermissionsManager.h"
#include "restmgr/JxHttpData.h"
#include "restmgr/JxNetManager.h"
#include "restmgr/JxResponse.h"

#include <Tervain/Logger.h>

// What the platform offers to the account: the cloud broadcast, texts of its own, applications.

int JxNetManager::checkBroadcast(const QString &phone, bool &isOpen, bool *hasResponse)
{
    JxHttpData *const session = JxHttpData::Instance();
    const RequestGuard guard;
    const JxResponse response(QueryJson, "fusion/manage/third/checkBroadcast", {{"phone", phone}});
    isOpen = false;
    if (hasResponse)
        *hasResponse = !response.json().isEmpty();
    if (response.codeOfData() != 0)
        return response.codeOfData();
    const QString token = GetJsonString(GetJsonObject(response.data(), "authInfo"), "access_token");
    if (!session->keepToken(session->m_broadcastToken, token, guard))
        return -1;
    isOpen = GetJsonBool(response.data(), "isOpen");
    return 0;
}

int JxNetManager::getBroadcastSmsCode(const QString &phone, QString *message)
{
    const JxResponse response(PostJson, "fusion/manage/third/getBroadcastSmsCode", {{"phone", phone}});
    if (!response.json().isEmpty())
        *message = response.message();
    return response.code();
}

int JxNetManager::checkBroadcastSmsCode(const QString &phone, const QString &smscode)
{
    return JxResponse(PostJson, "fusion/manage/third/checkBroadcastSmsCode", {{"phone", phone}, {"smscode", smscode}})
        .code();
}

int JxNetManager::fetchContentInfo(int &checkResult, QString &contentEnable, QString &latestContent, bool *hasResponse)
{
    const JxResponse response(QueryJson, "fusion/contentCheck/getContentInfo",
                              {{"phone", QString(JxHttpData::Instance()->m_phone)}, {"svcType", "1"}});
    if (hasResponse)
        *hasResponse = !response.json().isEmpty();
    if (response.codeOfData() != 0)
        return response.codeOfData();
    const QJsonObject content = response.data(); // empty when the account has no text of its own
    checkResult = content.isEmpty() ? -1 : GetJsonInt(content, "checkResult");
    contentEnable = GetJsonString(content, "contentEnable");
    latestContent = GetJsonString(content, "latestContent");
    return 0;
}

int JxNetManager::commitContent(const QString &content, QString *message)
{
    const JxResponse response(
        PostJson, "fusion/contentCheck/commitContent",
        {{"phone", QString(JxHttpData::Instance()->m_phone)}, {"content", content}, {"svcType", "1"}});
    if (response.code() != 0)
        *message = response.message();
    return response.code();
}

int JxNetManager::onlineDevice(const QString &userId, const QString &branchId, QJsonObject &reply)
{
    const JxResponse response(Get, "flow/pc/onlineDevice", {{"userId", userId}, {"branchId", branchId}}, {},
                              JxResponse::Number);
    reply = response.json();
    if (response.code() != 0 && !reply.isEmpty())
        Log::error("JxNetManager::onlineDevice", "{} onlineDevice : {}", __LINE__, response.message().toStdString());
    return response.code();
}

int JxNetManager::fetchBranchEntrance(const QString &branchId, QJsonObject &out)
{
    const JxResponse response(QueryJson, "fusion/appManage/entrance", {{"branchId", branchId}});
    if (response.codeOfData() == 0)
        out = response.data();
    return response.codeOfData();
}

// The request only notifies the service; the response is ignored.
int JxNetManager::fetchAllAvailablePrivs()
{
    const JxPermissionsManager *const user = JxPermissionsManager::Instance();
    JxResponse(Get, "api/v1/users/getAllAvailablePrivs",
               {{"userId", int(user->userId)}, {"roleId", int(user->roleId)}, {"orgId", int(user->orgId)}});
    return 0;
}
