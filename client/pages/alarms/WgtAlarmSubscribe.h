#pragma once

#include "widgets/notices/UnavailablePage.h"

// PLACEHOLDER: edits which alarms of a device the user receives.
class WgtAlarmSubscribe : public UnavailablePanel
{
    Q_OBJECT

public:
    using UnavailablePanel::UnavailablePanel;

    void loadAlarmSubscribe(const QString & /*deviceId*/, const QString & /*cameraId*/, const QString & /*branchId*/) {}

signals:
    void signalFinishEditAlarmSubscribe(QString strMsg);
};
