#pragma once

#include <QColor>
#include <QRect>

class DeviceInfo;
class QPainter;
class QPixmap;
class QStyleOptionViewItem;

namespace rowcolour {
constexpr QRgb highlight = 0xE5F5FF;
constexpr QRgb name = 0x666666;
constexpr QRgb playing = 0x26A5FF;
constexpr QRgb onlineCount = 0x26A5FF;
constexpr QRgb totalCount = 0x2A2A2A;
} // namespace rowcolour

// Paints one row of a tree from left to right. It restores the painter when it is destroyed.
class RowPainter
{
public:
    static constexpr int indentPerLevel = 12;
    static constexpr int gap = 8;

    RowPainter(QPainter *painter, const QStyleOptionViewItem &option, int fontPixels = 14);
    ~RowPainter();
    Q_DISABLE_COPY(RowPainter)

    // Where an icon lies whose left edge is at `left`.
    static QRect iconRect(const QRect &row, int left, const QPixmap &icon);

    bool isHovered() const;
    bool isSelected() const;
    int textWidth(const QString &text) const;
    int remainingWidth() const { return m_row.width() - x; }

    void highlightIfActive();
    void drawIconAt(int left, const QPixmap &icon);

    // These advance x, past the gap that follows. An invisible arrow takes its room all the same.
    void drawArrow(bool isVisible = true);
    void drawSpinner(); // in place of the arrow
    void drawIcon(const QPixmap &icon, int gapAfter = gap);
    void drawDeviceIcon(const DeviceInfo &device); // for its kind and online state; nothing while that is awaited
    void drawName(const QString &name, int maxWidth, const QColor &colour, Qt::TextElideMode mode = Qt::ElideMiddle);
    void drawText(const QString &text, const QColor &colour);

    int x;

private:
    QPainter *const m_painter;
    const QStyleOptionViewItem &m_option;
    const QRect m_row;
};

// A wheel that turns with the time, for views that repaint themselves several times a second.
void drawSpinner(QPainter &painter, const QRect &rect);

// Paints a thumbnail with round corners, or a grey stand-in for a null one; a hovered card shows a play mark.
void paintCard(QPainter *painter, const QRect &card, const QPixmap &thumbnail, bool isHovered);
