#pragma once

#include <QPixmap>
#include <QWidget>

class QLabel;

// A snapshot on which the operator drags out one rectangle. Regions are in thousandths of the image.
class QDrawRegionWgt : public QWidget
{
    Q_OBJECT

public:
    explicit QDrawRegionWgt(QWidget *parent = nullptr);

    // A waiting animation stands in for a null image. The caller repaints.
    void setPixmap(const QPixmap &picture);

    void setRegion(int x, int y, int width, int height);

    // Normalised, and including both edges. A stored region that has not been redrawn is returned as it was given.
    QRect getRegion() const;

    // Allows one drag.
    void startDraw() { m_isArmed = true; }

protected:
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void paintEvent(QPaintEvent *event) override;

private:
    void placeCorners();

    bool m_isArmed = false;
    bool m_isDragging = false;
    bool m_isRedrawn = false;
    QPoint m_firstCorner, m_secondCorner; // in pixels
    QPixmap m_picture;
    QRect m_stored{0, 0, 0, 0};
    QLabel *const m_waiting;
};
