#pragma once

#include "widgets/notices/UnavailablePage.h"

#include <string>

// PLACEHOLDER: the settings of a device.
class WgtSettingsMain : public UnavailablePanel
{
    Q_OBJECT

public:
    using UnavailablePanel::UnavailablePanel;

    void setDevice(std::string /*deviceId*/, std::string /*channelNo*/, std::string /*deviceToken*/) {}
    void ShowSetting() {}
};
