#pragma once

#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <functional>

// Runs a piece of a test in a process of its own, which is gone with this object.
class ChildProcess
{
public:
    explicit ChildProcess(const std::function<void()> &run) : m_id(fork())
    {
        if (m_id == 0) {
            run();
            _exit(0);
        }
    }

    ~ChildProcess() { kill(); }
    ChildProcess(const ChildProcess &) = delete;
    ChildProcess &operator=(const ChildProcess &) = delete;

    int id() const { return m_id; }

    void kill()
    {
        if (m_id > 0)
            ::kill(m_id, SIGKILL);
        waitForEnd();
    }

    // Returns its status as waitpid gives it.
    int waitForEnd()
    {
        int status = 0;
        if (m_id > 0)
            waitpid(m_id, &status, 0);
        m_id = -1;
        return status;
    }

private:
    int m_id;
};
