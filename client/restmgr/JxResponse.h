#pragma once

#include <QJsonArray>
#include <QJsonObject>
#include <QVariantMap>

// One request to the video platform or to a device's service, and its response, for the operations of JxNetManager.
class JxResponse
{
public:
    // Some services write the code as a string. For the device services a string code does not count as a refusal.
    enum CodeKind { NumberOrText, Number };

    JxResponse() = default; // no request was made

    // Sends the request and waits for the response.
    JxResponse(int method, const QString &path, const QVariantMap &params, const QString &deviceId = {},
               CodeKind codeKind = NumberOrText);

    // The code with which the service answered. Without a usable response a network error, or -1.
    int code() const { return m_code; }

    // The same, or -1 where the service reports success without what was asked for.
    int codeOfData() const { return m_code == 0 && !hasData() ? -1 : m_code; }
    int codeOfList() const; // an empty list may be missing or null

    // The service's message.
    QString message() const;

    // The whole response; empty when there is none.
    const QJsonObject &json() const { return m_json; }

    bool hasData() const { return m_json.value("data").isObject(); }
    QJsonObject data() const { return m_json.value("data").toObject(); }

    // The service reports success, but sends neither an object nor a list.
    bool lacksData() const { return m_code == 0 && !hasData() && !hasList(); }

    bool hasList() const { return m_json.value("data").isArray(); }
    QJsonArray list() const { return m_json.value("data").toArray(); }

private:
    int m_code = -1;
    QJsonObject m_json;
};
