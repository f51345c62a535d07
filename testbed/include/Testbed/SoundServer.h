#pragma once

#include <csignal>
#include <cstdlib>
#include <spawn.h>
#include <string>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>
#include <vector>

namespace testbed {

// A PulseAudio server of the test's own, whose speaker and microphones are silent. Whatever opens a sound device from
// now on uses it, also through SDL.
class SoundServer
{
public:
    SoundServer()
    {
        setenv("PULSE_SERVER", m_socket.c_str(), 1);
        setenv("SDL_AUDIODRIVER", "pulseaudio", 1);
        m_process =
            start({"pulseaudio", "-n", "--daemonize=no", "--exit-idle-time=-1", "--disable-shm=1", "-L",
                   "module-native-protocol-unix socket=" + m_socket, "-L", "module-null-sink sink_name=speaker"});
    }
    ~SoundServer() { stop(); }

    // Waits until it responds. False when PulseAudio is not installed.
    bool waitUntilReady()
    {
        while (m_process > 0 && !command({"set-default-sink", "speaker"}))
            std::this_thread::yield();
        return m_process > 0;
    }

    bool command(std::vector<std::string> words)
    {
        words.insert(words.begin(), "pactl");
        int status = -1;
        return waitpid(start(words), &status, 0) > 0 && status == 0;
    }

    // Connections are still accepted, but get no response.
    void hang() const { kill(m_process, SIGSTOP); }

    void stop()
    {
        if (m_process > 0) {
            kill(m_process, SIGKILL);
            waitpid(m_process, nullptr, 0);
        }
        m_process = 0;
    }

private:
    static pid_t start(const std::vector<std::string> &words)
    {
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

} // namespace testbed
