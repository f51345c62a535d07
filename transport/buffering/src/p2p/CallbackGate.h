#pragma once

#include <mutex>
#include <shared_mutex>

namespace KESH {

// Lets the transport's threads call into an object until its owner closes the gate. Calls do not exclude each other.
// A caller that may outlive the object shares ownership of the gate.
class CallbackGate
{
public:
    template <typename Call>
    void run(Call call)
    {
        const std::shared_lock lock(m_mutex);
        if (m_isOpen)
            call();
    }

    // Waits for the running calls, so none of them may close the gate.
    void close()
    {
        const std::lock_guard lock(m_mutex);
        m_isOpen = false;
    }

private:
    std::shared_mutex m_mutex; // guards m_isOpen
    bool m_isOpen = true;
};

} // namespace KESH
