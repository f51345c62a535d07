#pragma once

#include <QThreadPool>

#include <deque>
#include <functional>
#include <mutex>

// Sends usage reports to one service. They have threads of their own, so that a service that does not respond holds up
// nothing else. Meanwhile the reports pile up, and the oldest are dropped. Any thread may call.
class ReportQueue
{
public:
    static constexpr std::size_t longest = 1000;

    ReportQueue();
    ~ReportQueue() { stop(); }

    // Returns at once; a few reports are sent at a time.
    void add(std::function<void()> send);

    // Drops what waits, and returns when nothing is being sent any more.
    void stop();

private:
    void sendNext();

    std::mutex m_mutex; // guards m_waiting
    std::deque<std::function<void()>> m_waiting;
    QThreadPool m_threads;
};
