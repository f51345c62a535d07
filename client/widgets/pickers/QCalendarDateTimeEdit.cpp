/*
 * Keeps a date and time as the text of a field and lets a calendar in a pop-up replace it. The
 * text is what getDateTime() parses, so the display format has to carry every part that callers
 * need. setDateTime() writes both text and calendar, while a choice in the calendar comes back
 * through its signal and changes the text alone.
 */
#include "widgets/pickers/QCalendarDateTimeEdit.h"

#include "widgets/FormParts.h"
#include "widgets/pickers/QCalendarDateTimeWidget.h"

#include <QLocale>
#include <QMouseEvent>
#include <QPushButton>

// The calendar is a child of m_popup, which is declared before it and therefore exists here. The
// pop-up deletes it.
QCalendarDateTimeEdit::QCalendarDateTimeEdit(QWidget *parent)
    : QLineEdit(parent), m_calendar(new QCalendarDateTimeWidget(&m_popup))
{
    setStyleSheet("QLineEdit { font-size:12px; }"
                  "#calendarIcon { border:none; background:transparent; image:url(:/Image/calendarico.png); }");
    setReadOnly(true);
    setContextMenuPolicy(Qt::NoContextMenu);
    setTextMargins(0, 0, 18, 0);
    setText(QDateTime::currentDateTime().toString(m_format));

    auto *icon = form::named<QPushButton>("calendarIcon");
    icon->setFixedSize(14, 14);
    icon->setCursor(Qt::PointingHandCursor);
    icon->setFocusPolicy(Qt::NoFocus);
    form::row(this, 0, {1, 1, 7, 1})->addWidget(icon, 0, Qt::AlignRight);
    // The limit is set at each click, as the date may have changed since the last one.
    // showCalendar() can only raise it.
    connect(icon, &QPushButton::clicked, this, [this] {
        if (m_pastOnly)
            m_calendar->setMaximumDate(QDate::currentDate());
        showCalendar();
    });

    m_popup.makePickerPopup();
    form::row(&m_popup, 0, QMargins() + BackPaintWidget::borderWidth)->addWidget(m_calendar);
    // Paging and selecting in the calendar leave the text alone until this signal arrives.
    connect(m_calendar, &QCalendarDateTimeWidget::signalSetCalendarTime, this, [this](const QDateTime &dateTime) {
        hideCalendarTimeWidget();
        setText(dateTime.toString(m_format));
    });
}

QDateTime QCalendarDateTimeEdit::getDateTime() const
{
    return QDateTime::fromString(text(), m_format);
}

void QCalendarDateTimeEdit::setDateTime(QDateTime dateTime)
{
    setText(dateTime.toString(m_format));
    // Has to come before the calendar gets the date, since a maximum left from yesterday would
    // keep today from being selected.
    admitToday();
    m_calendar->setDateTime(dateTime);
}

void QCalendarDateTimeEdit::setPastOnly(bool pastOnly)
{
    m_pastOnly = pastOnly;
    m_calendar->setPastOnly(pastOnly);
}

// A click on the icon may have limited the calendar on an earlier day.
void QCalendarDateTimeEdit::admitToday()
{
    const QDate today = QDate::currentDate();
    // Only raises the limit: a maximum of 3 May becomes 4 May on that day, while a later one
    // stays.
    if (m_calendar->maximumDate() < today)
        m_calendar->setMaximumDate(today);
}

void QCalendarDateTimeEdit::showCalendar()
{
    admitToday();
    m_popup.showAt(this);
}

void QCalendarDateTimeEdit::hideCalendarTimeWidget()
{
    m_popup.hide();
}

void QCalendarDateTimeEdit::mousePressEvent(QMouseEvent *event)
{
    QLineEdit::mousePressEvent(event);
    if (event->button() == Qt::LeftButton)
        showCalendar();
}
