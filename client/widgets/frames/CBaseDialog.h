#pragma once

#include <Fennick/WindowDrag.h>

#include <QTimer>
#include <QWidget>

// A window that follows a drag with the left button. Flags and look are up to the derived class.
class CBaseDialog : public QWidget
{
    Q_OBJECT

public:
    explicit CBaseDialog(QWidget *parent = nullptr, Qt::WindowFlags flags = {});

    // The window's position minus its parent's, once it rests after a movement.
    QPoint m_ptOffset;

protected:
    void mousePressEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void moveEvent(QMoveEvent *event) override;

    // The window may be dragged across its parent's edge, and then returns.
    bool m_limitToParent = false;

private:
    void settle();

    Fennick::WindowDrag m_drag;
    QTimer m_rest; // runs until the window has stayed in its place, and the button is released
};
