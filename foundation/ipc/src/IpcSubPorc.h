#pragma once

#include "Connection.h"

#include <QPointer>
#include <QProcess>
#include <QTimer>

#include <chrono>

namespace IPC {

// A program that the host has started. Once its connection has come, it is supervised by its heartbeat.
class IpcSubPorc : public QProcess
{
    Q_OBJECT
public:
    IpcSubPorc(const QString &program, const QStringList &arguments, int index);

    int GetIndex() const { return m_index; }
    qint64 startedId() const { return m_startedId; }
    Connection *connection() const { return m_connection; }

    void StartProcess();
    void StopProcess();
    void supervise(Connection *connection, std::chrono::milliseconds interval);

public slots:
    void updateHeartBeatTimesp() { m_hasBeaten = true; }

signals:
    // Emitted at every check that finds no new heartbeat.
    void silent(int index);

private:
    void checkHeartbeat();

    const int m_index;
    qint64 m_startedId = 0; // its process id, also when it has ended already
    QPointer<Connection> m_connection;
    QTimer m_heartbeatCheck;
    bool m_hasBeaten = false;
};

} // namespace IPC
