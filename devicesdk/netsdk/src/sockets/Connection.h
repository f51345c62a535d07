#pragma once

#include <atomic>
#include <mutex>
#include <string_view>

namespace netsdk {

// A TCP connection on which one thread receives and any may send. Its owner opens and closes it, while no thread
// receives.
class Connection
{
public:
    Connection() = default;
    ~Connection() { close(); }
    Connection(const Connection &) = delete;
    Connection &operator=(const Connection &) = delete;

    // Takes the socket over, and closes the one before it.
    void open(int socket);

    // Also ends a send() that is under way.
    void close();

    // The whole message, not mixed with those of other threads. Returns false without a connection, or when the peer
    // has not taken the message within 2 seconds. The connection has ended then: part of it may have arrived.
    bool send(std::string_view message);

    // Waits for bytes. Returns their count, 0 when the peer has closed the connection or after endReceiving(), and -1
    // when the connection has failed.
    long receive(void *buffer, std::size_t size);

    // Wakes the thread that receives. Sending goes on.
    void endReceiving();

private:
    std::atomic<int> m_socket = -1; // changes only while m_sending is held
    std::mutex m_sending;
};

} // namespace netsdk
