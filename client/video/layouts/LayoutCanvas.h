#pragma once

#include "video/layouts/ScreenLayout.h"

#include <QWidget>

// The layout editor's drawing. Dragging over cells merges them into one window, and a click splits a window again.
class LayoutCanvas : public QWidget
{
    Q_OBJECT

public:
    explicit LayoutCanvas(QWidget *parent = nullptr);

    const ScreenLayout &screenLayout() const { return m_layout; }
    void setScreenLayout(const ScreenLayout &layout);

    // Keeps the merged windows that still fit.
    void setGridSize(int rows, int columns);

signals:
    void signalChange();

protected:
    void paintEvent(QPaintEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;

private:
    QRect drawingArea() const { return rect().adjusted(6, 6, -6, -6); }
    QRect cellAt(QPoint position) const;

    ScreenLayout m_layout = ScreenLayout::grid(1, 1);
    QRect m_pressedCell;
    QRect m_selection; // empty unless the button is held
};
