/*
 * Keeps one timer for each alarm that has just arrived, and drops it once that alarm counts as
 * seen. The owner reports arrivals and its total. A click then emits the number of timers left,
 * which in a newest-first list is also the index of the first seen alarm.
 */
#include "pages/alarms/pushed/CloseAllButton.h"

#include <QGridLayout>

#include <algorithm>

CloseAllButton::CloseAllButton(QWidget *popup) : QPushButton(popup)
{
    setObjectName("pBtn_CloseAll");
    setFocusPolicy(Qt::TabFocus);
    hide();
    connect(this, &QPushButton::clicked, this, [this] {
        const int firstSeen = countUnseen();
        // With 5 alarms of which 4 are new, only 1 could be closed, so the click does nothing.
        if (m_alarmCount - firstSeen < 2) // the button has only just appeared
            return;
        for (SeenTimer &alarm : m_newAlarms) // a double click must not close those that stay
            alarm.restart();
        emit signalCloseAll(firstSeen);
    });
}

QLayout *CloseAllButton::rowBeside(QWidget *action)
{
    auto *row = new QGridLayout;
    row->setSpacing(0);
    row->addWidget(this, 0, 0, Qt::AlignLeft);
    row->addWidget(action, 0, 1);
    row->setColumnStretch(0, 1);
    row->setColumnStretch(2, 1);
    return row;
}

void CloseAllButton::noteNewAlarm()
{
    countUnseen(); // forgets those before
    m_newAlarms.emplace_back().restart();
}

void CloseAllButton::setAlarmCount(int count)
{
    m_alarmCount = count;
    setText(tr("Close all (%1)").arg(count));
    setVisible(count > 1);
}

int CloseAllButton::countUnseen()
{
    const auto isSeen = [](const SeenTimer &alarm) { return alarm.isSeen(); };
    m_newAlarms.erase(std::remove_if(m_newAlarms.begin(), m_newAlarms.end(), isSeen), m_newAlarms.end());
    return int(m_newAlarms.size());
}
