/*
 * Draws dashed grid lines over an area, one cell size apart, then solid black lines along its
 * right and bottom edges.
 */
#include <Fennick/GridTool.h>

#include <QPainter>

namespace Fennick {

GridTool::GridTool(const QSize &grid, const QSize &cell) : m_gridSize(grid), m_cellSize(cell) {}

void GridTool::paintGrid(QPainter *painter, const QRect &area) const
{
    painter->save();
    painter->setRenderHint(QPainter::Antialiasing, false);
    painter->setPen(QPen(Qt::darkCyan, 0.2, Qt::DashLine));
    // Cells of 20 in an area 100 wide from 0 give lines at 0 to 80. The cell size must be above 0
    // for the loops to end.
    for (int x = area.left(); x < area.right(); x += m_cellSize.width())
        painter->drawLine(x, area.top(), x, area.bottom());
    for (int y = area.top(); y < area.bottom(); y += m_cellSize.height())
        painter->drawLine(area.left(), y, area.right(), y);
    painter->setPen(QPen(Qt::black, 0.2));
    painter->drawLine(area.topRight(), area.bottomRight());
    painter->drawLine(area.bottomLeft(), area.bottomRight());
    painter->restore();
}

} // namespace Fennick
