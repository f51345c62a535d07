#include "pages/devicesettings/older/WgtBaseSetting.h"

#include "pages/devicesettings/MgrPcSetting.h"
#include "pages/devicesettings/SettingsParts.h"
#include "pages/devicesettings/basic/CameraNameRow.h"
#include "pages/devicesettings/older/ScheduleTimes.h"
#include "widgets/notices/CommonUi.h"

#include <Brannock/QvCityConfig.h>

#include <QButtonGroup>
#include <QComboBox>
#include <QDateTime>
#include <QLabel>
#include <QListWidget>
#include <QPushButton>
#include <QScopedValueRollback>

namespace {

constexpr int scheduleRowHeight = 40;
constexpr int heightWithoutSchedules = 520;
constexpr int actionTimeoutMs = 60000;

void showSwitch(QButtonGroup *group, bool isSupported, int value)
{
    for (QAbstractButton *const button : group->buttons()) {
        button->setEnabled(isSupported);
        if (isSupported && group->id(button) == value)
            button->setChecked(true);
    }
}

} // namespace

WgtBaseSetting::WgtBaseSetting(QWidget *parent) : QFrame(parent), ui(this)
{
    m_detailDialog.setResizable(false);
    m_scheduleDialog.setResizable(false);

    const CITY_ITEM *cities = nullptr;
    std::int32_t count = 0;
    GetTotalCityItems(cities, count);
    for (int i = 0; i < count; ++i)
        ui.cBoxCity->addItem(QString::fromUtf8(cities[i].name));

    connectControls();
}

void WgtBaseSetting::connectControls()
{
    connect(ui.cameraStatus, &QButtonGroup::idToggled, this, &WgtBaseSetting::slotCameraStatusChange);
    connect(ui.hdVideo, &QButtonGroup::idToggled, this, &WgtBaseSetting::slotHDVideoChange);
    connect(ui.cameraSound, &QButtonGroup::idToggled, this, &WgtBaseSetting::slotCameraSoundChange);
    connect(ui.statusLight, &QButtonGroup::idToggled, this, &WgtBaseSetting::slotStatusLightChange);
    connect(ui.nightVision, &QButtonGroup::idToggled, this, &WgtBaseSetting::slotNightVisionChange);
    connect(ui.imageRotate, &QButtonGroup::idToggled, this, &WgtBaseSetting::slotImageRotateChange);

    connect(ui.name->button(), &QPushButton::clicked, this, &WgtBaseSetting::slotChangeName);
    connect(ui.pBtn_CreateSchedule, &QPushButton::clicked, this, &WgtBaseSetting::slotCreateScheduleItem);
    connect(ui.pBtn_RestartDevcie, &QPushButton::clicked, this, &WgtBaseSetting::slotRestartDevice);
    connect(ui.pBtn_DeleteDevice, &QPushButton::clicked, this, &WgtBaseSetting::slotDeleteDevice);
    connect(ui.pBtn_Detail, &QPushButton::clicked, this, [this] {
        MoveToCenterOf(&m_detailDialog, this);
        m_detailDialog.exec();
    });
    connect(ui.cBoxCity, qOverload<int>(&QComboBox::currentIndexChanged), this, [this](int index) {
        if (m_isReady)
            emit MgrPcSetting::Instance()->signalModifyTimeZone(GetCityValue(index));
    });
    connect(m_scheduleDialog.content(), &WgtAddTurnoffSchedule::signalSave, this,
            &WgtBaseSetting::slotSaveTurnoffScheduleItem);

    const MgrPcSetting *const manager = MgrPcSetting::Instance();
    connect(manager, &MgrPcSetting::signalFinishConnectWiFi, this, &WgtBaseSetting::slotWifiChange);
    connect(manager, &MgrPcSetting::signalFinishDelete, this, &WgtBaseSetting::slotFinishDeleteDevice);
    connect(manager, &MgrPcSetting::signalFinishReboot, this, &WgtBaseSetting::slotFinishRestartDevice);
}

