#pragma once

#include <atomic>
#include <condition_variable>
#include <mutex>
#include <string>
#include <thread>

// A thread with a virtual Run. It is created suspended and begins with Resume.
//
// A derived class calls Stop in its own destructor, while the members that Run uses still exist.
class CWJ2Thread
{
public:
    explicit CWJ2Thread(std::string name) : m_name(std::move(name)) {}
    virtual ~CWJ2Thread();

    CWJ2Thread(const CWJ2Thread &) = delete;
    CWJ2Thread &operator=(const CWJ2Thread &) = delete;

    // 1 when the thread exists or was made.
    int Create();
    int Resume();

    // From -2, the lowest, to 2. 1 on success. Levels above 0 need rights that a client does not have: they do nothing.
    int SetPriority(int level);

    // Asks Run to end and waits for it. On the thread itself it only asks.
    void Stop();

    static void Sleep(unsigned milliseconds);

protected:
    virtual int Run() { return 0; }
    bool isStopped() const { return m_isStopped; }

private:
    void enter();

    const std::string m_name;
    std::atomic<bool> m_isStopped{false};

    std::mutex m_mutex; // guards the members below
    std::condition_variable m_resumed;
    bool m_isResumed = false;
    int m_niceness = 0;
    int m_threadId = 0;
    std::thread m_thread;
};
