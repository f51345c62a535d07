#pragma once

#include "widgets/notices/UnavailablePage.h"

// PLACEHOLDER: shows the alarms of a smoke sensor or an emergency button.
class CFireCtrMsglDlg : public UnavailableWindow
{
    Q_OBJECT

public:
    using UnavailableWindow::UnavailableWindow;

    // The device whose alarm is shown.
    QString deviceId() const { return {}; }

public slots:
    void setManual() {}
    void slotExpand() {}

signals:
    void signalPickup(QString deviceName);
};
