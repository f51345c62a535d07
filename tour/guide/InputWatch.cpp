/*
 * Counts the spontaneous events that reach windows, by type, and keeps the last pointer position.
 * The filter writes both under the mutex and wakes the waiting threads, which then check their own
 * condition again.
 */
#include "guide/InputWatch.h"

#include "guide/Gui.h"

#include <QCoreApplication>
#include <QMouseEvent>
#include <QWindow>

namespace tour {

InputWatch::InputWatch()
{
    QCoreApplication::instance()->installEventFilter(this);
}

int InputWatch::count(QEvent::Type type) const
{
    const std::lock_guard lock(m_mutex);
    // A type that has not come yet is inserted here with zero, so even this reading changes the
    // map and needs the lock.
    return m_counts[type];
}

bool InputWatch::awaitCount(QEvent::Type type, int count) const
{
    std::unique_lock lock(m_mutex);
    return m_arrived.wait_for(lock, patience, [&] { return m_counts[type] >= count; });
}

bool InputWatch::awaitPointer(QPoint place) const
{
    std::unique_lock lock(m_mutex);
    return m_arrived.wait_for(lock, patience, [&] { return m_pointer == place; });
}

bool InputWatch::eventFilter(QObject *receiver, QEvent *event)
{
    // Real input comes to windows first; widgets get what Qt makes of it.
    if (event->spontaneous() && receiver->isWindowType()) {
        const std::lock_guard lock(m_mutex);
        ++m_counts[event->type()];
        if (event->type() == QEvent::MouseMove)
            m_pointer = static_cast<QMouseEvent *>(event)->globalPos();
        m_arrived.notify_all();
    }
    return false;
}

} // namespace tour
