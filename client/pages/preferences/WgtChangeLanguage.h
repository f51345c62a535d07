#pragma once

#include "widgets/notices/UnavailablePage.h"

// PLACEHOLDER: the language dialog.
class WgtChangeLanguage : public UnavailablePanel
{
    Q_OBJECT

public:
    using UnavailablePanel::UnavailablePanel;
};
