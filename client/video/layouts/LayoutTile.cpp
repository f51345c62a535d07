/*
 * Paints a fixed-size button with a background for the checked, hovered or focused state, a small
 * drawing and a caption. The optional layout decides the rest: with one the tile is checkable and
 * shows its windows, without one it shows a dashed frame with a plus sign.
 */
#include "LayoutTile.h"

#include "video/wall/WallStyle.h"

#include <QPainter>

LayoutTile::LayoutTile(std::optional<ScreenLayout> layout, QWidget *parent)
    : QAbstractButton(parent), m_layout(std::move(layout))
{
    // Reads the member, because the parameter has already been moved from.
    setText(m_layout ? m_layout->name : tr("New layout"));
    setCheckable(m_layout.has_value());
    setCursor(Qt::PointingHandCursor);
    // Makes Qt repaint on entering and leaving, which the underMouse() colours depend on.
    setAttribute(Qt::WA_Hover);
    setFixedSize(88, 78);
}

void LayoutTile::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    if (isChecked() || underMouse() || hasFocus()) {
        painter.setBrush(QColor(isChecked() ? "#E3F3FF" : "#F0F8FF"));
        painter.drawRoundedRect(rect(), 6, 6);
    }

    const QRect drawing(12, 10, 64, 40);
    const QColor ink = isChecked() || underMouse() ? QColor(wall::accent) : QColor("#ADB9C7");
    if (m_layout) {
        // Fine grids get a narrower gap: 8 columns on 64 pixels leave windows of about 7 pixels
        // instead of 6.
        const int gap = std::max(m_layout->rows, m_layout->columns) > 5 ? 1 : 2;
        painter.setBrush(ink);
        for (const QRect &cell : m_layout->cells)
            painter.drawRoundedRect(m_layout->geometry(cell, drawing, gap), gap - 0.5, gap - 0.5);
    } else {
        painter.setBrush(Qt::NoBrush);
        painter.setPen(QPen(ink, 1, Qt::DashLine));
        // The half-pixel inset centres the thin pen on whole pixels and keeps the line inside the
        // drawing.
        painter.drawRoundedRect(QRectF(drawing).adjusted(0.5, 0.5, -0.5, -0.5), 2, 2);
        const QPointF centre = QRectF(drawing).center();
        painter.setPen(QPen(ink, 2, Qt::SolidLine, Qt::RoundCap));
        painter.drawLine(centre - QPointF(6, 0), centre + QPointF(6, 0));
        painter.drawLine(centre - QPointF(0, 6), centre + QPointF(0, 6));
    }

    const QRect caption(3, 54, width() - 6, 20);
    painter.setFont(wall::sized(font(), 12));
    painter.setPen(QColor(isChecked() ? "#0078D4" : m_layout ? "#2B3A4A" : "#7D8B99"));
    painter.drawText(caption, Qt::AlignCenter,
                     painter.fontMetrics().elidedText(text(), Qt::ElideRight, caption.width()));
}
