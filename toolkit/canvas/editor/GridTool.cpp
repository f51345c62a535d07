#include <Fennick/GridTool.h>

#include <QPainter>

namespace Fennick {

GridTool::GridTool(const QSize &grid, const QSize &cell) : m_gridSize(grid), m_cellSize(cell) {}

void GridTool::paintGrid(QPainter *painter, const QRect &area) const
{
    const int right = area.left() + area.width();
    const int bottom = area.top() + area.height();
    painter->save();
    painter->setRenderHint(QPainter::Antialiasing, false);
    painter->setPen(QPen(Qt::darkCyan, 0.2, Qt::DashLine));
    for (int x = area.left(); x < right; x += m_cellSize.width())
        painter->drawLine(x, area.top(), x, bottom);
    for (int y = area.top(); y < bottom; y += m_cellSize.height())
        painter->drawLine(area.left(), y, right, y);
    painter->setPen(QPen(Qt::black, 0.2));
    painter->drawLine(right, area.top(), right, bottom);
    painter->drawLine(area.left(), bottom, right, bottom);
    painter->restore();
}

} // namespace Fennick
