/*
 * Runs a private pulseaudio process for a test. The constructor points PULSE_SERVER at a socket
 * under HOME and spawns the daemon on it; the destructor kills and reaps it. As the variable is
 * set in the test's own environment, pactl children inherit it too. The constructor returns as
 * soon as the process is spawned, so waitUntilReady() comes before anything that needs a
 * connection.
 */
#pragma once

#include <PlatformAudio/Endpoints.h>

#include <csignal>
#include <cstdlib>
#include <spawn.h>
#include <string>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>
#include <vector>

// A sound server of the test's own, whose speaker and microphones are silent.
class SoundServer
{
public:
    SoundServer()
    {
        setenv("PULSE_SERVER", m_socket.c_str(), 1);
        m_process =
            start({"pulseaudio", "-n", "--daemonize=no", "--exit-idle-time=-1", "--disable-shm=1", "-L",
                   "module-native-protocol-unix socket=" + m_socket, "-L", "module-null-sink sink_name=speaker"});
    }
    ~SoundServer() { stop(); }

    // False when the spawn failed, and again after stop(), which resets the process id.
    bool isInstalled() const { return m_process > 0; }

    void waitUntilReady() const
    {
        std::unique_ptr<IMMDeviceEnumerator> endpoints;
        // There is no time limit, so this needs a server that was started.
        while (IMMDeviceEnumerator::create(endpoints) != S_OK)
            std::this_thread::yield();
    }

    void command(std::vector<std::string> words)
    {
        words.insert(words.begin(), "pactl");
        waitpid(start(words), nullptr, 0);
    }

    // Connections are still accepted, but get no response.
    void hang() const { kill(m_process, SIGSTOP); }

    void stop()
    {
        if (m_process > 0) {
            // SIGKILL also ends a process that hang() has stopped.
            kill(m_process, SIGKILL);
            waitpid(m_process, nullptr, 0);
        }
        m_process = 0;
    }

private:
    static pid_t start(const std::vector<std::string> &words)
    {
        // The pointers borrow from `words`, which outlives the call; the list must end with a null
        // pointer.
        std::vector<char *> arguments;
        for (const std::string &word : words)
            arguments.push_back(const_cast<char *>(word.c_str()));
        arguments.push_back(nullptr);
        pid_t process = 0;
        return posix_spawnp(&process, arguments[0], nullptr, nullptr, arguments.data(), environ) == 0 ? process : 0;
    }

    const std::string m_socket = std::string(getenv("HOME")) + "/sound";
    pid_t m_process = 0;
};
