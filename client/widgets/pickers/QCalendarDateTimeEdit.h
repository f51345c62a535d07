#pragma once

#include "widgets/pickers/BackPaintWidget.h"

#include <QDateTime>
#include <QLineEdit>

class QCalendarDateTimeWidget;

// A read-only field with a date and time, which opens a calendar when it is clicked.
class QCalendarDateTimeEdit : public QLineEdit
{
    Q_OBJECT

public:
    explicit QCalendarDateTimeEdit(QWidget *parent = nullptr);

    // Invalid if the text does not match the display format.
    QDateTime getDateTime() const;
    void setDateTime(QDateTime dateTime);

    // Applies from the next value on.
    void setDisplayFormat(QString format) { m_format = format; }

    // While set, a click on the icon makes today the calendar's last day.
    void setPastOnly(bool pastOnly);

    void showCalendar();

protected:
    void mousePressEvent(QMouseEvent *event) override;

private slots:
    void hideCalendarTimeWidget();

private:
    void admitToday();

    BackPaintWidget m_popup{nullptr, true};
    QCalendarDateTimeWidget *const m_calendar;
    bool m_pastOnly = true;
    QString m_format = "yyyy-MM-dd HH:mm:ss";
};
