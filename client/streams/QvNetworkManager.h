#pragma once

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <memory>
#include <mutex>
#include <thread>

namespace os {
class Connectivity;
}

// Watches whether the internet can be reached. When the system says no, a request to the cloud decides. The getters
// return 1 until a poll finds otherwise; any thread may call them.
class QvNetworkManager
{
public:
    static QvNetworkManager *Instance();

    // Start and end the polling thread; both return 0 and may be repeated.
    static int InitializeObject();
    static int InitializeObject(std::unique_ptr<os::Connectivity> system, std::chrono::milliseconds interval);
    static int UninitializeObject();

    static short IsConnectToInternet() { return Instance()->m_isInternetReachable; }
    // At least to a local network.
    static short IsConnected() { return Instance()->m_isConnected; }

private:
    QvNetworkManager() = default;
    void run(os::Connectivity &system, std::chrono::milliseconds interval);
    void poll(os::Connectivity &system);

    std::atomic<bool> m_isConnected{true};
    std::atomic<bool> m_isInternetReachable{true};

    std::mutex m_threadMutex; // guards m_thread
    std::thread m_thread;

    std::mutex m_stopMutex; // guards m_isStopping
    std::condition_variable m_stopRequested;
    bool m_isStopping = false;
};
