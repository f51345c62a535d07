/*
 * Joins the selected day with the text of a time field and emits both as one value. The base class
 * raises activated() for the confirm button, the Return keys and a double-click, so one connection
 * serves them all. setDateTime() fills both halves.
 */
#include "widgets/pickers/QCalendarDateTimeWidget.h"

#include "widgets/FormParts.h"
#include "widgets/pickers/QCalendarTimeEdit.h"

#include <QLabel>
#include <QPushButton>

static constexpr auto timeFormat = "HH:mm:ss";

QCalendarDateTimeWidget::QCalendarDateTimeWidget(QWidget *parent)
    : QCalendarWidgetBase(parent), m_timeEdit(form::named<QCalendarTimeEdit>("CalendarTimeEdit"))
{
    m_timeEdit->setFixedSize(80, 30);
    QHBoxLayout *bar = addBottomBar("CalendarTimeEidtWidget", 44, 8);
    bar->addWidget(form::named<QLabel>("CalendarTitleLabel", tr("Time  ")));
    bar->addWidget(m_timeEdit);
    bar->addStretch();
    connect(addBarButton(bar, "CalendarNowBtn", tr("Now."), {45, 30}), &QPushButton::clicked, this,
            [this] { setDateTime(QDateTime::currentDateTime()); });
    addConfirmButton(bar, tr("Sure"), {45, 30});
    connect(this, &QCalendarWidget::activated, this, [this](const QDate &date) {
        // The time is parsed from the field's text, which therefore has to stay in timeFormat.
        emit signalSetCalendarTime(QDateTime(date, QTime::fromString(m_timeEdit->text(), timeFormat)));
    });
    layout()->activate();
}

void QCalendarDateTimeWidget::setDateTime(QDateTime dateTime)
{
    setSelectedDate(dateTime.date());
    // Selecting the day that is already selected does not turn the page, so a user who has paged
    // away is brought back here.
    showSelectedDate();
    m_timeEdit->setTime(dateTime.time());
    m_timeEdit->setText(dateTime.time().toString(timeFormat));
}
