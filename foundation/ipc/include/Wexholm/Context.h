#pragma once

#include <Wexholm/Export.h>

#include <QVariantMap>

#include <algorithm>
#include <chrono>
#include <condition_variable>
#include <list>
#include <mutex>
#include <thread>

// A thread-safe queue with a thread that notifies its owner while items are waiting. A derived class must call
// StopNotify first in its destructor, since its notify function may be running.
template <typename T>
class Context
{
public:
    Context();
    ~Context() { StopNotify(); }
    Context(const Context &) = delete;
    Context &operator=(const Context &) = delete;

    void PushContext(const T &item, bool toFront);

    // Takes the first item; false, and `out` untouched, when there is none.
    bool PopContext(T &out);

    int GetCount() const;
    void ClearContext();

    // From now on calls `notify` every `interval` milliseconds (at least 5) while items are waiting, on a thread of
    // its own and without a lock. It may find the queue empty when others take items too.
    void SetNotifyMsgCallback(void (*notify)(void *user), void *user, int interval);

protected:
    // Returns when the notify function has returned for the last time. Not for the notify function itself.
    void StopNotify();

private:
    void notifyWhileItemsWait(std::chrono::milliseconds interval);

    std::list<T> m_items;
    mutable std::mutex m_mutex; // guards m_items and m_isStopping
    void *m_user = nullptr;
    void (*m_notify)(void *user) = nullptr;
    bool m_isStopping = false;
    std::condition_variable m_changed;
    std::thread m_notifier;
};

template <typename T>
Context<T>::Context() = default;

template <typename T>
void Context<T>::PushContext(const T &item, bool toFront)
{
    {
        const std::lock_guard<std::mutex> lock(m_mutex);
        m_items.insert(toFront ? m_items.begin() : m_items.end(), item);
    }
    m_changed.notify_all();
}

template <typename T>
bool Context<T>::PopContext(T &out)
{
    const std::lock_guard<std::mutex> lock(m_mutex);
    if (m_items.empty())
        return false;
    out = std::move(m_items.front());
    m_items.pop_front();
    return true;
}

template <typename T>
int Context<T>::GetCount() const
{
    const std::lock_guard<std::mutex> lock(m_mutex);
    return static_cast<int>(m_items.size());
}

template <typename T>
void Context<T>::ClearContext()
{
    const std::lock_guard<std::mutex> lock(m_mutex);
    m_items.clear();
}

template <typename T>
void Context<T>::SetNotifyMsgCallback(void (*notify)(void *user), void *user, int interval)
{
    StopNotify();
    m_notify = notify;
    m_user = user;
    m_isStopping = false;
    m_notifier = std::thread(&Context::notifyWhileItemsWait, this, std::chrono::milliseconds(std::max(interval, 5)));
}

template <typename T>
void Context<T>::StopNotify()
{
    {
        const std::lock_guard<std::mutex> lock(m_mutex);
        m_isStopping = true;
    }
    m_changed.notify_all();
    if (m_notifier.joinable())
        m_notifier.join();
}

template <typename T>
void Context<T>::notifyWhileItemsWait(std::chrono::milliseconds interval)
{
    std::unique_lock<std::mutex> lock(m_mutex);
    for (;;) {
        m_changed.wait(lock, [this] { return m_isStopping || !m_items.empty(); });
        if (m_changed.wait_for(lock, interval, [this] { return m_isStopping; }))
            return;
        lock.unlock();
        m_notify(m_user);
        lock.lock();
    }
}

// The library's own command queue uses this instantiation; it is exported so that all users share it.
extern template class WEXHOLM_API Context<QVariantMap>;
