/*
 * Lies hidden over its parent and, while the window is blocked, rises above its siblings and
 * paints translucent white.
 */
#include "pages/alarms/pushed/BlockedVeil.h"

#include <QEvent>
#include <QPainter>

BlockedVeil::BlockedVeil(QWidget *content) : QWidget(content)
{
    hide();
    content->installEventFilter(this);
    // Qt sends the blocked and unblocked events to the top-level window, so a filter on the
    // content would miss them.
    content->window()->installEventFilter(this);
}

bool BlockedVeil::eventFilter(QObject *, QEvent *event)
{
    if (event->type() == QEvent::WindowBlocked) {
        raise();
        show();
    } else if (event->type() == QEvent::WindowUnblocked) {
        hide();
    } else if (event->type() == QEvent::Resize) {
        setGeometry(parentWidget()->rect().adjusted(1, 1, -1, -1)); // the frame stays
    }
    return false;
}

void BlockedVeil::paintEvent(QPaintEvent *)
{
    QPainter(this).fillRect(rect(), QColor(255, 255, 255, 120));
}
