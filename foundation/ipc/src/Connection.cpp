/*
 * Sends and receives framed messages over a local socket. Outgoing messages are written at once,
 * and a sender waits for a limited time when too much is queued. Incoming bytes pass through the
 * frame reader and are delivered from queued calls, a few messages per turn. When the socket
 * closes, the remaining bytes are saved first, so that closed() follows the last message.
 */
#include "Connection.h"

#include <PlatformOs/Folders.h>
#include <PlatformOs/LocalSocket.h>
#include <Tervain/Logger.h>

#include <QDeadlineTimer>
#include <QJsonDocument>
#include <QJsonObject>
#include <QPointer>

#include <utility>

namespace IPC {

namespace {

constexpr int messagesPerTurn = 10; // then the thread's other events get a turn
constexpr qint64 maxUnread = 1024 * 1024;
constexpr qint64 maxUnsent = 8 * 1024 * 1024;
constexpr int longestWaitForRoom = 1000; // milliseconds

// Contents may carry login tokens, so the log shows none.
void logSent(const QByteArray &message, int clientIndex)
{
    if (!*GetLogInstance())
        return; // finding the type takes longer than sending
    const QString type = QJsonDocument::fromJson(message).object().value("type").toString();
    Log::info("IPC::Connection::send", "send info is {}, {} bytes for {}", type.toStdString(), message.size(),
              clientIndex);
}

} // namespace

QString serverPath(const QString &hostName)
{
    return QString::fromStdString(os::runtimeFolder()) + '/' + hostName;
}

Connection::Connection(QLocalSocket *socket) : QObject(socket), m_socket(socket)
{
    // Qt stops reading at this limit, so a peer that sends too fast is held back by the system's
    // socket buffer.
    m_socket->setReadBufferSize(maxUnread);
    // These two connections are direct, because the bytes must be taken while the socket still has
    // them.
    connect(m_socket, &QLocalSocket::aboutToClose, this, &Connection::takeLastBytes);
    connect(m_socket, &QLocalSocket::disconnected, this, &Connection::takeLastBytes);
    // Queued: waiting for buffer space also reads, and no message may be delivered in the middle of a send.
    connect(m_socket, &QLocalSocket::readyRead, this, &Connection::deliver, Qt::QueuedConnection);
    connect(m_socket, &QLocalSocket::disconnected, this, &Connection::deliver, Qt::QueuedConnection);
}

bool Connection::isOpen() const
{
    return m_socket->state() == QLocalSocket::ConnectedState;
}

void Connection::send(const QByteArray &message, int clientIndex)
{
    const char *function = "IPC::Connection::send";
    if (message.size() > longestMessage) {
        Log::info(function, "a message of {} bytes for {} is too long", message.size(), clientIndex);
        return;
    }
    // Made by the first send and kept for later ones, since it is the writing that can close the
    // socket over unread data.
    if (m_secondDescriptor < 0 && isOpen())
        m_secondDescriptor = os::secondDescriptor(m_socket->socketDescriptor());
    if (!waitForRoom()) {
        Log::info(function, "{} does not read any more, its connection is closed", clientIndex);
        // After this isOpen() is false, so the message is not written and the last branch logs the
        // failure.
        m_socket->abort();
    }
    if (isOpen()) {
        m_socket->write(frameOf(message, clientIndex));
        m_socket->flush();
    }
    // Asked again because write or flush may have found the peer gone.
    if (isOpen())
        logSent(message, clientIndex);
    else
        Log::info(function, "get socket is error or not connect, {}", clientIndex);
}

// A sender that is faster than its peer is slowed down, so that its memory stays flat.
bool Connection::waitForRoom()
{
    if (m_socket->bytesToWrite() <= maxUnsent)
        return true;
    // One deadline covers all waits together: after 300 ms of waiting, the next wait gets at most
    // 700.
    const QDeadlineTimer deadline(longestWaitForRoom);
    while (m_socket->bytesToWrite() > maxUnsent &&
           m_socket->waitForBytesWritten(static_cast<int>(deadline.remainingTime()))) {
    }
    // The loop also ends when a wait fails, so the amount decides and not the way out.
    return m_socket->bytesToWrite() <= maxUnsent;
}

bool Connection::hasUnread()
{
    // A wait of 0 polls without blocking. Data that Qt has already buffered needs the second
    // check; bytes in m_reader do not count.
    return m_socket->waitForReadyRead(0) || m_socket->bytesAvailable() > 0;
}

void Connection::discard()
{
    // Cuts off the receivers of this object's signals before abort(). The socket's signals still
    // reach the slots here, but received() and closed() then go to nobody.
    disconnect();
    m_socket->abort();
    // The socket is the parent, so this object is deleted with it, later, when a running delivery
    // has returned.
    m_socket->deleteLater();
}

void Connection::takeLastBytes()
{
    // Qt's buffer holds the older bytes, so it must be appended before the rest from the second
    // descriptor.
    if (m_socket->bytesAvailable() > 0)
        m_reader.append(m_socket->readAll());
    // The exchange resets the member, so the second of the two closing signals does not close the
    // descriptor again.
    if (m_secondDescriptor >= 0)
        m_reader.append(QByteArray::fromStdString(os::closeAndTakeRest(std::exchange(m_secondDescriptor, -1))));
}

void Connection::deliver()
{
    // A receiver with a nested event loop can bring a queued call here while the outer one is
    // still emitting.
    if (m_isDelivering)
        return;
    m_isDelivering = true;
    // A receiver may cause this object's deletion; the pointer is then null and no member may be
    // touched.
    const QPointer<Connection> self(this);
    QByteArray message;
    int count = 0;
    while (self && count < messagesPerTurn && takeNext(message)) {
        ++count;
        emit received(message);
    }
    if (!self)
        return;
    m_isDelivering = false;
    // With 25 messages waiting, the turns deliver 10, 10 and 5. A full turn may have left some
    // behind, so closed() has to wait for a turn that falls short.
    if (count == messagesPerTurn)
        QMetaObject::invokeMethod(this, &Connection::deliver, Qt::QueuedConnection);
    else if (!isOpen() && !std::exchange(m_isOver, true))
        emit closed();
}

bool Connection::takeNext(QByteArray &message)
{
    // Reads more only when the reader holds no whole message. It loops because the new bytes may
    // still not complete one.
    while (!m_reader.next(message)) {
        if (m_socket->bytesAvailable() == 0)
            return false;
        m_reader.append(m_socket->readAll());
    }
    return true;
}

} // namespace IPC
