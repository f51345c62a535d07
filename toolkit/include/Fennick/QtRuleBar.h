#pragma once

#include <Fennick/Export.h>

#include <QWidget>

namespace Fennick {

// One of the two rulers of a drawing view. It shows a range of scene units, and a line where the pointer is.
class FENNICK_API QtRuleBar : public QWidget
{
    Q_OBJECT

public:
    explicit QtRuleBar(Qt::Orientation direction, QWidget *parent = nullptr);

    // `lower` is at the left or upper end, and may be the larger number. Labels are placed so that the number `maxSize`
    // would fit between them.
    void setRange(double lower, double upper, double maxSize);

    void updatePosition(const QPoint &pos);

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    // Pixels for each scene unit, negative where numbers fall.
    double increment() const;
    double majorStep() const;

    void paintTicks(QPainter &painter) const;
    void paintTick(QPainter &painter, int place, int length) const;
    void paintLabel(QPainter &painter, int place, double value) const;

    // The ruler as if it were horizontal.
    int length() const { return m_direction == Qt::Horizontal ? width() : height(); }
    int thickness() const { return m_direction == Qt::Horizontal ? height() : width(); }

    Qt::Orientation m_direction;
    QPoint m_cursorPos;
    QColor m_faceColor = Qt::white;
    double m_lower = 0;
    double m_upper = 0;
    double m_maxSize = 0;
};

// The square where the rulers meet.
class FENNICK_API QtCornerBox : public QWidget
{
    Q_OBJECT

public:
    using QWidget::QWidget;

protected:
    void paintEvent(QPaintEvent *event) override;
};

} // namespace Fennick
