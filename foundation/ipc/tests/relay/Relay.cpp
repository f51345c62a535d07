// Stands in for the relay program in tests. Its argument selects the behaviour: with {"processName": host, "processId":
// index} it sends its process id and answers every message. With "stream" it sends that file instead, in pieces of
// "piece" bytes. With "isKilled" too, it waits for a message from the host after the first piece and dies like a
// crashed program after the last; it holds the lock "relay" until then.

#include "Connection.h"
#include "Intervals.h"

#include <PlatformOs/InstanceLock.h>

#include <QCoreApplication>
#include <QFile>
#include <QJsonDocument>
#include <QJsonObject>

#include <csignal>

namespace {

void say(const char *type, const QString &content, int index)
{
    QString message;
    IPC::IPC_GetSendMsg(message, index, type, content.toUtf8());
    IPC::IPC_SendMsg(message.toUtf8(), index);
}

void answer(void *, const char *message, int index)
{
    QString type;
    QString content;
    IPC::IPC_ParseSendMsg(message, index, type, content);
    say("answer", content, index);
}

void answerMessages(const QJsonObject &part)
{
    IPC::Intervals intervals;
    intervals.heartbeat = std::chrono::milliseconds(part.value("heartbeat").toInt(20000));
    const int index = part.value("processId").toInt();
    IPC::initialise(IPC::IPC_MODULE_CHILD, part.value("processName").toString(), index, intervals);
    IPC::IPC_SetMsgCallback(answer, nullptr);
    IPC::IPC_SetTimeoutCallback([](void *, int) { QCoreApplication::quit(); }, nullptr);
    say("process", QString::number(QCoreApplication::applicationPid()), index);
}

void sendStream(const QJsonObject &part, QLocalSocket &socket)
{
    QFile file(part.value("stream").toString());
    file.open(QIODevice::ReadOnly);
    const int piece = part.value("piece").toInt();
    const bool isKilled = part.value("isKilled").toBool();
    os::InstanceLock lock("relay"); // opened before the connection, so the system releases it later
    lock.tryLock();
    // Queued, as the host may go while the stream is being sent.
    QObject::connect(&socket, &QLocalSocket::disconnected, qApp, &QCoreApplication::quit, Qt::QueuedConnection);
    socket.connectToServer(IPC::serverPath(part.value("processName").toString()));
    while (!file.atEnd()) {
        socket.write(file.read(piece));
        socket.flush();
        while (socket.bytesToWrite() > 0 && socket.waitForBytesWritten()) {
        }
        if (isKilled && file.pos() == piece)
            socket.waitForReadyRead();
    }
    if (isKilled)
        raise(SIGKILL);
}

} // namespace

int main(int argc, char **argv)
{
    QCoreApplication application(argc, argv);
    const QJsonObject part = QJsonDocument::fromJson(argc == 2 ? argv[1] : "").object();
    QLocalSocket socket;
    if (part.contains("stream"))
        sendStream(part, socket);
    else
        answerMessages(part);
    return application.exec();
}
