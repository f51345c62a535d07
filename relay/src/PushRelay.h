#pragma once

#include <QObject>

// Hands the messages that QvGrpc receives from the push service to the client unchanged, and obeys the client's log-in
// and log-out messages. It asks for the first log-in itself: only that message brings the session's token, since
// anybody can read a command line. Lives on the main thread, after IPC_Init.
class PushRelay : public QObject
{
public:
    PushRelay(int clientIndex, QString userName, bool isProduction);

private:
    void handleClientMessage(const char *message);
    void forward(const QByteArray &message);
    void send(const char *type, const QByteArray &content = "");

    const int m_clientIndex;
    const QString m_userName;
};
