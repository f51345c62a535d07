#pragma once

#include <PlatformPush/Export.h>

#include <QJsonObject>
#include <QMap>
#include <QObject>

#include <memory>

// The push client. The relay program receives the service's messages with it. The client uses it only as a hub, whose
// signals the main window emits for the relayed messages; constructing it opens nothing.
class PLATFORMPUSH_API QvGrpc : public QObject
{
    Q_OBJECT

public:
    // These three are in the library PushConnection, so that only the relay program loads gRPC. None of them blocks.

    // `address` is "host:port". `caFile` is trusted in addition to the system's CAs, and may be empty.
    void GrpcInit(const QString &address, const QString &caFile);

    // Logs in with the token of the user's session, and receives until Logout. A login that is refused or gets no
    // response, or a lost connection, is tried again after 1, 2, 4, 8 and then every 15 s. For a user who is logged in
    // already, the token is only used from the next attempt on.
    void Login(const QString &userName, const QString &token);
    void Logout();

signals:
    // In the relay program these four come from another thread. A run of failures is reported once.
    void signalloginSucess();
    void signalloginFailure(int code);
    void signalNewMessage(const QByteArray &message);
    // For the log: why an attempt has failed, or the link was lost. Not repeated while the reason stays the same.
    void failureExplained(const QString &reason);

    void signaluserDidKicked();
    void signalKickPassModify();
    void signalKickoutByDeleted();
    void signalcameraOSDInfoChanged(QString deviceId);
    void signalDeviceAlarm(QJsonObject alarm);
    void signalShowAlarm(QMap<QString, QString> alarm, int type);

private:
    class Connection;
    std::shared_ptr<Connection> m_connection;
};