void WgtBaseSetting::setCurrentSettings(std::shared_ptr<qv::DEVICE_CURRENT_SETTING_NEEDED> settings)
{
    const QScopedValueRollback loading(m_isReady, false);
    m_scheduleDialog.reject(); // its entry belongs to the former list

    ui.name->button()->setEnabled(settings->Title.Support);
    ui.name->setName(QString::fromStdString(settings->Title.Value));

    showSwitch(ui.cameraStatus, settings->Status.Support, settings->Status.Value);
    showSwitch(ui.hdVideo, settings->HDVideo.Support, settings->HDVideo.Value);
    showSwitch(ui.cameraSound, settings->CameraSound.Support, settings->CameraSound.Value);
    showSwitch(ui.statusLight, settings->StatusLight.Support, settings->StatusLight.Value);
    showSwitch(ui.nightVision, settings->NightVision.Support, settings->NightVision.Value);
    showSwitch(ui.imageRotate, settings->CameraImageRotate.Support, settings->CameraImageRotate.Value == 180);

    if (settings->WifiNetWork.Support)
        ui.lab_Wifi->setText(QString::fromStdString(settings->WifiNetWork.Value));

    ui.lstWgt_TurnoffSchedule->clear();
    for (const qv::TURN_OFF_SCHEDULE_ITEM &item : settings->TurnOffSchedule.Value.Items)
        addScheduleRow(item);
    fitScheduleList();

    const std::string &timeZone = settings->timeZone.Value;
    ui.cBoxCity->setCurrentIndex(GetIndexByCityId(timeZone.substr(0, timeZone.find(' ')).c_str()));
}

void WgtBaseSetting::resetNameEditor()
{
    ui.name->setEditing(false);
}

void WgtBaseSetting::setTimeZoneVisible(bool visible)
{
    ui.labelTimeZone->setVisible(visible);
    ui.cBoxCity->setVisible(visible);
}

void WgtBaseSetting::slotChangeName()
{
    if (ui.name->isEditing())
        ui.name->saveName();
    else
        ui.name->setEditing(true);
}

void WgtBaseSetting::slotCameraStatusChange(int aIndex, bool aChecked)
{
    if (m_isReady && aChecked)
        emit MgrPcSetting::Instance()->signalModifyCameraStatus(aIndex);
}

void WgtBaseSetting::slotHDVideoChange(int aIndex, bool aChecked)
{
    if (m_isReady && aChecked)
        emit MgrPcSetting::Instance()->signalModifyHDStatus(aIndex);
}

void WgtBaseSetting::slotCameraSoundChange(int aIndex, bool aChecked)
{
    if (m_isReady && aChecked)
        emit MgrPcSetting::Instance()->signalModifyCameraSound(aIndex);
}

void WgtBaseSetting::slotStatusLightChange(int aIndex, bool aChecked)
{
    if (m_isReady && aChecked)
        emit MgrPcSetting::Instance()->signalModifyStatusLight(aIndex);
}

void WgtBaseSetting::slotNightVisionChange(int aIndex, bool aChecked)
{
    if (m_isReady && aChecked)
        emit MgrPcSetting::Instance()->signalModifyNightVision(qv::NIGHT_VISION_STATUS(aIndex));
}

void WgtBaseSetting::slotImageRotateChange(int aIndex, bool aChecked)
{
    if (m_isReady && aChecked)
        emit MgrPcSetting::Instance()->signalModifyCameraImageRotate(aIndex);
}

void WgtBaseSetting::slotWifiChange(QString, QString wifiName, QvStatus aStatus)
{
    if (aStatus == 0)
        ui.lab_Wifi->setText(wifiName);
}

void WgtBaseSetting::addScheduleRow(const qv::TURN_OFF_SCHEDULE_ITEM &item)
{
    auto *const listItem = new QListWidgetItem(ui.lstWgt_TurnoffSchedule);
    listItem->setSizeHint({60, scheduleRowHeight});
    auto *const row = new WgtScheduleItem;
    row->setItem(item);
    row->setListItem(listItem);
    ui.lstWgt_TurnoffSchedule->setItemWidget(listItem, row);
    connect(row, &WgtScheduleItem::signalRemove, this, &WgtBaseSetting::slotRemoveTurnoffScheduleItem);
    connect(row, &WgtScheduleItem::signalStatusChange, this, &WgtBaseSetting::slotChangeTurnoffScheduleItem);
    connect(row, &WgtScheduleItem::signalEditItem, this, &WgtBaseSetting::slotEditTurnoffScheduleItem);
}

