#include "records/JsonValues.h"

#include "records/JxPermissionsManager.h"
#include "restmgr/JxAnswer.h"
#include "restmgr/JxHttpData.h"
#include "restmgr/JxNetManager.h"
#include <Tervain/Logger.h>

// What the platform offers to the account: the cloud broadcast, texts of its own, applications.

int JxNetManager::checkBroadcast(const QString &phone, bool &isOpen)
{
    JxHttpData *const session = JxHttpData::GetInstance();
    const RequestGuard guard;
    const JxAnswer answer(PostJson, "fusion/manage/third/checkBroadcast", {{"phone", phone}});
    isOpen = false;
    if (answer.codeOfData() != 0)
        return answer.codeOfData();
    const QString token = GetJsonString(GetJsonObject(answer.data(), "authInfo"), "access_token");
    if (!session->keepToken(session->m_broadcastToken, token, guard))
        return -1;
    isOpen = GetJsonBool(answer.data(), "isOpen");
    return 0;
}

int JxNetManager::getBroadcastSmsCode(const QString &phone, QString *message)
{
    const JxAnswer answer(PostJson, "fusion/manage/third/getBroadcastSmsCode", {{"phone", phone}});
    if (!answer.reply().isEmpty())
        *message = answer.message();
    return answer.code();
}

int JxNetManager::checkBroadcastSmsCode(const QString &phone, const QString &smscode)
{
    return JxAnswer(PostJson, "fusion/manage/third/checkBroadcastSmsCode", {{"phone", phone}, {"smscode", smscode}})
        .code();
}

int JxNetManager::fetchContentInfo(int &checkResult, QString &contentEnable, QString &latestContent)
{
    const JxAnswer answer(PostJson, "fusion/contentCheck/getContentInfo",
                          {{"phone", QString(JxHttpData::GetInstance()->m_phone)}, {"svcType", "1"}});
    if (answer.codeOfData() != 0)
        return answer.codeOfData();
    const QJsonObject content = answer.data(); // empty when the account has no text of its own
    checkResult = content.isEmpty() ? -1 : GetJsonInt(content, "checkResult");
    contentEnable = GetJsonString(content, "contentEnable");
    latestContent = GetJsonString(content, "latestContent");
    return 0;
}

int JxNetManager::commitContent(const QString &content, QString *message)
{
    const JxAnswer answer(
        PostJson, "fusion/contentCheck/commitContent",
        {{"phone", QString(JxHttpData::GetInstance()->m_phone)}, {"content", content}, {"svcType", "1"}});
    if (answer.code() != 0)
        *message = answer.message();
    return answer.code();
}

int JxNetManager::onlineDevice(const QString &userId, const QString &branchId, QJsonObject &reply)
{
    const JxAnswer answer(Get, "flow/pc/onlineDevice", {{"userId", userId}, {"branchId", branchId}}, {},
                          JxAnswer::Number);
    reply = answer.reply();
    if (answer.code() != 0 && !reply.isEmpty())
        Log::error("JxNetManager::onlineDevice", "{} onlineDevice : {}", __LINE__, answer.message().toStdString());
    return answer.code();
}

int JxNetManager::fetchBranchEntrance(const QString &branchId, QJsonObject &out)
{
    const JxAnswer answer(PostJson, "fusion/appManage/entrance", {{"branchId", branchId}});
    if (answer.codeOfData() == 0)
        out = answer.data();
    return answer.codeOfData();
}

// The request only notifies the service; the response is ignored.
int JxNetManager::fetchAllAvailablePrivs()
{
    const JxPermissionsManager *const user = JxPermissionsManager::GetInstance();
    JxAnswer(Get, "api/v1/users/getAllAvailablePrivs",
             {{"userId", int(user->userId)}, {"roleId", int(user->roleId)}, {"orgId", int(user->orgId)}});
    return 0;
}
