/*
 * Draws a ruler whose marks follow a range of values, and the corner box between two rulers.
 * setRange() and updatePosition() store their values and ask for a repaint; paintEvent() then
 * draws the cursor line and the ticks. The range may run backwards, which makes increment()
 * negative, so distances are compared by absolute value while positions keep the sign.
 */
#include <Fennick/QtRuleBar.h>

#include <QPainter>

#include <cmath>

namespace Fennick {

namespace {

constexpr double scales[] = {1, 2, 5, 10, 25, 50, 100, 250, 500, 1000, 2500, 5000, 10000, 25000, 50000, 100000};
constexpr int subdivisions[] = {1, 5, 10, 50, 100};

QString labelOf(double value)
{
    const int number = int(value);
    // 3000 becomes 3k, while 1000 and 2500 are written out.
    const bool isRound = std::abs(number) >= 2000 && number % 1000 == 0;
    return isRound ? QString("%1k").arg(number / 1000) : QString::number(number);
}

} // namespace

QtRuleBar::QtRuleBar(Qt::Orientation direction, QWidget *parent) : QWidget(parent), m_direction(direction)
{
    QFont small = font();
    small.setWeight(QFont::Normal);
    small.setPixelSize(10);
    setFont(small);
}

void QtRuleBar::setRange(double lower, double upper, double maxSize)
{
    m_lower = lower;
    m_upper = upper;
    m_maxSize = maxSize;
    update();
}

void QtRuleBar::updatePosition(const QPoint &pos)
{
    m_cursorPos = pos;
    update();
}

void QtRuleBar::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.fillRect(rect(), m_faceColor);
    painter.setPen(Qt::black);
    if (m_direction == Qt::Horizontal) {
        painter.drawLine(rect().bottomLeft(), rect().bottomRight());
        painter.drawLine(m_cursorPos.x(), 0, m_cursorPos.x(), height());
    } else {
        painter.drawLine(rect().topRight(), rect().bottomRight());
        painter.drawLine(0, m_cursorPos.y(), width(), m_cursorPos.y());
    }
    // Equal bounds would make increment() divide by zero.
    if (m_upper != m_lower)
        paintTicks(painter);
}

double QtRuleBar::increment() const
{
    // Pixels per unit. A range of 50 to -250 over 600 pixels gives -2, which puts value 0 at (0 -
    // 50) * -2 = 100.
    return length() / (m_upper - m_lower);
}

double QtRuleBar::majorStep() const
{
    const int labelLength = QString::number(int(std::ceil(m_maxSize))).size();
    // A generous guess of the room for a label. Three digits at a font height of 12 ask for 3 * 12
    // * 2 + 2 = 74 pixels, so at 2 pixels per unit a step of 25 is too tight and 50 is taken.
    const int labelWidth = labelLength * fontMetrics().height() * 2 + 2;
    for (const double scale : scales) {
        if (scale * std::abs(increment()) > labelWidth)
            return scale;
    }
    return scales[std::size(scales) - 1];
}

// Draws the finest ticks first, each coarser level longer.
void QtRuleBar::paintTicks(QPainter &painter) const
{
    const double major = majorStep();
    const int fontHeight = fontMetrics().height();
    const double spacing = major * std::abs(increment());
    int tickLength = 0;
    for (int level = int(std::size(subdivisions)) - 1; level >= 0; --level) {
        // Halves of 2 would be the only ticks between whole units.
        const double step = major == 2 && level == 1 ? 1 : major / subdivisions[level];
        // With a major step of 50 at 2 pixels per unit, steps of 0.5 and 1 are left out, and those
        // of 5, 10 and 50 are drawn.
        if (step * std::abs(increment()) <= 5)
            continue;
        // For a thickness of 16 the five levels get 2, 3, 4, 7 and 15. The + 1 keeps a coarser
        // level longer on a thin bar too.
        tickLength = qMax(tickLength + 1, thickness() / (level + 1) - 1);

        const double first = std::floor(qMin(m_lower, m_upper) / step);
        const double last = std::ceil(qMax(m_lower, m_upper) / step);
        for (int count = 0; first + count <= last; ++count) {
            const double value = (first + count) * step;
            const int place = int(std::floor((value - m_lower) * increment() + 1e-12 + 0.5));
            paintTick(painter, place, tickLength);
            // Tight labels are thinned to every second, then every fourth, with 0 kept. At a font
            // height of 12 a spacing of 60 lies between 36 and 72, so every second one stays.
            const bool hasRoom = (spacing > 6 * fontHeight || count % 2 == 0 || value == 0) &&
                                 (spacing > 3 * fontHeight || count % 4 == 0 || value == 0);
            if (level == 0 && hasRoom)
                paintLabel(painter, place, value);
        }
    }
}

void QtRuleBar::paintTick(QPainter &painter, int place, int length) const
{
    if (m_direction == Qt::Horizontal)
        painter.drawLine(place, height() - length, place, height() - 1);
    else
        painter.drawLine(width() - length, place, width() - 1, place);
}

void QtRuleBar::paintLabel(QPainter &painter, int place, double value) const
{
    const QString label = labelOf(value);
    const int labelWidth = fontMetrics().horizontalAdvance(label);
    if (m_direction == Qt::Horizontal) {
        painter.drawText(QRect(place + 2, 0, labelWidth, 16), Qt::AlignLeft | Qt::AlignTop, label);
        return;
    }
    painter.save();
    // After the turn the text runs downwards from place + 2, as the shift by half the label width
    // cancels the -labelWidth / 2 below.
    painter.translate(4, labelWidth / 2 + place + 2);
    painter.rotate(90);
    painter.drawText(QRect(-labelWidth / 2, -8, labelWidth, 16), Qt::AlignRight, label);
    painter.restore();
}

void QtCornerBox::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.fillRect(rect(), Qt::white);
    painter.setPen(Qt::DashLine);
    painter.drawLine(rect().topRight(), rect().bottomRight());
    painter.drawLine(rect().bottomLeft(), rect().bottomRight());
}

} // namespace Fennick
