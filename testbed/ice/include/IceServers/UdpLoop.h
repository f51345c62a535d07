#pragma once

#include <IceServers/Export.h>

#include <netinet/in.h>

#include <chrono>
#include <functional>
#include <map>
#include <mutex>
#include <string_view>
#include <thread>

namespace testbed {

// UDP sockets on 127.0.0.1, named by their port, with one thread that runs their handlers and timers.
class ICESERVERS_API UdpLoop
{
public:
    using Clock = std::chrono::steady_clock;
    using Handler = std::function<void(std::string_view datagram, const sockaddr_in &sender)>;

    UdpLoop();
    ~UdpLoop();

    static sockaddr_in loopback(int port);

    // Handlers run under this lock. Other threads take it to use the functions below and the handlers' data.
    std::unique_lock<std::mutex> lock() { return std::unique_lock(m_lock); }

    // Returns the port, 0 on failure.
    int open(int port, Handler handler);
    void close(int port);
    void send(int fromPort, const sockaddr_in &receiver, std::string_view datagram);
    // For handlers only.
    void callAt(Clock::time_point time, std::function<void()> function);

private:
    struct Socket
    {
        int descriptor;
        Handler handler;
    };

    void run();
    void receive(int port);

    std::mutex m_lock;
    const int m_wakeUp;
    bool m_stopping = false;
    std::map<int, Socket> m_sockets;
    std::multimap<Clock::time_point, std::function<void()>> m_timers;
    std::thread m_thread;
};

} // namespace testbed
