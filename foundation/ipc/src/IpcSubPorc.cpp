/*
 * Looks after one started program until it is killed. A notifier turns the end of the process into
 * the ended signal; heartbeat checks begin only with supervise, when the manager has found the
 * program's connection. Beats set a flag that the next check reads and clears, and a check without
 * a beat emits silent but leaves the program running.
 */
#include "IpcSubPorc.h"

#include <PlatformOs/Folders.h>
#include <Tervain/Logger.h>

#include <QElapsedTimer>
#include <QSocketNotifier>

#include <cstring>
#include <utility>

namespace IPC {

namespace {

// The program is looked up beside the running one, never on the search path.
std::string programFile(const QString &program)
{
    const std::string name = os::programFileName(program.toStdString());
    // A name that contains a slash is used as it is; only a bare name gets the folder of the
    // running program in front.
    return name.find('/') != std::string::npos ? name : os::programFolder() + '/' + name;
}

std::vector<std::string> commandOf(const QString &program, const QStringList &arguments)
{
    std::vector<std::string> command{programFile(program)};
    for (const QString &argument : arguments)
        command.push_back(argument.toStdString());
    return command;
}

} // namespace

IpcSubPorc::IpcSubPorc(const QString &program, const QStringList &arguments, int index)
    : m_index(index), m_command(commandOf(program, arguments))
{
    connect(&m_heartbeatCheck, &QTimer::timeout, this, &IpcSubPorc::checkHeartbeat);
}

bool IpcSubPorc::StartProcess()
{
    const char *function = "IPC::IpcSubPorc::StartProcess";
    QElapsedTimer clock;
    clock.start();
    // On failure there is no notifier and so no ended signal: the caller learns of it from the
    // return value alone.
    if (const int error = m_process.start(m_command)) {
        Log::info(function, "{}: {}", m_command[0], std::strerror(error));
        return false;
    }
    Log::info(function, "StartProcess waitForStarted sucess : {}ms", clock.elapsed());
    auto *end = new QSocketNotifier(m_process.endDescriptor(), QSocketNotifier::Read, this);
    connect(end, &QSocketNotifier::activated, this, [this, end] {
        // The descriptor stays readable after the end, and the notifier would fire again and
        // again.
        end->setEnabled(false);
        m_process.waitForEnd(0);
        Log::info("IPC::IpcSubPorc::IpcSubPorc", "StartProcess stateChanged is NotRunning, {}", m_index);
        Log::info("IPC::IpcSubPorc::IpcSubPorc", "{} has ended with exit code {}", m_command[0], m_process.exitCode());
        emit ended();
    });
    return true;
}

void IpcSubPorc::StopProcess()
{
    const int longestWait = 1000; // its successor may need what it holds, such as the lock of a single instance
    // Stopped first, so that no silence is reported for a program that is being ended.
    m_heartbeatCheck.stop();
    if (m_connection)
        m_connection->discard();
    // Blocks the calling thread until the process has gone, for a second at most.
    m_process.kill();
    m_process.waitForEnd(longestWait);
}

void IpcSubPorc::supervise(Connection *connection, std::chrono::milliseconds interval)
{
    m_connection = connection;
    m_heartbeatCheck.start(interval);
}

void IpcSubPorc::checkHeartbeat()
{
    // Resetting the flag makes a beat count for one check only. With beats every 20 s and checks
    // every 30 s, the check at 30 s finds the beat of 20 s, and the one at 60 s that of 40 s.
    const bool hasBeaten = std::exchange(m_hasBeaten, false);
    // This thread may have been busy: a heartbeat that waits to be read counts.
    if (!hasBeaten && !(m_connection && m_connection->hasUnread()))
        emit silent(m_index);
}

} // namespace IPC