void WgtBaseSetting::fitScheduleList()
{
    const int listHeight = scheduleRowHeight * ui.lstWgt_TurnoffSchedule->count();
    ui.lstWgt_TurnoffSchedule->setFixedHeight(listHeight);
    setFixedHeight(listHeight + heightWithoutSchedules);
}

void WgtBaseSetting::slotCreateScheduleItem()
{
    const auto item = std::make_shared<qv::TURN_OFF_SCHEDULE_ITEM>();
    item->Repeat = schedule::everyDay;
    item->Start = QDateTime::currentSecsSinceEpoch();
    item->End = item->Start + 60;
    editSchedule(item, nullptr);
}

void WgtBaseSetting::slotEditTurnoffScheduleItem()
{
    if (auto *const row = qobject_cast<WgtScheduleItem *>(sender()))
        editSchedule(row->item(), row);
}

void WgtBaseSetting::editSchedule(std::shared_ptr<qv::TURN_OFF_SCHEDULE_ITEM> item, WgtScheduleItem *row)
{
    MoveToCenterOf(&m_scheduleDialog, this);
    m_scheduleDialog.content()->setScheduleItem(row == nullptr, std::move(item), row);
    m_scheduleDialog.exec();
}

void WgtBaseSetting::slotSaveTurnoffScheduleItem(QvBoolean aIsAdd, std::shared_ptr<qv::TURN_OFF_SCHEDULE_ITEM> aItem)
{
    if (aIsAdd) {
        addScheduleRow(*aItem);
        fitScheduleList();
    } else if (WgtScheduleItem *const row = m_scheduleDialog.content()->scheduleItemWidget()) {
        row->setItem(*aItem);
    }
    slotChangeTurnoffScheduleItem();
}

void WgtBaseSetting::slotRemoveTurnoffScheduleItem()
{
    auto *const row = qobject_cast<WgtScheduleItem *>(sender());
    if (!row)
        return;
    delete row->listItem();
    row->setListItem(nullptr);
    row->deleteLater(); // its button is still handling the click
    fitScheduleList();
    slotChangeTurnoffScheduleItem();
}

void WgtBaseSetting::slotChangeTurnoffScheduleItem()
{
    const QListWidget *const list = ui.lstWgt_TurnoffSchedule;
    qv::TURNOFF_SCHEDULE_SETTING setting;
    setting.Status = 1;
    for (int i = 0; i < list->count(); ++i)
        setting.Items.push_back(*static_cast<WgtScheduleItem *>(list->itemWidget(list->item(i)))->item());
    emit MgrPcSetting::Instance()->signalModifyTurnoffSchedule(setting);
}

void WgtBaseSetting::slotRestartDevice()
{
    if (!settingsParts::confirmForCurrentDevice(tr("Warn"), tr("Are you sure to restart this device?"), this))
        return;
    emit MgrPcSetting::Instance()->signalRestartDevice();
    waitForCamera(tr("Rebootting device..."));
}

void WgtBaseSetting::slotDeleteDevice()
{
    const QString question = tr("This will delete the videos recorded by this camera. Sure to delete?");
    if (!settingsParts::confirmForCurrentDevice(tr("Warn"), question, this))
        return;
    emit MgrPcSetting::Instance()->signalRemoveDevice();
    waitForCamera(tr("Deleting device..."));
}

// The operator may close the page meanwhile.
void WgtBaseSetting::waitForCamera(const QString &text)
{
    const QScopedValueRollback waiting(m_isWaiting, true);
    ShowDlgWaiting(text, actionTimeoutMs, this);
}

void WgtBaseSetting::slotFinishRestartDevice(QvStatus aStatus)
{
    finishAction(aStatus, tr("Restart device success,the setting page will be close"), tr("Restart device fail"));
}

void WgtBaseSetting::slotFinishDeleteDevice(QvStatus aStatus)
{
    finishAction(aStatus, tr("Delete device success,the setting page will be close"), tr("Delete device fail"));
}

void WgtBaseSetting::finishAction(QvStatus status, const QString &success, const QString &failure)
{
    const bool isShown = m_isWaiting; // otherwise the page may belong to another camera now
    HideDlgWaiting();
    if (status != 0) {
        ShowErrorTip(failure, this);
        return;
    }
    const QPointer<QObject> self(this);
    ShowSuccessTip(success, this);
    if (self && isShown)
        emit signalCloseSetting();
}
