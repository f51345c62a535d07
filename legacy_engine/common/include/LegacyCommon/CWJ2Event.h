#pragma once

#include <condition_variable>
#include <cstdint>
#include <mutex>

// An event that threads wait for. It starts unsignalled.
class CWJ2Event
{
public:
    // 1: a wait that succeeds resets the event. Any other value: it stays signalled until Reset.
    explicit CWJ2Event(int autoReset = 0) : m_resetsItself(autoReset == 1) {}
    virtual ~CWJ2Event() = default;

    int Set();
    int Reset();

    // 0: signalled within the time; 1: not.
    int Wait(uint32_t milliseconds);

private:
    const bool m_resetsItself;
    std::mutex m_mutex; // guards m_isSet
    std::condition_variable m_condition;
    bool m_isSet = false;
};
