#pragma once

#include <QApplication>
#include <QEvent>
#include <QTimer>
#include <QWidget>

namespace tour {

// Tells whether a window of the program is moving, such as a pop-up that slides in. Used on the GUI thread.
class MotionWatch : public QObject
{
public:
    MotionWatch()
    {
        m_restTimer.setSingleShot(true);
        m_restTimer.setInterval(50); // an animation takes a step every 16 ms
        qApp->installEventFilter(this);
    }

    bool isMoving() const { return m_restTimer.isActive(); }
    int moveCount() const { return m_moveCount; }

private:
    bool eventFilter(QObject *object, QEvent *event) override
    {
        if (event->type() == QEvent::Move && object->isWidgetType() && static_cast<QWidget *>(object)->isWindow()) {
            m_restTimer.start();
            ++m_moveCount;
        }
        return false;
    }

    // A clock would not do: after a stall of the program it would run out before the animation's next step.
    QTimer m_restTimer;
    int m_moveCount = 0;
};

} // namespace tour
