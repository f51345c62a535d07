#include "pages/alarms/livepanel/PanelDragger.h"

#include <QMouseEvent>
#include <QWidget>

namespace {

constexpr int band = 4;

struct Handle
{
    PanelDragger::Hit hit;
    Qt::Edges edges;
    Qt::CursorShape cursor;
};

// Corners first: they win over edges.
const Handle handles[] = {
    {PanelDragger::TopLeft, Qt::LeftEdge | Qt::TopEdge, Qt::SizeFDiagCursor},
    {PanelDragger::BottomLeft, Qt::LeftEdge | Qt::BottomEdge, Qt::SizeBDiagCursor},
    {PanelDragger::TopRight, Qt::RightEdge | Qt::TopEdge, Qt::SizeBDiagCursor},
    {PanelDragger::BottomRight, Qt::RightEdge | Qt::BottomEdge, Qt::SizeFDiagCursor},
    {PanelDragger::Left, Qt::LeftEdge, Qt::SizeHorCursor},
    {PanelDragger::Right, Qt::RightEdge, Qt::SizeHorCursor},
    {PanelDragger::Top, Qt::TopEdge, Qt::SizeVerCursor},
    {PanelDragger::Bottom, Qt::BottomEdge, Qt::SizeVerCursor},
};

Handle handleOf(PanelDragger::Hit hit)
{
    for (const Handle &handle : handles) {
        if (handle.hit == hit)
            return handle;
    }
    return {PanelDragger::Inside, {}, Qt::ArrowCursor};
}

} // namespace

PanelDragger::Hit PanelDragger::hitTest(int x, int y, int w, int h)
{
    Qt::Edges near;
    near.setFlag(Qt::LeftEdge, x < band).setFlag(Qt::RightEdge, x > w - band);
    near.setFlag(Qt::TopEdge, y < band).setFlag(Qt::BottomEdge, y > h - band);
    for (const Handle &handle : handles) {
        if ((near & handle.edges) == handle.edges)
            return handle.hit;
    }
    return Inside;
}

PanelDragger::PanelDragger(QWidget *panel) : QObject(panel), m_panel(panel)
{
    panel->setAttribute(Qt::WA_Hover);
    panel->installEventFilter(this);
}

bool PanelDragger::eventFilter(QObject *, QEvent *event)
{
    if (event->type() == QEvent::HoverMove && !m_held)
        m_panel->setCursor(handleOf(hitAt(static_cast<QHoverEvent *>(event)->pos())).cursor);

    const auto *mouse = dynamic_cast<QMouseEvent *>(event);
    if (!mouse)
        return false;
    if (event->type() == QEvent::MouseButtonPress && mouse->button() == Qt::LeftButton)
        m_held = hitAt(m_panel->mapFromGlobal(mouse->globalPos()));
    else if (!m_held)
        return false;
    else if (event->type() == QEvent::MouseButtonRelease && mouse->button() == Qt::LeftButton)
        m_held.reset();
    else if (m_held == Inside)
        moveBy(mouse->globalPos() - m_lastPosition);
    else
        dragEdgesTo(mouse->globalPos());
    m_lastPosition = mouse->globalPos();
    return true;
}

PanelDragger::Hit PanelDragger::hitAt(const QPoint &position) const
{
    return hitTest(position.x(), position.y(), m_panel->width(), m_panel->height());
}

void PanelDragger::moveBy(const QPoint &step)
{
    const QRect moved = m_panel->geometry().translated(step);
    if (!m_panel->parentWidget() || m_panel->parentWidget()->rect().contains(moved))
        m_panel->move(moved.topLeft());
}

void PanelDragger::dragEdgesTo(const QPoint &globalPosition)
{
    QPoint to = globalPosition;
    if (const QWidget *parent = m_panel->parentWidget()) {
        to = parent->mapFromGlobal(globalPosition);
        to = {qBound(0, to.x(), parent->width() - 1), qBound(0, to.y(), parent->height() - 1)};
    }
    const Qt::Edges edges = handleOf(*m_held).edges;
    const QSize least = m_panel->minimumSize() - QSize(1, 1);
    QRect area = m_panel->geometry();
    if (edges & Qt::LeftEdge)
        area.setLeft(qMin(to.x(), area.right() - least.width()));
    if (edges & Qt::RightEdge)
        area.setRight(qMax(to.x(), area.left() + least.width()));
    if (edges & Qt::TopEdge)
        area.setTop(qMin(to.y(), area.bottom() - least.height()));
    if (edges & Qt::BottomEdge)
        area.setBottom(qMax(to.y(), area.top() + least.height()));
    m_panel->setGeometry(area);
}
