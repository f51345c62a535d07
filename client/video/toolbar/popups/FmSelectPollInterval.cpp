/*
 * Offers the keys of g_pollIntervals; whichever becomes checked, by click or by code, is signalled
 * before the pop-up closes.
 */
#include "FmSelectPollInterval.h"

FmSelectPollInterval::FmSelectPollInterval(QWidget *parent)
    : ChoiceList(parent, "FmSelectPollInterval", QList<int>(g_pollIntervals.keyBegin(), g_pollIntervals.keyEnd()),
                 &GlobalObj::GetPollTimeName)
{
    connect(m_group, &QButtonGroup::idToggled, this, [this](int interval, bool isChecked) {
        // The button that loses the check toggles too.
        if (!isChecked)
            return;
        emit signalSwitchPollInterval(POLL_TIME_E(interval));
        closePopup();
    });
}
