#include <PlatformOs/Processes.h>

#include <fcntl.h>
#include <poll.h>
#include <spawn.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <csignal>

namespace os {

StartedProgram::~StartedProgram()
{
    kill();
    waitForEnd(-1);
    if (m_endDescriptor >= 0)
        close(m_endDescriptor);
}

int StartedProgram::start(std::vector<std::string> command)
{
    std::vector<char *> arguments;
    for (std::string &argument : command)
        arguments.push_back(argument.data());
    arguments.push_back(nullptr);

    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    posix_spawn_file_actions_addopen(&files, STDIN_FILENO, "/dev/null", O_RDONLY, 0);
    posix_spawn_file_actions_addopen(&files, STDOUT_FILENO, "/dev/null", O_WRONLY, 0);
    posix_spawn_file_actions_addopen(&files, STDERR_FILENO, "/dev/null", O_WRONLY, 0);
    // Libraries open files and sockets that programs would inherit, and keep open after this process has closed them.
    posix_spawn_file_actions_addclosefrom_np(&files, STDERR_FILENO + 1);

    // The caller's thread may block or ignore signals, which the program would inherit.
    sigset_t signals;
    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSIGMASK | POSIX_SPAWN_SETSIGDEF);
    sigemptyset(&signals);
    posix_spawnattr_setsigmask(&attributes, &signals);
    sigaddset(&signals, SIGPIPE);
    posix_spawnattr_setsigdefault(&attributes, &signals);

    const int error = posix_spawnp(&m_id, arguments[0], &files, &attributes, arguments.data(), environ);
    posix_spawnattr_destroy(&attributes);
    posix_spawn_file_actions_destroy(&files);
    if (error == 0)
        m_endDescriptor = static_cast<int>(syscall(SYS_pidfd_open, m_id, 0));
    else
        m_id = 0;
    return error;
}

bool StartedProgram::waitForEnd(int milliseconds)
{
    if (m_id == 0 || m_hasEnded)
        return true;
    pollfd end{m_endDescriptor, POLLIN, 0};
    while (m_endDescriptor >= 0 && poll(&end, 1, milliseconds) < 0 && errno == EINTR) {
    }
    pid_t ended;
    while ((ended = waitpid(m_id, &m_status, milliseconds < 0 ? 0 : WNOHANG)) < 0 && errno == EINTR) {
    }
    m_hasEnded = ended != 0;
    return m_hasEnded;
}

int StartedProgram::exitCode() const
{
    return WIFSIGNALED(m_status) ? 128 + WTERMSIG(m_status) : WEXITSTATUS(m_status);
}

void StartedProgram::kill()
{
    // Once its end has been taken note of, its id may belong to another process.
    if (m_id != 0 && !m_hasEnded)
        ::kill(m_id, SIGKILL);
}

} // namespace os
