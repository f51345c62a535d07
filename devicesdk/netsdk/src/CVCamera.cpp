#include "CVCamera.h"

#include "helpers/Log.h"

namespace netsdk {

CVCamera::CVCamera() : m_eventStorage(new std::uint8_t[eventStorageSize])
{
    ring_init(m_events, eventStorageSize, m_eventStorage.get());
}

CVCamera::~CVCamera() = default;

void CVCamera::push_event_message(int code)
{
    const std::int32_t record = code;
    std::lock_guard lock(m_eventLock);
    if (ring_free(m_events) < sizeof record)
        ring_init(m_events, eventStorageSize, m_eventStorage.get());
    else
        NETSDK_LOG("push_event_message %d.", code);
    ring_put(m_events, &record, sizeof record);
}

int CVCamera::get_event_notify()
{
    std::int32_t code = -1;
    std::lock_guard lock(m_eventLock);
    if (ring_used(m_events) >= sizeof code) {
        ring_get(m_events, &code, sizeof code);
        NETSDK_LOG("Receive event message id is %d.", code);
    }
    return code;
}

} // namespace netsdk
