#include "widgets/frames/CBaseDialog.h"

#include <Fennick/WindowDrag.h>

#include <QMouseEvent>

void CBaseDialog::mousePressEvent(QMouseEvent *event)
{
    if (event->button() != Qt::LeftButton)
        return;
    m_dragging = true;
    m_lastGlobalPos = event->globalPos();
}

void CBaseDialog::mouseReleaseEvent(QMouseEvent *)
{
    m_dragging = false;
}

void CBaseDialog::mouseMoveEvent(QMouseEvent *event)
{
    const QPoint step = event->globalPos() - m_lastGlobalPos;
    if (!m_dragging || !mayMoveBy(step))
        return;
    if (!m_limitToParent && Fennick::startSystemMove(this, *event, m_lastGlobalPos - pos())) {
        m_dragging = false;
        return;
    }
    m_lastGlobalPos = event->globalPos();
    move(pos() + step);
    if (parentWidget())
        m_ptOffset = pos() - parentWidget()->pos();
}

bool CBaseDialog::mayMoveBy(const QPoint &step) const
{
    if (!m_limitToParent || !parentWidget() || step.isNull())
        return true;
    const QRect limit(parentWidget()->pos(), parentWidget()->size());
    const QRect own(pos(), size());
    return limit.contains(own) || limit.contains(own.translated(step));
}
