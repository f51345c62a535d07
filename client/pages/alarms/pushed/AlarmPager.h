#pragma once

#include <QObject>

class QLabel;
class QPushButton;

// The arrows and the count with which a window pages through its alarms. The window names and places the widgets.
class AlarmPager : public QObject
{
public:
    explicit AlarmPager(QWidget *popup);

    void slotEnableBtns(int index, int total);

    QPushButton *const previous;
    QPushButton *const next;
    QLabel *const count;
};
