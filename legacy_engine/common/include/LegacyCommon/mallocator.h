/*
 * Holds entries in a deque behind one mutex, which each method keeps for its whole run. Nothing
 * here waits for an entry: a consumer polls pop, which returns an empty optional when there is
 * none.
 */
#pragma once

#include <deque>
#include <mutex>
#include <optional>

// A first-in first-out queue between threads.
template <typename T>
class mallocator
{
public:
    void push(T entry)
    {
        std::lock_guard lock(m_mutex);
        m_entries.push_back(std::move(entry));
    }

    std::optional<T> pop()
    {
        std::lock_guard lock(m_mutex);
        if (m_entries.empty())
            return {};
        std::optional<T> entry = std::move(m_entries.front());
        m_entries.pop_front();
        return entry;
    }

    // Another thread may change the number before the caller uses it, so rely on the result of pop
    // instead.
    size_t count() const
    {
        std::lock_guard lock(m_mutex);
        return m_entries.size();
    }

    void clear()
    {
        std::lock_guard lock(m_mutex);
        m_entries.clear();
    }

private:
    mutable std::mutex m_mutex; // guards m_entries
    std::deque<T> m_entries;
};
