#pragma once

#include <QAbstractButton>
#include <QApplication>
#include <QEvent>
#include <QPointer>

namespace tour {

// Tells whether a click has reached the program. A box such as "Data loading…" may open between the look at a window
// and the click on it, and blocks the other windows before it can be seen. Used on the GUI thread.
class PressWatch : public QObject
{
public:
    PressWatch() { qApp->installEventFilter(this); }

    // Called before the button of the mouse is pressed.
    void start()
    {
        m_hasPress = false;
        m_pressed = nullptr;
    }

    // Called when it is up again.
    bool isClickLost() const
    {
        const auto *button = qobject_cast<const QAbstractButton *>(m_pressed);
        return !m_hasPress || (button && button->isDown() && !QApplication::activePopupWidget());
    }

private:
    bool eventFilter(QObject *object, QEvent *event) override
    {
        if (event->type() == QEvent::MouseButtonPress || event->type() == QEvent::MouseButtonDblClick) {
            m_hasPress = true;
            m_pressed = object; // the window first, then the widget in it
        }
        return false;
    }

    bool m_hasPress = false;
    QPointer<QObject> m_pressed;
};

} // namespace tour
