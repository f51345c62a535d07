#pragma once

#include <atomic>
#include <cstdint>
#include <thread>

namespace testbed {

// An SNTP server on 127.0.0.1 that reports this machine's clock, plus an offset.
class TimeServer
{
public:
    // Port 0 stands for any free one. Throws std::runtime_error when the port cannot be had.
    explicit TimeServer(int port);
    ~TimeServer();

    int port() const { return m_port; }
    void setOffset(std::int64_t seconds) { m_offset = seconds; }

private:
    void serve();

    const int m_socket;
    int m_port = 0;
    std::atomic<std::int64_t> m_offset{0};
    std::atomic<bool> m_stopping{false};
    std::thread m_thread;
};

} // namespace testbed
