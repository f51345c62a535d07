#include <LegacyCommon/CWJ2Event.h>

#include <chrono>

int CWJ2Event::Set()
{
    std::lock_guard lock(m_mutex);
    m_isSet = true;
    // Under the lock: whoever is woken may destroy the event at once.
    m_condition.notify_all();
    return 0;
}

int CWJ2Event::Reset()
{
    std::lock_guard lock(m_mutex);
    m_isSet = false;
    return 0;
}

int CWJ2Event::Wait(uint32_t milliseconds)
{
    std::unique_lock lock(m_mutex);
    if (!m_condition.wait_for(lock, std::chrono::milliseconds(milliseconds), [this] { return m_isSet; }))
        return 1;
    if (m_resetsItself)
        m_isSet = false;
    return 0;
}
