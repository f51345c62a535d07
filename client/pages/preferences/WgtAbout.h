#pragma once

#include "widgets/notices/UnavailablePage.h"

// PLACEHOLDER: the about box.
class WgtAbout : public UnavailablePanel
{
    Q_OBJECT

public:
    using UnavailablePanel::UnavailablePanel;
};
