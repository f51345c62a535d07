#pragma once

#include "video/toolbar/popups/ChoiceList.h"

// Chooses how long polling shows a page. A choice closes the pop-up.
class FmSelectPollInterval : public ChoiceList
{
    Q_OBJECT

public:
    explicit FmSelectPollInterval(QWidget *parent = nullptr);

    // A change is reported like the operator's choice.
    void setCheckPollTime(const POLL_TIME_E &pollTime) { check(pollTime); }

signals:
    void signalSwitchPollInterval(POLL_TIME_E aPollTime);
};
