#pragma once

#include "Frame.h"

#include <QLocalSocket>
#include <QObject>

namespace IPC {

// Where the host of that name listens: a place that only this user can reach.
QString serverPath(const QString &hostName);

// Carries messages over one local socket. Lives on the socket's thread and goes away with it.
class Connection : public QObject
{
    Q_OBJECT
public:
    explicit Connection(QLocalSocket *socket);

    bool isOpen() const;

    // Returns at once, also when the peer hangs, until that has left megabytes unread. A message for a peer that has
    // gone is dropped: closed() is on its way.
    void send(const QByteArray &message, int clientIndex);

    // Whether the peer has sent something that nobody has looked at yet.
    bool hasUnread();

    // Ends the connection and says nothing more, not even what has arrived already.
    void discard();

signals:
    // One after the other, also when a receiver runs an event loop of its own.
    void received(const QByteArray &message);

    // Comes once, after the last message.
    void closed();

private:
    void takeLastBytes();
    void deliver();
    bool takeNext(QByteArray &message);
    bool waitForRoom();

    QLocalSocket *m_socket;
    // Writing to a peer that has gone closes the socket; what the peer had sent before is still to be read here.
    int m_secondDescriptor = -1;
    FrameReader m_reader;
    bool m_isDelivering = false;
    bool m_isOver = false;
};

} // namespace IPC
