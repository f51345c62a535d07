#pragma once

#include <chrono>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <optional>

// A queue between two threads that holds up the producer when it is full. It starts closed.
template <typename Item>
class BoundedQueue
{
public:
    explicit BoundedQueue(size_t bound) : m_bound(bound) {}

    void Open()
    {
        const std::lock_guard lock(m_mutex);
        m_isOpen = true;
    }

    // Drops all items, and those pushed later. Nobody waits on a closed queue.
    void Close()
    {
        const std::lock_guard lock(m_mutex);
        m_isOpen = false;
        m_items.clear();
        m_changed.notify_all();
    }

    void Push(Item item)
    {
        std::unique_lock lock(m_mutex);
        m_changed.wait(lock, [this] { return m_items.size() < m_bound; });
        if (!m_isOpen)
            return;
        m_items.push_back(std::move(item));
        m_changed.notify_all();
    }

    std::optional<Item> TryPop(std::chrono::milliseconds timeout = {})
    {
        std::unique_lock lock(m_mutex);
        if (timeout.count() > 0)
            m_changed.wait_for(lock, timeout, [this] { return !m_items.empty() || !m_isOpen; });
        if (m_items.empty())
            return std::nullopt;
        std::optional<Item> item(std::move(m_items.front()));
        m_items.pop_front();
        m_changed.notify_all();
        return item;
    }

    size_t Size() const
    {
        const std::lock_guard lock(m_mutex);
        return m_items.size();
    }

private:
    const size_t m_bound;
    mutable std::mutex m_mutex; // guards the members below
    std::condition_variable m_changed;
    std::deque<Item> m_items;
    bool m_isOpen = false;
};
