/*
 * Paints the pieces of a tree row, and the wheel and cards that can be drawn without one. A
 * RowPainter starts with x at the left edge of the row; arrow, icons and texts are drawn at x and
 * move it on, so the order of the calls is the order on the screen. Highlighting and drawIconAt()
 * leave x alone. The shared pictures are dereferenced unchecked, so they must exist before
 * anything is painted.
 */
#include "RowPainter.h"

#include "globals/ScreenPixels.h"
#include "globals/SharedObjects.h"
#include "records/DeviceInfo.h"

#include <QDateTime>
#include <QPainter>
#include <QPainterPath>
#include <QStyleOptionViewItem>

namespace {

const QPixmap &deviceIcon(const DeviceInfo &device)
{
    const SharedPictures &icons = g_sharedPictures;
    switch (device.getType()) {
    case DEVICE_FACTORY_SMOKE_DETECTOR:
        return device.isOnline() ? *icons.smokeDetector : *icons.smokeDetectorOffline;
    case DEVICE_FACTORY_EMERGENCY_BUTTON:
        return device.isOnline() ? *icons.emergencyButton : *icons.emergencyButtonOffline;
    default:
        return device.isOnline() ? *icons.camera : *icons.cameraOffline;
    }
}

} // namespace

// Keeps a reference to the option, which must outlive this object. The font set here is also the
// one that textWidth() measures with.
RowPainter::RowPainter(QPainter *painter, const QStyleOptionViewItem &option, int fontPixels)
    : x(option.rect.left()), m_painter(painter), m_option(option), m_row(option.rect)
{
    painter->save();
    QFont font = option.font;
    font.setPixelSize(fontPixels);
    painter->setFont(font);
}

RowPainter::~RowPainter()
{
    m_painter->restore();
}

QRect RowPainter::iconRect(const QRect &row, int left, const QPixmap &icon)
{
    // Two units below the middle of the row. A row from 0 to 29 gives 14 + 2 = 16, so an icon 16
    // high starts at 8.
    const int middle = (row.top() + row.bottom()) / 2 + 2;
    const QSize size = sizeInUnits(icon);
    return {QPoint(left, middle - size.height() / 2), size};
}

bool RowPainter::isHovered() const
{
    return m_option.state.testFlag(QStyle::State_MouseOver);
}

bool RowPainter::isSelected() const
{
    return m_option.state.testFlag(QStyle::State_Selected);
}

int RowPainter::textWidth(const QString &text) const
{
    return m_painter->fontMetrics().horizontalAdvance(text);
}

void RowPainter::highlightIfActive()
{
    // An opaque fill over the whole row, so it has to come before the icons and texts.
    if (isHovered() || isSelected())
        m_painter->fillRect(m_row, QColor(rowcolour::highlight));
}

void RowPainter::drawIconAt(int left, const QPixmap &icon)
{
    m_painter->drawPixmap(iconRect(m_row, left, icon).topLeft(), icon);
}

void RowPainter::drawArrow(bool isVisible)
{
    const bool isOpen = m_option.state.testFlag(QStyle::State_Open);
    const QPixmap &arrow = isOpen ? *g_sharedPictures.expanded : *g_sharedPictures.collapsed;
    if (isVisible)
        drawIconAt(x, arrow);
    x += sizeInUnits(arrow).width() + 4;
}

void RowPainter::drawSpinner()
{
    // Measured by the collapsed arrow, so that the name does not shift when the wheel takes its
    // place.
    const QPixmap &arrow = *g_sharedPictures.collapsed;
    ::drawSpinner(*m_painter, iconRect(m_row, x, arrow));
    x += sizeInUnits(arrow).width() + 4;
}

void RowPainter::drawIcon(const QPixmap &icon, int gapAfter)
{
    drawIconAt(x, icon);
    x += sizeInUnits(icon).width() + gapAfter;
}

void RowPainter::drawDeviceIcon(const DeviceInfo &device)
{
    const QPixmap &icon = deviceIcon(device);
    if (!device.isStateAwaited || device.isOnline())
        drawIconAt(x, icon);
    x += sizeInUnits(icon).width() + gap;
}

void RowPainter::drawName(const QString &name, int maxWidth, const QColor &colour, Qt::TextElideMode mode)
{
    drawText(m_painter->fontMetrics().elidedText(name, mode, maxWidth), colour);
    x += gap;
}

void RowPainter::drawText(const QString &text, const QColor &colour)
{
    const int width = textWidth(text);
    m_painter->setPen(colour);
    m_painter->drawText(QRect(x, m_row.top(), width, m_row.height()),
                        Qt::AlignLeft | Qt::AlignVCenter | Qt::TextSingleLine | Qt::TextDontClip, text);
    x += width;
}

void drawSpinner(QPainter &painter, const QRect &rect)
{
    constexpr int turn = 16 * 360, turnTimeMs = 1000; // Qt counts angles in sixteenths of a degree, anticlockwise
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(QColor(rowcolour::playing), std::max(1.5, rect.width() / 12.0), Qt::SolidLine, Qt::RoundCap));
    // The remainder is taken before the cast because the time since the epoch does not fit an int.
    // After 250 ms the start is at -250 * 5760 / 1000 = -1440, a quarter turn clockwise; the arc
    // spans 4320, three quarters of a circle.
    painter.drawArc(rect.adjusted(1, 1, -1, -1),
                    -int(QDateTime::currentMSecsSinceEpoch() % turnTimeMs) * turn / turnTimeMs, turn * 3 / 4);
    painter.restore();
}

void paintCard(QPainter *painter, const QRect &card, const QPixmap &thumbnail, bool isHovered)
{
    const auto drawCentred = [&](const QPixmap &icon) {
        const QSize spare = card.size() - sizeInUnits(icon);
        painter->drawPixmap(card.x() + spare.width() / 2, card.y() + spare.height() / 2, icon);
    };
    QPainterPath outline;
    outline.addRoundedRect(card, 4, 4);

    painter->save();
    painter->setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    if (thumbnail.isNull()) {
        painter->fillPath(outline, QColor(0xEDEDED));
        drawCentred(*g_sharedPictures.noThumbnail);
    } else {
        // Intersecting keeps a clip that the caller has set. The clip stays in force until
        // restore(), so it also bounds the shade and play mark of a hovered card.
        painter->setClipPath(outline, Qt::IntersectClip);
        painter->drawPixmap(card, thumbnail);
    }
    if (isHovered) {
        painter->fillPath(outline, QColor(0, 0, 0, 0x60));
        drawCentred(*g_sharedPictures.play);
    }
    painter->restore();
}
