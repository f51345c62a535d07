#include "pages/alarms/pushed/RollLineEdit.h"

#include <QStyleOption>
#include <QStylePainter>

namespace {

constexpr int stepMs = 200;
constexpr int spareWidth = 60;
constexpr int margin = 6;

} // namespace

RollLineEdit::RollLineEdit(QWidget *parent) : QLineEdit(parent)
{
    setReadOnly(true);
    setAlignment(Qt::AlignCenter);
    setFocusPolicy(Qt::NoFocus); // the focus would select the text
    m_timer.setInterval(stepMs);
    connect(&m_timer, &QTimer::timeout, this, &RollLineEdit::advance);
    connect(this, &QLineEdit::textChanged, this, [this] { m_offset = 0; });
}

bool RollLineEdit::isTooLong() const
{
    return fontMetrics().boundingRect(rect(), Qt::AlignLeft, text()).width() > width() - spareWidth;
}

void RollLineEdit::advance()
{
    if (!isTooLong())
        return;
    m_offset = m_offset < text().size() ? m_offset + 1 : 0;
    update();
}

void RollLineEdit::paintEvent(QPaintEvent *event)
{
    if (!isTooLong()) {
        QLineEdit::paintEvent(event);
        return;
    }
    QStylePainter painter(this);
    QStyleOptionFrame option;
    initStyleOption(&option);
    painter.drawPrimitive(QStyle::PE_PanelLineEdit, option);
    painter.setPen(palette().color(QPalette::Text));
    painter.drawText(rect().adjusted(margin, 0, -margin, 0), Qt::AlignLeft | Qt::AlignVCenter | Qt::TextSingleLine,
                     text().mid(m_offset));
}
