/*
 * Shows a time of day as text and edits it with a scroll picker in a pop-up. Each opening loads
 * the text into the picker, each scroll writes the text, and Cancel writes back the time from
 * before. Confirm only hides the pop-up, because the text is up to date by then.
 */
#include "widgets/pickers/QCalendarTimeEdit.h"

#include "widgets/FormParts.h"
#include "widgets/pickers/QScrollTime.h"

#include <QMouseEvent>

QCalendarTimeEdit::QCalendarTimeEdit(QWidget *parent) : QLineEdit(parent)
{
    setStyleSheet("QLineEdit { font-size:12px; padding:6px; border:1px solid #CCCCCC; border-radius:4px; }");
    setReadOnly(true);
    m_popup.makePickerPopup();
    // Has to precede setTimeColumns(), which adds the picker to the pop-up's layout.
    form::row(&m_popup);
    setTimeColumns(false, 24, 60, 60);
}

void QCalendarTimeEdit::setTimeColumns(bool showCurrent, int hourCount, int minuteCount, int secondCount)
{
    // Null on the first call. Later, the deletion also takes the old picker out of the layout and
    // drops its connections.
    delete m_picker;
    m_picker = new QScrollTime(hourCount, minuteCount, secondCount, &m_popup);
    m_popup.layout()->addWidget(m_picker);
    connect(m_picker, &QScrollTime::timeChanged, this, &QCalendarTimeEdit::showTime);
    connect(m_picker, &QScrollTime::signalConfirmClicked, this, &QCalendarTimeEdit::hideScrollTimeWidget);
    connect(m_picker, &QScrollTime::signalCancelClicked, this, &QCalendarTimeEdit::showTime);
    connect(m_picker, &QScrollTime::signalCancelClicked, this, &QCalendarTimeEdit::hideScrollTimeWidget);
    showTime(showCurrent ? QTime::currentTime() : QTime(0, 0), m_picker->timeFormat());
}

void QCalendarTimeEdit::setTime(QTime time)
{
    m_picker->setTime(time);
}

void QCalendarTimeEdit::showTime(QTime time, const QString &format)
{
    setText(time.toString(format));
}

void QCalendarTimeEdit::hideScrollTimeWidget()
{
    m_popup.hide();
}

void QCalendarTimeEdit::mousePressEvent(QMouseEvent *event)
{
    QLineEdit::mousePressEvent(event);
    if (event->button() != Qt::LeftButton)
        return;
    // Makes the text the time that Cancel returns to, even if a caller has set it without
    // setTime(). Text in another format gives an invalid time, which starts the picker at
    // midnight.
    m_picker->setTime(QTime::fromString(text(), m_picker->timeFormat()));
    m_popup.showAt(this);
}
