#include "restmgr/BmsAnswer.h"

#include "restmgr/JxHttpData.h"
#include "restmgr/tools/JsonValues.h"

#include <QUrl>

BmsAnswer::BmsAnswer(int method, const QString &path, const QVariantMap &params, const QString &securityKey)
{
    const JxHttpData *const session = JxHttpData::GetInstance();
    const int sessionNumber = session->sessionNumber();
    QJsonObject reply;
    const int status = BmsNetClient::httpRequest(method, path, params, reply, securityKey);
    if (reply.isEmpty()) {
        m_code = status != 0 ? status : -1;
    } else if (session->sessionNumber() == sessionNumber) {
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
    return QString::fromLatin1(QUrl::toPercentEncoding(id));
}
