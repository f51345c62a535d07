/*
 * Judges each mouse press on a window and remembers in m_isDropping whether the double click and
 * release after it go too, until the next press decides afresh.
 */
#include "app/startup/DoubleClickFilter.h"

#include "pages/alarms/pushed/LateClicks.h"

#include <QMouseEvent>
#include <QWindow>

bool DoubleClickFilter::eventFilter(QObject *receiver, QEvent *event)
{
    // Qt passes each event to the window first, and from there to a widget.
    if (!receiver->isWindowType())
        return false;
    if (event->type() == QEvent::MouseButtonPress) {
        const auto *press = static_cast<QMouseEvent *>(event);
        const bool isSecond = press->flags() & Qt::MouseEventCreatedDoubleClick;
        // A first window that has been deleted reads as null here, and so counts as another
        // window.
        m_isDropping = (isSecond && m_wasInside && m_firstWindow != receiver) ||
                       lateClicks::isOne(static_cast<QWindow *>(receiver), press->globalPos());
        m_firstWindow = receiver;
        // Kept for the next press, so it must come after the decision above.
        m_wasInside = QRect({}, static_cast<QWindow *>(receiver)->size()).contains(press->pos());
        return m_isDropping;
    }
    return m_isDropping &&
           (event->type() == QEvent::MouseButtonDblClick || event->type() == QEvent::MouseButtonRelease);
}
