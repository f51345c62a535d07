#pragma once

#include "widgets/notices/UnavailablePage.h"

#include <string>

// PLACEHOLDER: the web page with a device's events.
class WgtEventListMiniBlink : public UnavailablePanel
{
    Q_OBJECT

public:
    using UnavailablePanel::UnavailablePanel;

    void fitToParent() {}
    void ShowEventListWidget(std::string /*deviceId*/, std::string /*token*/, int /*gbFlag*/, QString /*deviceName*/,
                             QString /*shareId*/, int /*type*/)
    {
    }
};
