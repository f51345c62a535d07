#pragma once

#include <QDialog>

class QLabel;

// Says that an alarm has no clip because its device has no cloud plan.
class WgtPlayBackNoService : public QDialog
{
    Q_OBJECT

public:
    explicit WgtPlayBackNoService(QWidget *parent = nullptr);

    void setDeviceName(const QString &name);
    void setAlarmType(int alarmType); // 1 motion, 2 sound; others have no icon

public slots:
    void on_pBtnClose_clicked() { close(); }

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    QLabel *const m_typeIcon;
    QLabel *const m_deviceName;
};
