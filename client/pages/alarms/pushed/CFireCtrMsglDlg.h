#pragma once

#include "pages/alarms/pushed/SeenTimer.h"
#include "widgets/frames/CBaseDialog.h"

#include <QSharedPointer>

class DeviceInfo;
class QLabel;
class QLayout;
class QLineEdit;
class QPushButton;

// Shows the fire alarms that the operator has opened, one at a time, with the sensor's state, its contacts and its
// alarm history. While it is shown or collapsed, the current sensor is highlighted in the organisation tree.
class CFireCtrMsglDlg : public CBaseDialog
{
    Q_OBJECT

public:
    explicit CFireCtrMsglDlg(QWidget *parent = nullptr);

public slots:
    // Binds the fields to the alarm store.
    void setManual();
    void slotExpand() { show(); }

signals:
    void signalPickup(QString deviceName); // the dialog has collapsed

protected:
    void showEvent(QShowEvent *event) override;
    void closeEvent(QCloseEvent *event) override;

private:
    QLayout *createTitleRow(QLabel *count);
    QWidget *createDeviceSection();
    QWidget *createHostingSection();
    QLayout *createHistorySection();
    QLayout *createButtonRow();

    void followCurrentAlarm();
    void highlightDevice(const QString &deviceId);
    void collapse();

    QLineEdit *const m_title;
    QPushButton *const m_refresh;
    bool m_isOpen = false; // shown or collapsed
    SeenTimer m_shown;     // since the former alarm was removed
    QSharedPointer<DeviceInfo> m_highlighted;
};
