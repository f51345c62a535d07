#pragma once

#include <Ardley/Atomic.h>

#include <future>
#include <memory>

namespace vosk {

// Lets other threads use an object while its owner may take it away. Users hold no lock, so they may call back into
// the owner. One thread at a time publishes and withdraws.
template <typename T>
class Published
{
public:
    void publish(T *object)
    {
        auto released = std::make_shared<std::promise<void>>();
        m_released = released->get_future();
        m_object = std::shared_ptr<T>(object, [released](T *) { released->set_value(); });
    }

    // Waits until the last user has let go.
    void withdraw()
    {
        m_object = std::shared_ptr<T>();
        if (m_released.valid())
            m_released.get();
    }

    // Null when nothing is published.
    std::shared_ptr<T> use() const { return m_object.load(); }

private:
    Guarded<std::shared_ptr<T>> m_object;
    std::future<void> m_released;
};

} // namespace vosk
