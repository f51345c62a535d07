#pragma once

#include "Connection.h"

#include <PlatformOs/Processes.h>

#include <QPointer>
#include <QStringList>
#include <QTimer>

#include <chrono>

namespace IPC {

// A program that the host has started. Once its connection has come, it is supervised by its heartbeat.
class IpcSubPorc : public QObject
{
    Q_OBJECT
public:
    IpcSubPorc(const QString &program, const QStringList &arguments, int index);

    int GetIndex() const { return m_index; }
    qint64 startedId() const { return m_process.id(); } // also when it has ended already
    Connection *connection() const { return m_connection; }

    bool StartProcess();
    void StopProcess();
    void supervise(Connection *connection, std::chrono::milliseconds interval);

public slots:
    void updateHeartBeatTimesp() { m_hasBeaten = true; }

signals:
    // Emitted at every check that finds no new heartbeat.
    void silent(int index);
    void ended();

private:
    void checkHeartbeat();

    const int m_index;
    const std::vector<std::string> m_command;
    os::StartedProgram m_process;
    QPointer<Connection> m_connection;
    QTimer m_heartbeatCheck;
    bool m_hasBeaten = false;
};

} // namespace IPC
