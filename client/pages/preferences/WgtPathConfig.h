#pragma once

#include "widgets/notices/UnavailablePage.h"

// PLACEHOLDER: the folder and display preferences.
class WgtPathConfig : public UnavailablePanel
{
    Q_OBJECT

public:
    using UnavailablePanel::UnavailablePanel;
};
