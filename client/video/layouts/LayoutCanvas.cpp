/*
 * Draws a layout as numbered windows and turns mouse input into merges and splits of it. A press
 * notes the cell, moves widen the selection, and the release changes the layout and emits
 * signalChange. Each selection passes through ScreenLayout::enclosing, so it covers whole windows.
 */
#include "LayoutCanvas.h"

#include "video/wall/WallStyle.h"

#include <QMouseEvent>
#include <QPainter>

LayoutCanvas::LayoutCanvas(QWidget *parent) : QWidget(parent)
{
    setCursor(Qt::CrossCursor);
    setMinimumSize(320, 200);
}

void LayoutCanvas::setScreenLayout(const ScreenLayout &layout)
{
    m_layout = layout;
    update();
    emit signalChange();
}

void LayoutCanvas::setGridSize(int rows, int columns)
{
    // Starts again from single cells and merges the old windows back in. Shrinking from 3 to 2
    // rows drops a window over rows 1 and 2, whose cells become single, but keeps one within row
    // 0.
    ScreenLayout resized = ScreenLayout::grid(rows, columns);
    resized.mode = m_layout.mode;
    resized.name = m_layout.name;
    for (const QRect &cell : m_layout.cells) {
        if (QRect(0, 0, columns, rows).contains(cell))
            resized.merge(cell);
    }
    setScreenLayout(resized);
}

QRect LayoutCanvas::cellAt(QPoint position) const
{
    const QRect area = drawingArea();
    position -= area.topLeft();
    // With 3 columns on 600 pixels, x = 250 gives 250 * 3 / 600 = column 1. The bounds keep a drag
    // that leaves the widget on the outermost cells.
    return {qBound(0, position.x() * m_layout.columns / area.width(), m_layout.columns - 1),
            qBound(0, position.y() * m_layout.rows / area.height(), m_layout.rows - 1), 1, 1};
}

void LayoutCanvas::mousePressEvent(QMouseEvent *event)
{
    if (event->button() != Qt::LeftButton)
        return;
    m_pressedCell = cellAt(event->pos());
    m_selection = m_layout.enclosing(m_pressedCell);
    update();
}

void LayoutCanvas::mouseMoveEvent(QMouseEvent *event)
{
    if (m_selection.isEmpty())
        return;
    m_selection = m_layout.enclosing(m_pressedCell | cellAt(event->pos()));
    update();
}

void LayoutCanvas::mouseReleaseEvent(QMouseEvent *event)
{
    if (event->button() != Qt::LeftButton || m_selection.isEmpty())
        return;
    const QRect selection = std::exchange(m_selection, {});
    // An unchanged selection counts as a click, even after a drag inside one window. Splitting a
    // single cell yields the same cell.
    if (selection == m_layout.enclosing(m_pressedCell))
        m_layout.split(m_pressedCell.topLeft());
    else
        m_layout.merge(selection);
    update();
    emit signalChange();
}

void LayoutCanvas::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(QColor(wall::background));
    painter.drawRoundedRect(rect(), 6, 6);
    painter.setFont(wall::sized(font(), 13));

    int number = 0;
    for (const QRect &cell : m_layout.cells) {
        const bool isSelected = m_selection.contains(cell);
        const QRect window = m_layout.geometry(cell, drawingArea(), 4);
        painter.setPen(Qt::NoPen);
        painter.setBrush(QColor(isSelected ? wall::accent : wall::frame));
        painter.drawRoundedRect(window, 3, 3);
        painter.setPen(QColor(wall::text));
        painter.drawText(window, Qt::AlignCenter, QString::number(++number));
    }
}
