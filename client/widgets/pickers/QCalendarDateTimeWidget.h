#pragma once

#include "widgets/pickers/QCalendarWidgetBase.h"

#include <QDateTime>

class QCalendarTimeEdit;

// A calendar with a time of day under the month grid. It does not hide itself.
class QCalendarDateTimeWidget : public QCalendarWidgetBase
{
    Q_OBJECT

public:
    explicit QCalendarDateTimeWidget(QWidget *parent = nullptr);

    void setDateTime(QDateTime dateTime);

signals:
    // Emitted by the confirm button, in local time.
    void signalSetCalendarTime(QDateTime data);

private:
    QCalendarTimeEdit *const m_timeEdit;
};
