/*
 * Keeps the child's end of the link: it connects to the host's path once, on construction, sends a
 * heartbeat at each tick and hands received messages to the message callback. The timeout callback
 * is reached in two ways, by the closing of the connection and by a send that finds it not open.
 * As heartbeats are sends too, an absent host is reported again at each tick.
 */
#include "IpcHostPorc.h"

#include <Tervain/Logger.h>

#include <QJsonDocument>
#include <QJsonObject>
#include <QScopedValueRollback>

namespace IPC {

IpcHostPorc::IpcHostPorc(const QString &hostName, int index, const Callbacks &callbacks,
                         std::chrono::milliseconds heartbeat)
    : m_callbacks(callbacks), m_ownIndex(index), m_index(index), m_connection(new Connection(this))
{
    connect(this, &QLocalSocket::connected, this, &IpcHostPorc::OnConnectSever);
    connect(this, &QLocalSocket::errorOccurred, this, &IpcHostPorc::OnSocketError);
    connect(m_connection, &Connection::received, this, &IpcHostPorc::OnReadyRead);
    connect(m_connection, &Connection::closed, this, &IpcHostPorc::OnDisConnectSever);
    connect(&m_heartbeat, &QTimer::timeout, this, &IpcHostPorc::sendHeartbeat);
    // Runs from the start, connected or not, so that a host that was never there is noticed at the
    // first beat.
    m_heartbeat.start(heartbeat);

    Log::info("IPC::IpcHostPorc::IpcHostPorc", "OnStartHostProc, {}", hostName.toStdString());
    connectToServer(serverPath(hostName));
}

void IpcHostPorc::OnSendMsg(const QByteArray &message, int index)
{
    // Read before the send: a connection that breaks during it is not reported here.
    const bool hadHost = m_connection->isOpen();
    m_connection->send(message, index);
    if (!hadHost)
        reportLoss(index);
}

// The callback may try to send something itself. That would report the loss again, without an end.
void IpcHostPorc::reportLoss(int index)
{
    if (m_isReportingLoss)
        return;
    // Falls back to false at the end of the scope, so that the next loss is reported again.
    const QScopedValueRollback reporting(m_isReportingLoss, true);
    m_callbacks.reportTimeout(index);
}

void IpcHostPorc::sendHeartbeat()
{
    // The host looks the child up by this client_id, so it must be the index given at the start.
    // m_index will not do, as it follows the host's messages.
    const QJsonObject message{{"client_id", m_ownIndex}, {"type", "ipc_heartbeat"}};
    OnSendMsg(QJsonDocument(message).toJson(QJsonDocument::Compact), m_ownIndex);
}

void IpcHostPorc::OnConnectSever()
{
    Log::info("IPC::IpcHostPorc::OnConnectSever", "m_pSocketReceive connected");
}

void IpcHostPorc::OnDisConnectSever()
{
    reportLoss(m_index);
}

void IpcHostPorc::OnSocketError(QLocalSocket::LocalSocketError error)
{
    Log::info("IPC::IpcHostPorc::OnSocketError", "m_pSocketReceive error: {}", static_cast<int>(error));
}

void IpcHostPorc::OnReadyRead(const QByteArray &message)
{
    // Without a numeric client_id this is 0, and 0 is then also the index that a later loss is
    // reported with.
    const int clientId = QJsonDocument::fromJson(message).object().value("client_id").toInt();
    if (clientId != m_index) {
        Log::info("IPC::IpcHostPorc::OnReadyRead", "GetIndex is not equal, {}, get index is {}", m_index, clientId);
        m_index = clientId;
    }
    m_callbacks.reportMessage(message, clientId);
}

} // namespace IPC
