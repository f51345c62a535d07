#pragma once

#include "CameraStream.h"
#include "FrameSocket.h"

#include <Testbed/Relay.h>

#include <atomic>
#include <functional>
#include <mutex>
#include <thread>

class ClientCmd;
class P2PMsgCmd;
class RelayMessage;
class Request;

namespace testbed {

class RelayServer;

// One client of the relay server, served on a thread of its own until it leaves or this object ends.
class RelayConnection
{
public:
    RelayConnection(RelayServer &server, int socket, SSL_CTX *tls);
    ~RelayConnection();

    // Any thread may call these.
    bool isOver() const { return m_isOver; }
    bool isPlaying() const { return m_isPlaying; }
    void addFault(const StreamFault &fault);
    void send(std::string bytes, bool isFramed);

    // Fixed before the server learns of the connection.
    const std::string &clientId() const { return m_clientId; }
    const std::string &camera() const { return m_camera; }

private:
    void serve();
    bool accept();
    unsigned resultFor(const ::Request &request);
    void post(std::function<void()> task);
    void runTasks();
    void suffer(const StreamFault &fault);

    void handle(const std::string &body);
    void forwardSignal(const P2PMsgCmd &signal, const std::string &body);
    void handleCommand(const ClientCmd &command);
    void handleCameraCommand(const ClientCmd &command);
    void forwardToDevice(const ClientCmd &command);
    void startPlaying(const std::string &parameters);
    void stopPlaying(unsigned errorCode = 0);
    FrameSocket::Clock::time_point nextPackageDue() const;
    void sendDuePackages();
    CameraMedia media() const;
    void write(const RelayMessage &message);

    RelayServer &m_server;
    FrameSocket m_socket;
    std::string m_clientId;
    std::string m_camera; // empty on a message stream
    std::optional<CameraStream> m_stream;
    bool m_isLive = false;
    std::int64_t m_playsFrom = 0; // see Sessions::Session
    bool m_isResized = false;
    int m_fillerLength = 0;
    bool m_isNextFrameNoise = false;
    bool m_sendsMedia = true;
    std::chrono::milliseconds m_mediaDelay{0};
    std::atomic<bool> m_isPlaying{false};
    std::atomic<bool> m_isOver{false};

    std::mutex m_mutex; // guards m_tasks
    std::vector<std::function<void()>> m_tasks;
    std::thread m_thread;
};

} // namespace testbed
