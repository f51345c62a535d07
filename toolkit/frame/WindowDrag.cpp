#include <Fennick/WindowDrag.h>

#include <PlatformCompositor/SystemMove.h>

#include <QMouseEvent>
#include <QWidget>

namespace Fennick {

bool startSystemMove(QWidget *window, const QMouseEvent &movement, const QPoint &grip)
{
    // When the program has just moved the window, the event still counts from its former place. The move has to arrive
    // first, or the window would jump.
    const QPoint difference = window->mapToGlobal(movement.pos()) - movement.globalPos();
    return window->isWindow() && difference.manhattanLength() <= 2 &&
           compositor::startSystemMove(window->windowHandle(), grip);
}

void WindowDrag::start(const QWidget *widget, const QMouseEvent &press)
{
    m_grip = press.globalPos() - widget->pos();
}

void WindowDrag::follow(QWidget *widget, const QMouseEvent &movement)
{
    if (!m_grip || movement.buttons() != Qt::LeftButton)
        return;
    if (startSystemMove(widget, movement, *m_grip))
        end();
    else
        widget->move(movement.globalPos() - *m_grip);
}

} // namespace Fennick
