/*
 * Wraps std::recursive_mutex under two sets of names; the holding thread may lock again and must
 * unlock as often.
 */
#pragma once

#include <mutex>

// A recursive mutex. Also works with std::lock_guard.
class CWJ2Mutex
{
public:
    virtual ~CWJ2Mutex() = default;

    int Lock()
    {
        m_mutex.lock();
        return 0;
    }
    int Unlock()
    {
        m_mutex.unlock();
        return 0;
    }

    void lock() { m_mutex.lock(); }
    void unlock() { m_mutex.unlock(); }

private:
    std::recursive_mutex m_mutex;
};
