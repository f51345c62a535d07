#pragma once

#include <chrono>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <optional>
#include <utility>

// A queue between two threads that holds up the producer when it is full. It starts closed.
// The producer then sleeps until half of the items are gone: waking it for each one costs too much on a full wall.
template <typename Item>
class BoundedQueue
{
public:
    void Open(size_t bound)
    {
        const std::lock_guard lock(m_mutex);
        m_bound = bound;
        m_isOpen = true;
    }

    // Drops all items, and those pushed later. Nobody waits on a closed queue.
    void Close()
    {
        const std::lock_guard lock(m_mutex);
        m_isOpen = false;
        m_items.clear();
        m_hasRoom.notify_all();
        m_hasItems.notify_all();
    }

    void Push(Item item)
    {
        std::unique_lock lock(m_mutex);
        if (m_items.size() >= m_bound)
            m_hasRoom.wait(lock, [this] { return m_items.size() <= m_bound / 2; });
        if (!m_isOpen)
            return;
        m_items.push_back(std::move(item));
        lock.unlock();
        m_hasItems.notify_one();
    }

    // As long as Push would wait, but no longer than `timeout`. False when there is still no room.
    bool WaitForRoom(std::chrono::milliseconds timeout)
    {
        std::unique_lock lock(m_mutex);
        return m_items.size() < m_bound ||
               m_hasRoom.wait_for(lock, timeout, [this] { return m_items.size() <= m_bound / 2; });
    }

    // Doubles the bound for a producer that waits, unless it has reached `limit`.
    void MakeRoom(size_t limit)
    {
        const std::lock_guard lock(m_mutex);
        if (m_items.size() <= m_bound / 2 || m_bound >= limit)
            return;
        m_bound *= 2;
        m_hasRoom.notify_all();
    }

    std::deque<Item> TakeAll()
    {
        const std::lock_guard lock(m_mutex);
        return std::exchange(m_items, {});
    }

    std::optional<Item> TryPop(std::chrono::milliseconds timeout = {})
    {
        std::unique_lock lock(m_mutex);
        if (timeout.count() > 0)
            m_hasItems.wait_for(lock, timeout, [this] { return !m_items.empty() || !m_isOpen; });
        if (m_items.empty())
            return std::nullopt;
        std::optional<Item> item(std::move(m_items.front()));
        m_items.pop_front();
        const bool hasRoom = m_items.size() <= m_bound / 2;
        lock.unlock();
        if (hasRoom)
            m_hasRoom.notify_one();
        return item;
    }

    size_t Size() const
    {
        const std::lock_guard lock(m_mutex);
        return m_items.size();
    }

private:
    mutable std::mutex m_mutex; // guards the members below
    std::condition_variable m_hasRoom, m_hasItems;
    size_t m_bound = 0;
    std::deque<Item> m_items;
    bool m_isOpen = false;
};
