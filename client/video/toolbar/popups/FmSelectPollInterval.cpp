#include "FmSelectPollInterval.h"

FmSelectPollInterval::FmSelectPollInterval(QWidget *parent)
    : ChoiceList(parent, "FmSelectPollInterval",
                 {POLL_TIME_30S, POLL_TIME_60S, POLL_TIME_90S, POLL_TIME_120S, POLL_TIME_180S},
                 &GlobalObj::GetPollTimeName)
{
    connect(m_group, &QButtonGroup::idToggled, this, [this](int interval, bool isChecked) {
        if (!isChecked)
            return;
        emit signalSwitchPollInterval(POLL_TIME_E(interval));
        closePopup();
    });
}
