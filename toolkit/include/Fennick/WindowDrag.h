#pragma once

#include <Fennick/Export.h>

#include <QPoint>

#include <optional>

class QMouseEvent;
class QWidget;

namespace Fennick {

// Lets the desktop move a window that the mouse drags, until the button is released. A window that moves itself slips
// from the pointer under Wayland. To be called at a movement, not at the press, which may begin a double-click. The
// pointer stays at `grip`, in the window's coordinates. False when the caller has to move the window, at least until
// the next movement.
FENNICK_API bool startSystemMove(QWidget *window, const QMouseEvent &movement, const QPoint &grip);

// Moves a widget with the mouse, by the desktop where that is possible.
class FENNICK_API WindowDrag
{
public:
    void start(const QWidget *widget, const QMouseEvent &press);
    void follow(QWidget *widget, const QMouseEvent &movement);
    void end() { m_grip.reset(); }

private:
    std::optional<QPoint> m_grip; // where the pointer holds the widget
};

} // namespace Fennick
