#pragma once

#include <QJsonObject>
#include <QVariantMap>

// Requests to the partner platforms whose pages the main window opens; PartnerServices.h has their addresses.
// Any thread may call. A request takes 10 seconds at most and handles the thread's other events meanwhile.
class ThirdNetClient
{
public:
    enum Method { Get = 0, PostJson = 2 };
    enum SignKind { Unsigned = 0, Signed = 1 };

    ThirdNetClient() = delete;

    // Asks the health service; `type` is 1 on production, else 0. Returns the reply's code: 200 is success, 1003 a
    // missing permission, and 0 means that there was no usable reply.
    static int requestToken(const QString &token, const QString &phone, QJsonObject &data, const int &type);

    // Returns 0 for success, and reports the outcome through QvCore::signalEmergencyPropagationRet too.
    static int ssoLogin(QString token, const QString &phone, QString orgId, QString orgName, const QString &role);

    // Turns "key=value&..." into the encrypted query of the partner's big-data page.
    static QString encryptParam(const QString &query);

    // `reply` is empty when the request failed.
    static void fetchAreaWebUrl(const QString &areaId, QJsonObject &reply);

    // Returns a network error, -1 for a reply that is not JSON, or the reply's code.
    static int httpRequest(int method, const QString &url, const QVariantMap &params, QJsonObject &reply, int kind);
    static QVariantMap buildSignHeaders(const QString &url, const QVariantMap &params, int method, int kind);
};
