#pragma once

#include "restmgr/RequestGuard.h"

#include <Pennock/UserSwitches.h>

#include <QTimer>
#include <QWidget>

#include <vector>

class QButtonGroup;
class QGridLayout;
class QLineEdit;

// The preferences dialog: folders, the device limit, the custom software name and some display options. Each row takes
// effect when it is changed, and is read anew whenever the dialog is shown.
class WgtPathConfig : public QWidget
{
    Q_OBJECT

public:
    explicit WgtPathConfig(QWidget *parent = nullptr);

    // The main window owns this flag: it sets it before showing the dialog, and follows the signal.
    void setOverloadProtection(bool isOn);

signals:
    void signalClose();
    void signalOverloadProtectionChanged(bool isOn);

public slots:
    void on_pBtnChgRecordPath_clicked();
    void on_pBtnChgCapturePath_clicked();
    void on_pBtnOpenRecordPath_clicked();
    void on_pBtnOpenCapturePath_clicked();
    void on_pBtnOpenLogPath_clicked();
    void didClickedCloseBtn() { emit signalClose(); }
    void on_modifyNameBtn_clicked();
    void on_pBtnChgShowTotal_clicked();
    void didClickedLatBtns(int index);
    void didClickedDeviceInfoStayBtns(int index);
    void slotCurrentUpdateThreshold(int nIndex);

protected:
    void showEvent(QShowEvent *event) override;

private:
    // Button ids. Those of the similarity are the service's values.
    enum Switch { On, Off };
    enum Protection { Unprotected, Protected };
    enum Similarity { High = 1, Medium, Low };

    QGridLayout *makeFields();
    QGridLayout *makeChoices();

    void showLocalPreferences();
    void showServicePreferences();
    void showThreshold();
    void chooseFolder(QLineEdit *field, const QString &title);

    void setUpNameField();
    void showApprovedName();
    void adoptName(const QString &nameInForce);
    void checkAudit();
    static QString verdictText(int checkResult);

    QLineEdit *m_recordPath = nullptr;
    QLineEdit *m_capturePath = nullptr;
    QLineEdit *m_deviceLimit = nullptr;
    QLineEdit *m_name = nullptr;
    QButtonGroup *m_deviceInfoStays = nullptr;
    QButtonGroup *m_latitude = nullptr;
    std::vector<std::pair<QButtonGroup *, UserSwitch>> m_switches;
    QButtonGroup *m_alarmPopUps = nullptr; // one of them
    QButtonGroup *m_similarity = nullptr;
    QButtonGroup *m_overloadProtection = nullptr;
    QTimer m_auditTimer;
    RequestSeries m_thresholdRequests;
    RequestSeries m_nameRequests; // for the one in force
    RequestSeries m_nameChanges;
    bool m_isNameSent = false;
};
