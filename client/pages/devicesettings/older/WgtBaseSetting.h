#pragma once

#include "pages/devicesettings/older/BaseSettingForm.h"
#include "pages/devicesettings/older/WgtAddTurnoffSchedule.h"
#include "pages/devicesettings/older/WgtCameraDetail.h"
#include "widgets/frames/QvFramelessDialog.h"

#include <QFrame>

// The older form of the basic settings page, with switches and turn-off schedules. It sends each change at once through
// the settings manager. The settings window uses WgtBaseSettingNew instead.
class WgtBaseSetting : public QFrame
{
    Q_OBJECT

public:
    explicit WgtBaseSetting(QWidget *parent = nullptr);

    void setCurrentSettings(std::shared_ptr<qv::DEVICE_CURRENT_SETTING_NEEDED> settings); // sends nothing
    void resetNameEditor();
    void setTimeZoneVisible(bool visible);

public slots:
    void slotCameraStatusChange(int aIndex, bool aChecked);
    void slotHDVideoChange(int aIndex, bool aChecked);
    void slotCameraSoundChange(int aIndex, bool aChecked);
    void slotStatusLightChange(int aIndex, bool aChecked);
    void slotNightVisionChange(int aIndex, bool aChecked);
    void slotImageRotateChange(int aIndex, bool aChecked);
    void slotWifiChange(QString aDeviceId, QString wifiName, QvStatus aStatus);
    void slotChangeName();

    void slotCreateScheduleItem();
    void slotSaveTurnoffScheduleItem(QvBoolean aIsAdd, std::shared_ptr<qv::TURN_OFF_SCHEDULE_ITEM> aItem);
    void slotChangeTurnoffScheduleItem(); // sends the whole list

    void slotRestartDevice();
    void slotDeleteDevice();
    void slotFinishRestartDevice(QvStatus aStatus);
    void slotFinishDeleteDevice(QvStatus aStatus);

signals:
    void signalCloseSetting(); // after a restart or a removal

private slots:
    // The sender is the row.
    void slotEditTurnoffScheduleItem();
    void slotRemoveTurnoffScheduleItem();

private:
    void connectControls();
    void addScheduleRow(const qv::TURN_OFF_SCHEDULE_ITEM &item);
    void fitScheduleList();
    void editSchedule(std::shared_ptr<qv::TURN_OFF_SCHEDULE_ITEM> item, WgtScheduleItem *row);
    void waitForCamera(const QString &text);
    void finishAction(QvStatus status, const QString &success, const QString &failure);

    const BaseSettingForm ui;
    QvFramelessDialog<WgtCameraDetail> m_detailDialog;
    QvFramelessDialog<WgtAddTurnoffSchedule> m_scheduleDialog;
    bool m_isReady = true; // false while settings are being loaded into the form
    bool m_isWaiting = false;
};
