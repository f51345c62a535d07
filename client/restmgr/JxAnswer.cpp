#include "restmgr/JxAnswer.h"

#include "records/JsonValues.h"
#include "restmgr/JxNetManager.h"

JxAnswer::JxAnswer(int method, const QString &path, const QVariantMap &params, const QString &deviceId,
                   CodeKind codeKind)
{
    const int status = JxNetManager::GetInstance()->httpRequest(method, path, params, deviceId, &m_reply, true);
    if (status != 0)
        m_code = status;
    else if (!m_reply.isEmpty())
        m_code = codeKind == Number ? m_reply.value("code").toInt() : GetJsonInt(m_reply, "code");
}

QString JxAnswer::message() const
{
    return GetJsonString(m_reply, "msg");
}
