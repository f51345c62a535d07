#pragma once

#include "pages/alarms/pushed/SeenTimer.h"

#include <QObject>
#include <QTimer>

class QWidget;

// How long a pop-up has shown its alarm. While the pointer is there, an alarm stays for some seconds although newer
// ones arrive: in a burst, none could be read or clicked otherwise.
class ShownAlarm : public QObject
{
    Q_OBJECT

public:
    explicit ShownAlarm(QWidget *popup);

    void restart();                    // another alarm is shown
    void prolong() { m_turn.start(); } // the operator has paged to it
    bool isSeen() const { return m_seen.isSeen(); }

    // Whether an alarm that has just arrived has to wait for signalShowNewest.
    bool staysForNow();

signals:
    void signalShowNewest();

private:
    QWidget *const m_popup;
    SeenTimer m_seen;
    QTimer m_turn;
    bool m_isNewerWaiting = false;
};
