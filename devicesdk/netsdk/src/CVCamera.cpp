#include "CVCamera.h"

#include "helpers/Log.h"

#include <Lobrey/Camera.h>

namespace netsdk {

namespace {

// After which the camera has to be opened again.
bool isFailure(int code)
{
    return code == COM_AVD_EVENT_SESSION_LOST || code == COM_AVD_EVENT_SESSION_ENDED ||
           code == COM_AVD_EVENT_CONNECT_FAILED || code == COM_AVD_EVENT_LOGIN_REFUSED;
}

} // namespace

CVCamera::CVCamera() : m_eventStorage(new std::uint8_t[eventStorageSize])
{
    ring_init(m_events, eventStorageSize, m_eventStorage.get());
}

CVCamera::~CVCamera() = default;

void CVCamera::push_event_message(int code)
{
    if (isFailure(code)) {
        m_loginDeadline.stop();
        m_pictureDeadline.stop();
    }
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
    if (m_loginDeadline.hasPassed() || m_pictureDeadline.hasPassed()) {
        NETSDK_LOG("The camera says nothing.");
        reportSilence();
    }
    std::int32_t code = -1;
    std::lock_guard lock(m_eventLock);
    if (ring_used(m_events) >= sizeof code) {
        ring_get(m_events, &code, sizeof code);
        NETSDK_LOG("Receive event message id is %d.", code);
    }
    return code;
}

void CVCamera::reportSilence()
{
    push_event_message(COM_AVD_EVENT_CONNECT_FAILED);
}

} // namespace netsdk
