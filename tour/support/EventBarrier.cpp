/*
 * Picks client messages to its own window out of the program's native events and wakes the thread
 * that waits in await(). The numbers must rise, as a later message also confirms the earlier ones.
 */
#include "support/EventBarrier.h"

#include "support/Gui.h"

#include <QCoreApplication>

#include <xcb/xcb.h>

namespace tour {

EventBarrier::EventBarrier() : m_address(m_window.winId())
{
    QCoreApplication::instance()->installNativeEventFilter(this);
}

bool EventBarrier::await(int message)
{
    std::unique_lock lock(m_mutex);
    // The condition is checked first, so a message that came before the wait is not missed.
    return m_heard.wait_for(lock, 2 * timeout, [&] { return m_latest >= message; });
}

bool EventBarrier::nativeEventFilter(const QByteArray &, void *event, long *)
{
    const auto *message = static_cast<xcb_client_message_event_t *>(event);
    // The top bit marks events sent by a program: 0xa1 becomes 0x21, the client message.
    if ((message->response_type & 0x7f) != XCB_CLIENT_MESSAGE || message->window != m_address)
        return false;
    const std::lock_guard lock(m_mutex);
    m_latest = int(message->data.data32[0]);
    m_heard.notify_all();
    return true;
}

} // namespace tour
