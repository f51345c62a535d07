#pragma once

#include <QObject>

class QLabel;
class QPushButton;

// The arrows and the count with which a pop-up pages through FireAlarmInfos. The pop-up names and places the widgets.
class AlarmPager : public QObject
{
public:
    explicit AlarmPager(QWidget *popup);

    QPushButton *const previous;
    QPushButton *const next;
    QLabel *const count;

private:
    void slotEnableBtns(int index, int total);
};
