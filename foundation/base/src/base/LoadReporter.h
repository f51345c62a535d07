#pragma once

#include <condition_variable>
#include <mutex>
#include <thread>

// Reports the processor load to one receiver about once a second, on its own thread, for as long as it lives.
class LoadReporter
{
public:
    using Receiver = void (*)(void *user, const char *json);

    LoadReporter(Receiver report, void *user);
    ~LoadReporter();

private:
    void run();

    const Receiver m_report;
    void *const m_user;
    std::mutex m_mutex; // guards m_isEnding
    std::condition_variable m_ending;
    bool m_isEnding = false;
    std::thread m_thread; // the last member: it uses the others
};
