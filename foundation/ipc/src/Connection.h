#pragma once

#include "Frame.h"

#include <QLocalSocket>
#include <QObject>

namespace IPC {

// The socket path of the host with this name, in a folder that only this user can access.
QString serverPath(const QString &hostName);

// Carries messages over one local socket. Lives on the socket's thread and goes away with it.
class Connection : public QObject
{
    Q_OBJECT
public:
    explicit Connection(QLocalSocket *socket);

    bool isOpen() const;

    // Returns at once, even when the peer hangs, until megabytes are queued. A message for a disconnected peer is
    // dropped; closed() will follow.
    void send(const QByteArray &message, int clientIndex);

    // Whether the peer has sent data that has not been read yet.
    bool hasUnread();

    // Closes the connection and emits no more signals, not even for data that has already arrived.
    void discard();

signals:
    // Emitted one at a time, even when a receiver runs a nested event loop.
    void received(const QByteArray &message);

    // Comes once, after the last message.
    void closed();

private:
    void takeLastBytes();
    void deliver();
    bool takeNext(QByteArray &message);
    bool waitForRoom();

    QLocalSocket *m_socket;
    // Writing to a disconnected peer closes the socket; this keeps what the peer had sent before.
    int m_secondDescriptor = -1;
    FrameReader m_reader;
    bool m_isDelivering = false;
    bool m_isOver = false;
};

} // namespace IPC
