#pragma once

#include <udt_trans/Peers.h>

#include <atomic>
#include <cstdint>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <thread>

// A TCP connection that carries one channel. Each has its own, so that a channel that nobody reads holds up no other.
class Link
{
public:
    // Takes the socket over.
    explicit Link(int socket);
    ~Link();

    int read(void *buffer, int length);
    int write(const char *bytes, int length);

    // Wakes everybody who reads, writes or waits for the end.
    void end();
    void waitForEnd();

private:
    const int m_socket;
    std::mutex m_writing;
};

class Session
{
public:
    Session(std::string deviceName, UDTT_SessionState callback);
    ~Session() { close(); }

    // Channel 0. Called first; another address may follow a failure.
    bool connect(const std::string &address, int port);

    // Starts to report the state.
    bool watch(void *userData);
    void close();

    bool open(int channel);
    void close(int channel);
    std::shared_ptr<Link> find(int channel) const;

    const std::string deviceName;

private:
    std::shared_ptr<Link> connect(int channel) const;

    const UDTT_SessionState m_callback;
    const std::uint64_t m_id; // tells the device which connections belong together
    std::string m_host;
    int m_port = 0;
    std::atomic<bool> m_isClosing = false;

    mutable std::mutex m_lock; // guards the next two
    std::map<int, std::shared_ptr<Link>> m_links;
    std::thread m_watcher;
};
