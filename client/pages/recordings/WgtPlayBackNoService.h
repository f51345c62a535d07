#pragma once

#include <QDialog>

// PLACEHOLDER: says that a device has no cloud recording.
class WgtPlayBackNoService : public QDialog
{
    Q_OBJECT

public:
    using QDialog::QDialog;

    void setDeviceName(const QString &) {}
    void setAlarmType(int) {}
};
