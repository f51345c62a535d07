#pragma once

#include <QColor>
#include <QFont>
#include <QIcon>
#include <QPainter>

// The font, colour and check box that the rows and the header of the record table share.
class RecordTableStyle
{
public:
    static constexpr int boxMargin = 30;
    static constexpr int boxSize = 16;
    static constexpr QRgb textColour = 0xFF383B3F;

    RecordTableStyle() { m_font.setPixelSize(12); }

    const QFont &font() const { return m_font; }

    void prepare(QPainter *painter) const
    {
        painter->setRenderHint(QPainter::Antialiasing);
        painter->setPen(textColour);
        painter->setFont(m_font);
    }

    void drawCheckBox(QPainter *painter, const QRect &cell, bool isChecked) const
    {
        const QRect box(cell.left() + boxMargin, cell.top() + (cell.height() - boxSize) / 2, boxSize, boxSize);
        (isChecked ? m_checked : m_unchecked).paint(painter, box);
    }

private:
    QFont m_font;
    const QIcon m_checked{":/Orvane/Assets/Image/Common/ico_checkbox.png"};
    const QIcon m_unchecked{":/Orvane/Assets/Image/Common/ico_uncheckbox.png"};
};
