#pragma once

#include "widgets/pickers/BackPaintWidget.h"

#include <QLineEdit>
#include <QTime>

class QScrollTime;

// A read-only field with a time of day, which opens a scroll picker when it is clicked and follows it at once.
class QCalendarTimeEdit : public QLineEdit
{
    Q_OBJECT

public:
    explicit QCalendarTimeEdit(QWidget *parent = nullptr);

    // How many values each column offers; (false, 24, 60, 0) gives "HH:mm". Shows the current time or midnight.
    void setTimeColumns(bool showCurrent, int hourCount, int minuteCount, int secondCount);

    // Moves the picker only: the text is left to the caller.
    void setTime(QTime time);

protected:
    void mousePressEvent(QMouseEvent *event) override;

private slots:
    void hideScrollTimeWidget();

private:
    void showTime(QTime time, const QString &format);

    BackPaintWidget m_popup{nullptr, false};
    QScrollTime *m_picker = nullptr;
};
