#pragma once

#include "records/Qv_DEVICE_INFO.h"
#include "widgets/notices/UnavailablePage.h"

// PLACEHOLDER: the list of a device's alarms or messages.
class WgtAlarmList : public UnavailablePanel
{
    Q_OBJECT

public:
    using UnavailablePanel::UnavailablePanel;

    void showList(const Qv_DEVICE_INFO * /*device*/, int /*type*/) {}
};
