#pragma once

#include <atomic>
#include <thread>

namespace tour {

// Ends the program, with a crash report that shows where the GUI thread is, when its windows freeze.
class Watchdog
{
public:
    Watchdog();
    ~Watchdog();

private:
    void watch(unsigned long guiThread);

    std::atomic<bool> m_isOver{false};
    std::thread m_thread;
};

} // namespace tour
