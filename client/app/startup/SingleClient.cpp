/*
 * Lets the process that gets the guard listen on a local socket, while a later one connects there
 * and waits for an answer. The answer is written after startedAgain() has been emitted, so its
 * receivers in the same thread have run by then.
 */
#include "app/startup/SingleClient.h"

#include <PlatformOs/Folders.h>
#include <PlatformOs/LocalSocket.h>

#include <QDeadlineTimer>
#include <QLocalSocket>
#include <QThread>

namespace {

// The folder is private to the user.
QString socketPath()
{
    return QString::fromStdString(os::runtimeFolder()) + "/Orvane.window";
}

// False when no client responds: it may be closing.
bool showRunningClient()
{
    QLocalSocket client;
    client.connectToServer(socketPath());
    // A connection alone proves little, as the system accepts it even when the other process no
    // longer runs its event loop.
    return client.waitForConnected(100) && client.waitForReadyRead(1000);
}

} // namespace

bool SingleClient::start()
{
    // Checked between attempts, so a last one may overrun it by about 1.1 seconds.
    const QDeadlineTimer end(3000);
    while (!m_guard.tryToRun()) {
        if (showRunningClient() || end.hasExpired())
            return false;
        QThread::msleep(50);
    }
    listen();
    return true;
}

void SingleClient::listen()
{
    connect(&m_server, &QLocalServer::newConnection, this, &SingleClient::answer);
    QLocalServer::removeServer(socketPath()); // left by a client that was killed
    m_server.setSocketOptions(QLocalServer::UserAccessOption);
    m_server.listen(socketPath());
}

void SingleClient::answer()
{
    while (QLocalSocket *const client = m_server.nextPendingConnection()) {
        // Connected before the check below, so that abort() frees a rejected socket too.
        connect(client, &QLocalSocket::disconnected, client, &QObject::deleteLater);
        if (!os::peerOf(client->socketDescriptor()).isOwnUser) {
            client->abort();
            continue;
        }
        emit startedAgain();
        client->write("shown");
    }
}
