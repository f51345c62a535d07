#include "restmgr/BmsAnswer.h"

#include "cloudapi/transport/SignedRequests.h"
#include "records/JsonValues.h"
#include "restmgr/JxHttpData.h"

BmsAnswer::BmsAnswer(int method, const QString &path, const QVariantMap &params, const QString &securityKey)
{
    const RequestGuard guard;
    QJsonObject reply;
    const int status = BmsNetClient::httpRequest(method, path, params, reply, securityKey);
    if (reply.isEmpty()) {
        m_code = status != 0 ? status : -1;
    } else if (guard.isWanted()) {
        m_code = GetJsonInt(reply, "code");
        m_reply = reply;
    }
}

std::string BmsAnswer::message() const
{
    return GetJsonString(m_reply, "msg").toStdString();
}

void BmsAnswer::copyTo(QJsonObject &reply) const
{
    if (!m_reply.isEmpty())
        reply = m_reply;
}

void BmsAnswer::copyDataTo(QJsonObject &data) const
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
