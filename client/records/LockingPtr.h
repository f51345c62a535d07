#pragma once

#include <memory>
#include <mutex>

// A shared pointer whose `->` locks the object until the end of the expression, so any thread may read and write
// members through it. Do not keep a pointer or reference to a member beyond that expression.
template <typename T>
class LockingPtr
{
    struct Guarded
    {
        std::recursive_mutex mutex; // recursive, since one expression may use `->` twice
        T object;
    };

public:
    // Holds the lock for as long as it lives.
    class Access
    {
    public:
        explicit Access(Guarded &guarded) : m_lock(guarded.mutex), m_object(guarded.object) {}

        T *operator->() const { return &m_object; }
        T &operator*() const { return m_object; }

    private:
        std::lock_guard<std::recursive_mutex> m_lock;
        T &m_object;
    };

    Access operator->() const { return lock(); }
    T operator*() const { return *lock(); } // a copy

    // For several changes that belong together.
    Access lock() const { return Access(*m_guarded); }

private:
    std::shared_ptr<Guarded> m_guarded = std::make_shared<Guarded>();
};
