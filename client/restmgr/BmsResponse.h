#pragma once

#include "restmgr/BmsNetClient.h"

// One request to the organisation service and its response, for the operations of BmsNetClient.
class BmsResponse
{
public:
    // Sends the request and waits for the response.
    BmsResponse(int method, const QString &path, const QVariantMap &params = {}, const QString &securityKey = {});

    // The service's code. Without a usable response it is a network error or -1; it is also -1 when the user has signed
    // out meanwhile.
    int code() const { return m_code; }

    // The service's message, for the log.
    std::string message() const;

    // The whole response; empty when there is none.
    const QJsonObject &json() const { return m_json; }
    void copyTo(QJsonObject &reply) const; // when there is one

    // The payload. A response may lack it, whatever its code.
    bool hasData() const { return m_json.value("data").isObject(); }
    QJsonObject data() const { return m_json.value("data").toObject(); }
    void copyDataTo(QJsonObject &data) const; // when there is some

    // The code, or -1 where the service reports success without the data.
    int codeOfData() const { return m_code == 0 && !hasData() ? -1 : m_code; }

    // Whether there is data and the service says explicitly that it succeeded; code() takes a missing code for 0.
    bool isConfirmed() const { return m_json.value("code") == 0 && hasData(); }

private:
    int m_code = -1;
    QJsonObject m_json;
};

// Escapes an id for use as one path segment.
QString pathSegment(const QString &id);

// For the operations that hand out the whole response, and leave it empty when the transfer fails.
bool isSuccess(const QJsonObject &reply);
