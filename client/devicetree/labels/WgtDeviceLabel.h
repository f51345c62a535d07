#pragma once

#include "widgets/notices/UnavailablePage.h"

// PLACEHOLDER: the label editor.
class WgtDeviceLabel : public UnavailablePanel
{
    Q_OBJECT

public:
    using UnavailablePanel::UnavailablePanel;

    void ShowWgt() {}
    void adjustWgtLabelHeight() {}
};
