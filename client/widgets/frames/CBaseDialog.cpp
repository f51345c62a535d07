/*
 * Lets the mouse drag a window and tidies up once it rests. Each move event restarts a timer of
 * 200 ms, so settle() runs only after a pause, and while a button is held it leaves the timer
 * running to ask again.
 */
#include "widgets/frames/CBaseDialog.h"

#include <PlatformCompositor/SystemMove.h>

#include <QMouseEvent>

#include <algorithm>
#include <chrono>

CBaseDialog::CBaseDialog(QWidget *parent, Qt::WindowFlags flags) : QWidget(parent, flags)
{
    m_rest.setInterval(std::chrono::milliseconds(200));
    connect(&m_rest, &QTimer::timeout, this, &CBaseDialog::settle);
}

void CBaseDialog::mousePressEvent(QMouseEvent *event)
{
    if (event->button() == Qt::LeftButton)
        m_drag.start(this, *event);
}

void CBaseDialog::mouseReleaseEvent(QMouseEvent *)
{
    m_drag.end();
}

void CBaseDialog::mouseMoveEvent(QMouseEvent *event)
{
    m_drag.follow(this, *event);
}

void CBaseDialog::moveEvent(QMoveEvent *)
{
    m_rest.start();
}

void CBaseDialog::settle()
{
    if (compositor::isButtonHeld())
        return;
    m_rest.stop();
    const QWidget *const parent = parentWidget();
    if (!parent || isHidden())
        return;
    if (m_limitToParent) {
        const QPoint first = parent->pos();
        const QPoint last = first + QPoint(parent->width() - width(), parent->height() - height());
        // std::clamp needs a lower limit that is not above the upper one. A window 400 wide over a
        // parent 300 wide therefore lines up with the parent's left edge.
        move(std::clamp(x(), first.x(), std::max(first.x(), last.x())),
             std::clamp(y(), first.y(), std::max(first.y(), last.y())));
    }
    m_ptOffset = pos() - parent->pos();
}
