#pragma once

#include "Callbacks.h"
#include "Connection.h"

#include <QLocalSocket>
#include <QTimer>

#include <chrono>

namespace IPC {

// The child's side: its connection to the host, and its heartbeat.
class IpcHostPorc : public QLocalSocket
{
    Q_OBJECT
public:
    IpcHostPorc(const QString &hostName, int index, const Callbacks &callbacks, std::chrono::milliseconds heartbeat);

public slots:
    void OnSendMsg(const QByteArray &message, int index);

private slots:
    void OnConnectSever();
    void OnDisConnectSever();
    void OnSocketError(QLocalSocket::LocalSocketError error);
    void OnReadyRead(const QByteArray &message);

private:
    void sendHeartbeat();
    void reportLoss(int index);

    const Callbacks &m_callbacks;
    const int m_ownIndex;
    int m_index; // as the host's last message gave it
    Connection *m_connection;
    QTimer m_heartbeat;
    bool m_isReportingLoss = false;
};

} // namespace IPC
