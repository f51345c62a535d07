/*
 * Makes a frameless pop-up, places it beside a field and ties its life to the focus. showAt()
 * settles size and position first; the show then runs showEvent(), which takes the focus.
 * focusOutEvent() depends on that, as a widget without the focus cannot lose it.
 */
#include "widgets/pickers/BackPaintWidget.h"

#include "widgets/frames/Translucency.h"

#include <QScreen>
#include <QStyleOption>
#include <QStylePainter>

BackPaintWidget::BackPaintWidget(QWidget *parent, bool childrenKeepFocus)
    : QWidget(parent), m_childrenKeepFocus(childrenKeepFocus)
{
}

// A pop-up works above modal dialogs and inside other pop-ups, where a plain window would get no input.
void BackPaintWidget::makePickerPopup()
{
    setObjectName("calendarFramWidget");
    setStyleSheet("QWidget#calendarFramWidget{border-image:url(:/Image/back.png);border-width:8px 8px 8px 8px;}");
    setWindowFlags(Qt::Popup | Qt::FramelessWindowHint | Qt::NoDropShadowWindowHint);
    makeTranslucent(this, borderWidth);
}

void BackPaintWidget::showAt(const QWidget *edit)
{
    adjustSize();
    QPoint corner = edit->mapToGlobal({-borderWidth, edit->height()});
    // QRect::bottom() is one less than top plus height, hence the 1. With a bottom() of 1079, a
    // window 280 high at y 800 ends at 1080 and still fits. At y 900 under a field 30 high it
    // moves to 590 and ends at the field's top.
    if (corner.y() + height() > edit->screen()->availableGeometry().bottom() + 1)
        corner.ry() -= edit->height() + height();
    move(corner);
    show();
}

void BackPaintWidget::focusOutEvent(QFocusEvent *event)
{
    if (!rect().contains(mapFromGlobal(QCursor::pos())))
        hide();
    else if (!m_childrenKeepFocus && isVisible())
        setFocus();
    QWidget::focusOutEvent(event);
}

void BackPaintWidget::mousePressEvent(QMouseEvent *event)
{
    setFocus();
    QWidget::mousePressEvent(event);
}

void BackPaintWidget::showEvent(QShowEvent *event)
{
    setFocus();
    QWidget::showEvent(event);
}

// A translucent window does not get its style sheet's background otherwise.
void BackPaintWidget::paintEvent(QPaintEvent *)
{
    QStyleOption option;
    option.initFrom(this);
    QStylePainter(this).drawPrimitive(QStyle::PE_Widget, option);
}
