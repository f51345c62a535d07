#pragma once

#include "restmgr/BmsNetClient.h"

// A request to the organisation service and what came back, for the operations of BmsNetClient.
class BmsAnswer
{
public:
    // Returns when the answer is there.
    BmsAnswer(int method, const QString &path, const QVariantMap &params = {}, const QString &securityKey = {});

    // The code with which the service answered. Without a usable answer a network error, or -1. So it is, too, when
    // the user has signed out meanwhile: what was asked for the former user is not for the next one.
    int code() const { return m_code; }

    // What the service says to it, for the log.
    std::string message() const;

    // The whole answer; empty when there is none.
    const QJsonObject &reply() const { return m_reply; }
    void copyTo(QJsonObject &reply) const; // when there is one

    // What was asked for. An answer may come without it, whatever its code.
    bool hasData() const { return m_reply.value("data").isObject(); }
    QJsonObject data() const { return m_reply.value("data").toObject(); }
    void copyDataTo(QJsonObject &data) const; // when there is some

    // The code, or -1 where the service reports success without the data.
    int codeOfData() const { return m_code == 0 && !hasData() ? -1 : m_code; }

    // Whether there is data and the service says explicitly that it succeeded; code() takes a missing code for 0.
    bool isConfirmed() const { return m_reply.value("code") == 0 && hasData(); }

private:
    int m_code = -1;
    QJsonObject m_reply;
};

// An id as a part of a path: whatever it holds, the path names nothing else.
QString pathSegment(const QString &id);
