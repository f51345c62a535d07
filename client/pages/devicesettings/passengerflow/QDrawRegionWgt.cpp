#include "pages/devicesettings/passengerflow/QDrawRegionWgt.h"

#include "pages/devicesettings/SettingsParts.h"

#include <QMouseEvent>
#include <QPainter>

namespace {

constexpr int range = 1000;
constexpr int waitingSide = 44;

int heldInside(int position, int extent)
{
    return position > extent ? extent - 1 : std::max(position, 0);
}

} // namespace

QDrawRegionWgt::QDrawRegionWgt(QWidget *parent)
    : QWidget(parent), m_waiting(new settingsParts::Spinner(":/Orvane/Assets/Image/Common/ico_waiting.gif"))
{
    m_waiting->setParent(this);
    m_waiting->setScaledContents(true);
}

void QDrawRegionWgt::setPixmap(const QPixmap &picture)
{
    m_picture = picture;
    // Snapshots arrive at any time, and must not undo what the operator has drawn.
    if (!m_isRedrawn)
        placeCorners();
}

void QDrawRegionWgt::setRegion(int x, int y, int width, int height)
{
    m_stored = {x, y, width, height};
    m_isRedrawn = false;
    placeCorners();
    update();
}

QRect QDrawRegionWgt::getRegion() const
{
    if (!m_isRedrawn && !m_stored.isEmpty())
        return m_stored;
    const auto [left, right] = std::minmax({m_firstCorner.x(), m_secondCorner.x()});
    const auto [top, bottom] = std::minmax({m_firstCorner.y(), m_secondCorner.y()});
    const auto inThousandths = [this](int x, int y) { return QPoint(x * range / width(), y * range / height()); };
    return {inThousandths(left, top), inThousandths(right, bottom)};
}

void QDrawRegionWgt::mousePressEvent(QMouseEvent *event)
{
    if (!m_isArmed)
        return;
    m_firstCorner = event->pos();
    m_isDragging = m_isRedrawn = true;
}

void QDrawRegionWgt::mouseMoveEvent(QMouseEvent *event)
{
    if (!m_isDragging)
        return;
    m_secondCorner = {heldInside(event->x(), width()), heldInside(event->y(), height())};
    update();
}

void QDrawRegionWgt::mouseReleaseEvent(QMouseEvent *)
{
    m_isArmed = m_isDragging = false;
    update();
}

void QDrawRegionWgt::paintEvent(QPaintEvent *)
{
    if (m_picture.isNull()) {
        m_waiting->setGeometry((width() - waitingSide) / 2, (height() - waitingSide) / 2, waitingSide, waitingSide);
        m_waiting->show();
        return;
    }
    m_waiting->hide();
    QPainter painter(this);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.drawPixmap(rect(), m_picture);
    painter.setPen(QPen(QColor("#2F89FC"), 2));
    if (m_firstCorner != m_secondCorner)
        painter.drawRect(QRect(m_firstCorner, m_secondCorner));
}

void QDrawRegionWgt::placeCorners()
{
    const auto inPixels = [this](double x, double y) {
        return QPoint(int(x * width() / range), int(y * height() / range));
    };
    m_firstCorner = inPixels(m_stored.x(), m_stored.y());
    m_secondCorner = inPixels(m_stored.x() + m_stored.width(), m_stored.y() + m_stored.height());
}
