#pragma once

#include <QDeadlineTimer>

// Tells whether the operator can have seen the alarm that a pop-up shows. A click that comes sooner was meant for what
// was there before: another alarm, or a button below the pop-up.
class SeenTimer
{
public:
    void restart() { m_unseen.setRemainingTime(400); }
    bool isSeen() const { return m_unseen.hasExpired(); }

private:
    QDeadlineTimer m_unseen;
};
