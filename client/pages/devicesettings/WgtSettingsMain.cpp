#include "pages/devicesettings/WgtSettingsMain.h"

#include "core/QvDataCore.h"
#include "core/devices/SettingsSaves.h"
#include "pages/aisettings/WgtAlertSetting.h"
#include "pages/aisettings/WgtBrightKitchen.h"
#include "pages/aisettings/WgtCloudBrightKitchen.h"
#include "pages/aisettings/WgtDetectInfo.h"
#include "pages/aisettings/WgtEbikeSetting.h"
#include "pages/aisettings/WgtHighThrowDetect.h"
#include "pages/devicesettings/MgrPcSetting.h"
#include "pages/devicesettings/SettingsParts.h"
#include "pages/devicesettings/basic/WgtBaseSettingNew.h"
#include "pages/devicesettings/osd/WgtOsdSetting.h"
#include "pages/devicesettings/passengerflow/WgtPassengerFlowSetting.h"
#include "restmgr/tools/Background.h"
#include "restmgr/tools/Times.h"
#include "widgets/notices/CommonUi.h"

#include <QPushButton>
#include <QStackedWidget>

WgtSettingsMain::WgtSettingsMain(QWidget *parent) : QWidget(parent, Qt::FramelessWindowHint), ui(this)
{
    settingsParts::addShadow(this);
    connect(ui.pBtn_Close, &QPushButton::clicked, this, &WgtSettingsMain::closeSettings);
    connect(ui.wgtButtonSwitch, &WgtButtonSwitch::signalSwitchButton, this, &WgtSettingsMain::slotSwitchButton);
    connect(ui.wgt_PassengerFlowSetting, &WgtPassengerFlowSetting::signalCloseSetting, this,
            &WgtSettingsMain::closeSettings);
    connectManager();

    // These two pages edit the same attributes, and one must not save stale values over the other's.
    connect(ui.wgt_AlertSetting, &WgtAlertSetting::signalRegionSaved, ui.wgt_EbikeSetting,
            &WgtEbikeSetting::setConfigText);
    connect(ui.wgt_AlertSetting, &WgtAlertSetting::signalDefenseAlarmSaved, ui.wgt_EbikeSetting,
            &WgtEbikeSetting::SetDefensealarm);
    connect(ui.wgt_EbikeSetting, &WgtEbikeSetting::signalRegionSaved, ui.wgt_AlertSetting,
            &WgtAlertSetting::setRegionText);
}

void WgtSettingsMain::connectManager()
{
    const MgrPcSetting *const manager = MgrPcSetting::Instance();
    connect(manager, &MgrPcSetting::signalFinishChangeSetting, this, [this](QvStatus status) {
        if (status != 0)
            ShowErrorTip(tr("Update setting fail"), this);
    });
    connect(manager, &MgrPcSetting::signalPassengerFlowSettingResult, this, [this](QvStatus status) {
        if (status != 0)
            ShowErrorTip(tr("Update settings failed!"), this);
        else
            ShowSuccessTip(tr("Update setting succeed!"), this);
    });
    connect(manager, &MgrPcSetting::signalDeviceDelete, this, [this] {
        if (!parentWidget() || !parentWidget()->isVisible())
            return;
        const RequestGuard guard(this, m_loads);
        ShowMessageBox(MessageWarning, tr("Warn"),
                       tr("The device was deleted successfully and the configuration page is about to close!"), this);
        if (guard.isWanted())
            closeSettings();
    });
}

void WgtSettingsMain::setDevice(const std::string &aDeviceId, const std::string &aChannelNo,
                                const std::string &aDeviceToken)
{
    m_loads.cancel();
    m_signs.clear();
    m_strDeviceId = aDeviceId;
    m_strChannelNo = aChannelNo;
    m_strDeviceToken = aDeviceToken;
    handOutDevice();
}

void WgtSettingsMain::handOutDevice()
{
    const auto handTo = [this](auto *...pages) { (pages->setDevice(m_strDeviceId, m_strDeviceToken), ...); };
    handTo(ui.wgt_OsdSetting, ui.wgt_BaseSetting, ui.wgt_DetectInfo, ui.wgt_HighThrowDetect, ui.wgt_EbikeSetting,
           ui.wgt_BrightKitchen, ui.wgt_CloudBrightKitchen, ui.wgt_AlertSetting);
    MgrPcSetting::Instance()->setDevice(m_strDeviceId, m_strChannelNo, m_strDeviceToken);
}

void WgtSettingsMain::ShowSetting()
{
    const RequestGuard guard(this, m_loads);
    QvDataCore::Instance()->setOsdTextMap({});
    ui.wgt_BaseSetting->showDeviceName();
    ui.wgt_BaseSetting->resetNameEditor();
    ui.wgt_BaseSetting->setOrganizationPath();
    ui.wgtButtonSwitch->setButtonVisible(false, AllSettingsPages);
    ui.wgtButtonSwitch->resetToFirst();
    ui.showPage(BasicPage);
    setVisible(true);
    WaitProcessingEvents(10, 1);
    if (!guard.isWanted())
        return;
    ui.wgtButtonSwitch->showLoading(true);
    settingsSaves::loadAfter(QString::fromStdString(m_strDeviceId), guard, [=] { loadSettings(guard); });
}

void WgtSettingsMain::loadSettings(const RequestGuard &guard)
{
    SettingsLoad load(ui, m_signs, m_strDeviceId, m_strDeviceToken, guard);
    waitForBackground([&load] { load.fetchBasics(); });
    if (!guard.isWanted())
        return;
    ui.wgtButtonSwitch->showLoading(false);
    m_strDeviceToken = load.deviceToken();
    handOutDevice();
    load.fillPages();
}

void WgtSettingsMain::closeSettings()
{
    m_loads.cancel();
    m_signs.clear();
    emit signalClose();
    setVisible(false);
    MgrPcSetting::Instance()->setDevice({}, {}, {});
    ui.wgtButtonSwitch->setButtonVisible(false, AllSettingsPages);
    ui.wgtButtonSwitch->showLoading(false);
    QvDataCore::Instance()->setOsdTextMap({});
}

void WgtSettingsMain::slotSwitchButton(int id)
{
    ui.showPage(id);
}
