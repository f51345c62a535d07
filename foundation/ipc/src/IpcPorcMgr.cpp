/*
 * Runs the host: it listens on a local socket, starts programs one at a time and recognises a
 * started program's connection by its process id. Commands from other threads wait in the
 * inherited queue, and the manager's thread takes the next one only while no start is pending. A
 * start ends by pairing or by giving up; both empty m_starting and so let the queue go on.
 * Messages of accepted connections reach the callback with index -1 unless they come from the very
 * child that they name.
 */
#include "IpcPorcMgr.h"

#include <PlatformOs/LocalSocket.h>
#include <Tervain/Logger.h>

#include <QJsonDocument>
#include <QJsonObject>

#include <algorithm>
#include <utility>

namespace IPC {

namespace {

// Tells the connections apart in the log.
quintptr numberOf(const Connection *connection)
{
    return reinterpret_cast<quintptr>(connection);
}

} // namespace

IpcPorcMgr::IpcPorcMgr(const QString &name, const Callbacks &callbacks, const Intervals &intervals)
    : m_callbacks(callbacks), m_intervals(intervals)
{
    connect(&m_server, &QLocalServer::newConnection, this, &IpcPorcMgr::OnNewConnection);
    // On Unix a socket file left by a crashed host would make listen() fail.
    QLocalServer::removeServer(serverPath(name));
    // Takes effect only when set before listen().
    m_server.setSocketOptions(QLocalServer::UserAccessOption);
    if (!m_server.listen(serverPath(name)))
        Log::info("IPC::IpcPorcMgr::Init", "{} , {}", name.toStdString(), m_server.errorString().toStdString());

    m_startLimit.setSingleShot(true);
    connect(&m_startLimit, &QTimer::timeout, this, &IpcPorcMgr::giveUpStart);

    const int commandInterval = 100; // milliseconds
    connect(this, &IpcPorcMgr::signalNotifyContextInfo, this, &IpcPorcMgr::onNotifyContextInfo);
    // The callback does no more than emit a signal. Coming from another thread, it arrives as a
    // queued call, so children and sockets are touched on the manager's thread alone.
    SetNotifyMsgCallback([](void *self) { emit static_cast<IpcPorcMgr *>(self)->signalNotifyContextInfo(); }, this,
                         commandInterval);
}

IpcPorcMgr::~IpcPorcMgr()
{
    // The notifier holds a pointer to this object, so it has to stop while the members still
    // exist.
    StopNotify();
}

void IpcPorcMgr::OnSendMsg(const QByteArray &message, int index)
{
    // An unknown index gives a null pointer and the message is dropped. That includes a child that
    // is still starting, as it enters the map only when paired.
    if (const Child child = m_children.value(index))
        child->connection()->send(message, index);
}

void IpcPorcMgr::onNotifyContextInfo()
{
    QVariantMap command;
    // The order of the two conditions matters: popping first would take a command out of the queue
    // and lose it while a start is pending.
    if (m_starting || !PopContext(command))
        return;
    const QByteArray text = QJsonDocument::fromVariant(command).toJson(QJsonDocument::Compact);
    Log::info("IPC::IpcPorcMgr::onNotifyContextInfo", "{}", text.toStdString());

    const int index = command.value("iIndex").toInt();
    // The argument stays one list element, spaces and quotes included, so a JSON text reaches the
    // program whole.
    if (command.value("type") == "startSubProc")
        OnStartSubProc(command.value("subPorcessName").toString(), {command.value("args").toString()}, index);
    else
        OnStopSubProc(index);
}

void IpcPorcMgr::OnStartSubProc(const QString &program, const QStringList &arguments, int index)
{
    // A predecessor with this index is stopped without a timeout report, since its place is taken
    // again at once.
    remove(index);
    // giveUpStart may run inside a signal of this very object, so deletion has to wait until
    // control is back in the event loop.
    m_starting.reset(new IpcSubPorc(program, arguments, index), &QObject::deleteLater);
    connect(m_starting.data(), &IpcSubPorc::silent, this, [this](int child) { m_callbacks.reportTimeout(child); });
    // The raw pointer is enough for the comparison; a shared one would keep the child alive
    // through its own connection. Once paired, it no longer equals m_starting, and its end is
    // noticed by the closing of its connection instead.
    connect(m_starting.data(), &IpcSubPorc::ended, this, [this, child = m_starting.data()] {
        if (m_starting == child)
            m_server.waitForNewConnection(0); // it may have connected and sent something before its end
        // Asked again because the wait may have run OnNewConnection, which pairs the child and
        // empties m_starting.
        if (m_starting == child)
            giveUpStart();
    });
    // Armed before the start, so that a failed start can take the same way out as a late one.
    m_startLimit.start(m_intervals.connecting);
    if (!m_starting->StartProcess())
        giveUpStart();
}

void IpcPorcMgr::OnStopSubProc(int index)
{
    Log::info("IPC::IpcPorcMgr::OnStopSubProc", "OnStopSubProc,  index is {}", index);
    remove(index);
    // Reported even when no child had this index, so each stop command gets its answer.
    m_callbacks.reportTimeout(index);
}

void IpcPorcMgr::OnNewConnection()
{
    // One signal may stand for several waiting connections.
    while (QLocalSocket *socket = m_server.nextPendingConnection()) {
        const os::Peer peer = os::peerOf(socket->socketDescriptor());
        auto *connection = new Connection(socket);
        Log::info("IPC::IpcPorcMgr::OnNewConnection", "get new connect,{}", numberOf(connection));
        if (!peer.isOwnUser) {
            Log::info("IPC::IpcPorcMgr::OnNewConnection", "refuses another user's process {}", peer.processId);
            connection->discard();
            continue;
        }
        connect(connection, &Connection::received, this,
                [this, connection](const QByteArray &message) { OnReadyRead(connection, message); });
        connect(connection, &Connection::closed, this, [this, connection] { OnRemoveClient(connection); });
        // Other programs of the user may connect and speak too, but only the started one becomes the child.
        if (m_starting && (peer.processId == 0 || peer.processId == m_starting->startedId()))
            pairStartedChild(connection);
    }
}

void IpcPorcMgr::pairStartedChild(Connection *connection)
{
    // The map has no entry for this index here, because OnStartSubProc removed it.
    const Child child = std::exchange(m_starting, {});
    child->supervise(connection, m_intervals.supervision);
    m_children.insert(child->GetIndex(), child);
    Log::info("IPC::IpcPorcMgr::pairStartedChild", "insert new connect, {}, {}", numberOf(connection),
              child->GetIndex());
    // Has to precede stop(), after which remainingTime() is -1. With a limit of 30000 ms and 29400
    // left, the start took 600 ms.
    Log::info("IPC::IpcPorcMgr::pairStartedChild", "start sub proc is {}ms, {}",
              m_startLimit.interval() - m_startLimit.remainingTime(), child->GetIndex());
    m_startLimit.stop();
}

// Reached from the time limit, from a failed StartProcess and from an early end, hence with the
// same log line for all three. m_starting must be set.
void IpcPorcMgr::giveUpStart()
{
    Log::info("IPC::IpcPorcMgr::giveUpStart", "waitForNewConnection timeout");
    m_startLimit.stop();
    // Emptied before the callback runs; the local pointer keeps the child alive until the report
    // is done.
    const Child child = std::exchange(m_starting, {});
    child->StopProcess();
    m_callbacks.reportTimeout(child->GetIndex());
}

void IpcPorcMgr::OnReadyRead(const Connection *connection, const QByteArray &message)
{
    const QJsonObject object = QJsonDocument::fromJson(message).object();
    const int clientId = object.value("client_id").toInt();
    // The client_id is only a claim. It counts when the message came over that child's own
    // connection; otherwise the message is still delivered, but with -1 and without effect on the
    // heartbeat.
    const Child child = m_children.value(clientId);
    const bool isFromChild = child && child->connection() == connection;
    if (isFromChild && object.value("type") == "ipc_heartbeat")
        child->updateHeartBeatTimesp();
    m_callbacks.reportMessage(message, isFromChild ? clientId : -1);
}

void IpcPorcMgr::OnRemoveClient(Connection *connection)
{
    Log::info("IPC::IpcPorcMgr::OnRemoveClient", "RemoveClient, {}", numberOf(connection));
    const auto child = std::find_if(m_children.cbegin(), m_children.cend(),
                                    [connection](const Child &entry) { return entry->connection() == connection; });
    if (child == m_children.cend()) {
        connection->discard();
        return;
    }
    // Copied, because OnStopSubProc takes the entry out of the map and the iterator with it.
    const int index = child.key();
    Log::info("IPC::IpcPorcMgr::OnRemoveClient", "RemoveClient, {} index is {}", numberOf(connection), index);
    OnStopSubProc(index);
}

void IpcPorcMgr::remove(int index)
{
    // take() gives a null pointer for an unknown index, so removing twice does no harm.
    if (const Child child = m_children.take(index))
        child->StopProcess();
}

} // namespace IPC
