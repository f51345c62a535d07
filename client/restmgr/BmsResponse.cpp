#include "restmgr/BmsResponse.h"

#include "cloudapi/transport/SignedRequests.h"
#include "records/JsonValues.h"
#include "restmgr/JxHttpData.h"

BmsResponse::BmsResponse(int method, const QString &path, const QVariantMap &params, const QString &securityKey)
{
    const RequestGuard guard;
    QJsonObject reply;
    const int status = BmsNetClient::httpRequest(method, path, params, reply, securityKey);
    if (reply.isEmpty()) {
        m_code = status != 0 ? status : -1;
    } else if (guard.isWanted()) {
        m_code = GetJsonInt(reply, "code");
        m_json = reply;
    }
}

std::string BmsResponse::message() const
{
    return GetJsonString(m_json, "msg").toStdString();
}

void BmsResponse::copyTo(QJsonObject &reply) const
{
    if (!m_json.isEmpty())
        reply = m_json;
}

void BmsResponse::copyDataTo(QJsonObject &data) const
{
    if (hasData())
        data = this->data();
}

QString pathSegment(const QString &id)
{
    return QString::fromStdString(iot::PathSegment(id.toStdString()));
}

bool isSuccess(const QJsonObject &reply)
{
    return !reply.isEmpty() && GetJsonInt(reply, "code") == 0;
}
