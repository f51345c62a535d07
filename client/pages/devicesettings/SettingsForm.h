#pragma once

#include "pages/devicesettings/WgtButtonSwitch.h"

class QPushButton;
class QStackedWidget;
class WgtAlertSetting;
class WgtBaseSettingNew;
class WgtBrightKitchen;
class WgtCloudBrightKitchen;
class WgtDetectInfo;
class WgtEbikeSetting;
class WgtHighThrowDetect;
class WgtOsdSetting;
class WgtPassengerFlowSetting;
class WgtStorageSetting;

// The controls and pages of the settings window, which owns them.
struct SettingsForm
{
    explicit SettingsForm(QWidget *window);

    // Makes a page current, with a fresh snapshot if it has one.
    void showPage(int page) const;

    QWidget *const window;
    QPushButton *pBtn_Close;
    WgtButtonSwitch *const wgtButtonSwitch;
    QStackedWidget *const stgWgt_Main;
    WgtBaseSettingNew *const wgt_BaseSetting;
    WgtOsdSetting *const wgt_OsdSetting;
    WgtDetectInfo *const wgt_DetectInfo;
    WgtHighThrowDetect *const wgt_HighThrowDetect;
    WgtEbikeSetting *const wgt_EbikeSetting;
    WgtBrightKitchen *const wgt_BrightKitchen;
    WgtCloudBrightKitchen *const wgt_CloudBrightKitchen;
    WgtPassengerFlowSetting *const wgt_PassengerFlowSetting;
    WgtAlertSetting *const wgt_AlertSetting;
    WgtStorageSetting *const wgt_StorageSetting;
};
