#pragma once

#include <Fennick/Export.h>

#include <QSize>

class QPainter;
class QRect;

namespace Fennick {

// The light grid that lies over the image of a canvas.
class FENNICK_API GridTool
{
public:
    explicit GridTool(const QSize &grid = {3200, 2400}, const QSize &cell = {20, 20});

    void paintGrid(QPainter *painter, const QRect &area) const;

    QSize gridSize() const { return m_gridSize; }

private:
    QSize m_gridSize;
    QSize m_cellSize;
};

} // namespace Fennick
