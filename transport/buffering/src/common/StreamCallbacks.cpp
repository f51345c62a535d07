/*
 * Keeps the callbacks that a client registers and hands them to the threads that report to it.
 * Setters and getters share one mutex, and the getters return copies, so a callback can be run
 * without the lock held.
 */
#include "common/StreamCallbacks.h"

#include "common/Log.h"

namespace KESH {

StreamCallbacks::Set StreamCallbacks::get() const
{
    // A caller that already has its copy may still use the old callbacks after a setter has
    // returned.
    const std::lock_guard lock(m_mutex);
    return m_set;
}

PlayerCommonCallback StreamCallbacks::forMessageType(int type) const
{
    const std::lock_guard lock(m_mutex);
    const auto found = m_byMessageType.find(type);
    // Null when the type has no callback of its own; the common one is not substituted here.
    return found != m_byMessageType.end() ? found->second : nullptr;
}

void StreamCallbacks::SetCbUserData(void *user)
{
    CORVANE_LOG("set userdata %p\n", user);
    const std::lock_guard lock(m_mutex);
    m_set.user = user;
}

void StreamCallbacks::SetCallback(PlayerCallback callback)
{
    CORVANE_LOG("audio talk callback is %p!\n", reinterpret_cast<void *>(callback));
    const std::lock_guard lock(m_mutex);
    m_set.status = callback;
}

void StreamCallbacks::SetTypeCallback(PlayerTypeCallback callback)
{
    CORVANE_LOG("type callback is %p!\n", reinterpret_cast<void *>(callback));
    const std::lock_guard lock(m_mutex);
    m_set.typed = callback;
}

void StreamCallbacks::SetCommonCallback(PlayerCommonCallback callback, int messageType)
{
    const std::lock_guard lock(m_mutex);
    // Positive types get an entry of their own, where a later call replaces the earlier one. Type
    // 0 or below sets the common callback: 5 goes to the map, 0 to the set.
    if (messageType > 0) {
        CORVANE_LOG("common callback for type %d is %p!\n", messageType, reinterpret_cast<void *>(callback));
        m_byMessageType[messageType] = callback;
    } else {
        CORVANE_LOG("common callback is %p!\n", reinterpret_cast<void *>(callback));
        m_set.common = callback;
    }
}

void StreamCallbacks::SetWebSocketCommonCallback(PlayerCommonCallback callback)
{
    CORVANE_LOG("extra websocket callback is %p!\n", reinterpret_cast<void *>(callback));
    const std::lock_guard lock(m_mutex);
    m_set.websocket = callback;
}

void StreamCallbacks::SetInternalCallback(PlayerInternalCallback callback)
{
    CORVANE_LOG("internal callback is %p!\n", reinterpret_cast<void *>(callback));
    const std::lock_guard lock(m_mutex);
    m_set.internal = callback;
}

void StreamCallbacks::SetStreamCallback(PlayerStreamCallback callback, void *user)
{
    // Both values change under one lock, so get() cannot pair a new callback with the old user
    // pointer. This pointer is separate from the one that SetCbUserData stores.
    const std::lock_guard lock(m_mutex);
    m_set.stream = callback;
    m_set.streamUser = user;
}

void StreamCallbacks::SetHostResolver(PlayerHostResolver resolver)
{
    const std::lock_guard lock(m_mutex);
    m_set.resolver = resolver;
}

} // namespace KESH
