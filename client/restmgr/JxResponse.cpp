#include "restmgr/JxResponse.h"

#include "records/JsonValues.h"
#include "restmgr/JxNetManager.h"

JxResponse::JxResponse(int method, const QString &path, const QVariantMap &params, const QString &deviceId,
                       CodeKind codeKind)
{
    const int status = JxNetManager::Instance()->httpRequest(method, path, params, deviceId, &m_json, true);
    if (status != 0)
        m_code = status;
    else if (!m_json.isEmpty())
        m_code = codeKind == Number ? m_json.value("code").toInt() : GetJsonInt(m_json, "code");
}

int JxResponse::codeOfList() const
{
    const QJsonValue data = m_json.value("data");
    const bool isEmptyList = m_json.contains("code") && (data.isUndefined() || data.isNull());
    return m_code == 0 && !hasList() && !isEmptyList ? -1 : m_code;
}

QString JxResponse::message() const
{
    return GetJsonString(m_json, "msg");
}
