#pragma once

#include "pages/alarms/pushed/SeenTimer.h"

#include <QPushButton>

#include <vector>

class QLayout;

// Closes all alarms that wait in a pop-up, newest first, after a burst of them. It is there while there are several,
// and spares those that have only just arrived, which nobody can have seen.
class CloseAllButton : public QPushButton
{
    Q_OBJECT

public:
    explicit CloseAllButton(QWidget *popup);

    // A row with `action` in its middle, which stays there when this button appears: a click that was meant for
    // `action` must not close all alarms.
    QLayout *rowBeside(QWidget *action);

    void noteNewAlarm();
    void setAlarmCount(int count);

signals:
    // All from `firstSeen` on are to be closed.
    void signalCloseAll(int firstSeen);

private:
    int countUnseen();

    std::vector<SeenTimer> m_newAlarms;
    int m_alarmCount = 0;
};
