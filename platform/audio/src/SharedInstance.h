#pragma once

#include <memory>
#include <mutex>

// The one T that all current users share. It is created for the first and destroyed with the last of them, and it is
// replaced once its isUsable() returns false.
template <typename T>
std::shared_ptr<T> sharedInstance()
{
    static std::mutex mutex;
    static std::weak_ptr<T> current;

    std::lock_guard lock(mutex);
    std::shared_ptr<T> instance = current.lock();
    if (!instance || !instance->isUsable())
        current = instance = std::make_shared<T>();
    return instance;
}
