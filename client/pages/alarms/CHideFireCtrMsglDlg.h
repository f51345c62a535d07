#pragma once

#include "widgets/frames/CBaseDialog.h"

// PLACEHOLDER: the bar to which CFireCtrMsglDlg collapses.
class CHideFireCtrMsglDlg : public CBaseDialog
{
    Q_OBJECT

public:
    using CBaseDialog::CBaseDialog;

public slots:
    void slotPickup(QString /*deviceName*/) {}
    void slotChangeDeviceName(QString /*deviceName*/) {}

signals:
    void signalExpand();
};
