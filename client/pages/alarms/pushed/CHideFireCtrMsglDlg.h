#pragma once

#include "widgets/frames/CBaseDialog.h"

class QLineEdit;

// The bar to which CFireCtrMsglDlg collapses. Closing it keeps the alarms.
class CHideFireCtrMsglDlg : public CBaseDialog
{
    Q_OBJECT

public:
    explicit CHideFireCtrMsglDlg(QWidget *parent = nullptr);

public slots:
    void slotPickup(QString deviceName); // shows the bar
    void slotChangeDeviceName(QString deviceName);

signals:
    void signalExpand();

private:
    QLineEdit *const m_deviceName;
};
