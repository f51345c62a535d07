#pragma once

#include <QJsonArray>
#include <QJsonObject>
#include <QVariantMap>

// A request to the video platform, or to a device's own service, and what came back, for the operations of
// JxNetManager.
class JxAnswer
{
public:
    // Some services write the code as a text, too. For those of the devices a text is no refusal.
    enum CodeKind { NumberOrText, Number };

    JxAnswer() = default; // nothing was asked

    // Returns when the answer is there.
    JxAnswer(int method, const QString &path, const QVariantMap &params, const QString &deviceId = {},
             CodeKind codeKind = NumberOrText);

    // The code with which the service answered. Without a usable answer a network error, or -1.
    int code() const { return m_code; }

    // The same, or -1 where the service reports success without what was asked for.
    int codeOfData() const { return m_code == 0 && !hasData() ? -1 : m_code; }
    int codeOfList() const { return m_code == 0 && !hasList() ? -1 : m_code; }

    // What the service says to its code.
    QString message() const;

    // The whole answer; empty when there is none.
    const QJsonObject &reply() const { return m_reply; }

    bool hasData() const { return m_reply.value("data").isObject(); }
    QJsonObject data() const { return m_reply.value("data").toObject(); }

    // The service reports success, but sends neither an object nor a list.
    bool lacksData() const { return m_code == 0 && !hasData() && !hasList(); }

    bool hasList() const { return m_reply.value("data").isArray(); }
    QJsonArray list() const { return m_reply.value("data").toArray(); }

private:
    int m_code = -1;
    QJsonObject m_reply;
};
