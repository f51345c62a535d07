#include "IpcSubPorc.h"

#include <PlatformOs/Folders.h>
#include <PlatformOs/Processes.h>
#include <Tervain/Logger.h>

#include <QElapsedTimer>

#include <utility>

namespace IPC {

namespace {

// The program is looked up beside the running one, never on the search path.
QString programFile(const QString &program)
{
    const QString name = QString::fromStdString(os::programFileName(program.toStdString()));
    return name.contains('/') ? name : QString::fromStdString(os::programFolder()) + '/' + name;
}

} // namespace

IpcSubPorc::IpcSubPorc(const QString &program, const QStringList &arguments, int index) : m_index(index)
{
    setProgram(programFile(program));
    setArguments(arguments);
    // Nobody reads the child's output, so it must not block on a full pipe.
    setStandardInputFile(nullDevice());
    setStandardOutputFile(nullDevice());
    setStandardErrorFile(nullDevice());
    connect(&m_heartbeatCheck, &QTimer::timeout, this, &IpcSubPorc::checkHeartbeat);
    connect(this, &QProcess::stateChanged, [index](QProcess::ProcessState state) {
        if (state == QProcess::NotRunning)
            Log::info("IPC::IpcSubPorc::IpcSubPorc", "StartProcess stateChanged is NotRunning, {}", index);
    });
}

void IpcSubPorc::StartProcess()
{
    const char *function = "IPC::IpcSubPorc::StartProcess";
    QElapsedTimer clock;
    clock.start();
    start();
    if (waitForStarted())
        Log::info(function, "StartProcess waitForStarted sucess : {}ms", clock.elapsed());
    else
        Log::info(function, "{}: {}", program().toStdString(), errorString().toStdString());
    m_startedId = processId();
}

void IpcSubPorc::StopProcess()
{
    const int longestWait = 1000; // its successor may need what it holds, such as the lock of a single instance
    m_heartbeatCheck.stop();
    if (m_connection)
        m_connection->discard();
    kill();
    waitForFinished(longestWait);
}

void IpcSubPorc::supervise(Connection *connection, std::chrono::milliseconds interval)
{
    m_connection = connection;
    m_heartbeatCheck.start(interval);
}

void IpcSubPorc::checkHeartbeat()
{
    const bool hasBeaten = std::exchange(m_hasBeaten, false);
    // This thread may have been busy: a heartbeat that waits to be read counts.
    if (!hasBeaten && !(m_connection && m_connection->hasUnread()))
        emit silent(m_index);
}

} // namespace IPC
