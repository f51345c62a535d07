#include "pages/aisettings/WgtEbikeSetting.h"

#include "core/QvDataCore.h"
#include "pages/aisettings/common/AttributeRequest.h"
#include "pages/aisettings/common/ZoneCanvas.h"
#include "pages/aisettings/common/ZoneJson.h"
#include "records/DeviceInfo.h"
#include "records/JsonValues.h"
#include "widgets/FormParts.h"
#include "widgets/notices/CommonUi.h"

#include <Tervain/Logger.h>

#include <QButtonGroup>
#include <QCheckBox>
#include <QFormLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>
#include <QRegExpValidator>

using form::named;

namespace {

constexpr int alarmOn = 0, alarmOff = 1;

bool hasSchedule(const std::string &defenseAlarm)
{
    return !GetJsonArray(JsonObjectFromString(QString::fromStdString(defenseAlarm)), "sch").isEmpty();
}

bool isOfferedAndChecked(const QCheckBox *box)
{
    return box->isEnabled() && box->isChecked();
}

} // namespace

WgtEbikeSetting::WgtEbikeSetting(QWidget *parent)
    : DetectionPage("WgtEbikeSetting", "m_pWidgetSettingMenu", parent)
    , m_drawButton(named<QPushButton>("m_pBtnAreaDraw", tr("区域框绘制")))
    , m_deviceName(named<QLabel>("m_pLabelDeviceName"))
    , m_sensitivity(named<QLineEdit>("m_pEditSensity"))
    , m_ebike(named<QCheckBox>("m_checkBoxEbike", tr("电瓶车")))
    , m_bike(named<QCheckBox>("m_checkBoxbike", tr("自行车")))
    , m_alarmGroup(new QButtonGroup(this))
{
    auto *deleteButton = named<QPushButton>("m_pBtnDeleteDraw", tr("删除"));
    addTab("m_pBtnDetectArea", tr("检测区域设置"), makeToolColumn("m_pWgtDetectArea", {m_drawButton, deleteButton}),
           ZoneTab);
    addTab("m_pBtnOtherSetting", tr("其他设置"), makeOtherSettings(), FormTab);

    connect(m_drawButton, &QPushButton::clicked, this, &WgtEbikeSetting::OnButtonClicked);
    connect(deleteButton, &QPushButton::clicked, this, &WgtEbikeSetting::OnButtonClicked);
    connect(QvDataCore::Instance(), &QvDataCore::signalUpdateDeviceName, this, &WgtEbikeSetting::showDeviceName);
    connect(m_ebike, &QCheckBox::stateChanged, this, &WgtEbikeSetting::Ontips);
    connect(m_bike, &QCheckBox::stateChanged, this, &WgtEbikeSetting::Ontips);
    connect(addSaveRow(false), &QPushButton::clicked, this, [this] {
        if (device()->getType() == DEVICE_FACTORY_OWN)
            OnSave();
        else
            OnJxSave();
    });
}

void WgtEbikeSetting::setConfigText(std::string text)
{
    m_zones = {regionFromText(QString::fromStdString(text))};
}

void WgtEbikeSetting::setSensitivity(int value)
{
    m_sensitivity->setText(QString::number(value));
}

void WgtEbikeSetting::SetDefensealarm(std::string text)
{
    m_defenseAlarmText = std::move(text);
    Log::info("WgtEbikeSetting::SetDefensealarm", "get Defensealarm is: {}", m_defenseAlarmText);
    m_alarmGroup->button(alarmOn)->setChecked(false);
}

void WgtEbikeSetting::setAbilityFlags(quint64 flags)
{
    m_initialising = true;
    tab(AreaTab)->setHidden(!(flags & HasZone));
    if (!(flags & HasZone))
        showTab(OtherTab);
    enableControls(flags);
    m_initialising = false;
}

void WgtEbikeSetting::showDeviceName()
{
    m_deviceName->setText(device()->getDeviceName());
}

void WgtEbikeSetting::OnButtonClicked()
{
    if (sender() != m_drawButton)
        deleteSelection();
    else if (removeZonesToRedraw(AnyZone))
        canvas()->startZone(DetectionZone, quadrilateralCorners);
}

void WgtEbikeSetting::OnSave()
{
    const char function[] = "WgtEbikeSetting::OnSave";
    AttributeRequest change(m_strDeviceId, m_strDeviceToken);
    const bool hasSize = canvas()->checkSize(function);
    const QVector<DrawnShape> drawn = canvas()->zones(AnyZone);
    Zones zones;
    for (const DrawnShape &zone : drawn) {
        if (zone.isQuadrilateralInside() && !zone.touchesBorder) {
            zones.append(zone.corners);
            change.addRegion(zone.corners);
        }
    }
    if (!checkOtherSettings())
        return;
    if (m_sensitivity->isEnabled())
        change.addNumber(CANARY_EBIKE_DETECT_PRECISION, m_sensitivity->text().toInt());
    if (offersTargets())
        change.addNumber(CANARY_LADDER_CONTROL_EVENT, isOfferedAndChecked(m_ebike) + 2 * isOfferedAndChecked(m_bike));
    // This attribute also holds the perimeter alert's period, voice and light.
    if (m_alarmGroup->button(alarmOn)->isEnabled() && !hasSchedule(m_defenseAlarmText)) {
        iot::api::DefenseAlarmDeployment alarm;
        alarm.add_sch()->add_act()->set_md(m_alarmGroup->checkedId() == alarmOn ? 0 : 1);
        change.add(CANARY_DEFENSE_ALARM, alarm);
    }

    const std::optional<int> status = request([&] { return change.send(); });
    if (!status)
        return;
    if (status != 0) {
        showSaveResult(false);
        Log::info(function, "UpdateDetectInfo error. ret  is {}, {}", *status, change.responseText());
        return;
    }
    const bool wasDeleted = hasSize && drawn.isEmpty() && m_zones.value(0).size() >= 3;
    // The alert page may have stored an area on the border. It is not sent, so it stays on the camera.
    const bool isUnchanged = drawn.size() == 1 && drawn.first().corners == m_zones.value(0);
    if (!zones.isEmpty()) {
        m_zones = {zones.first()};
        emit signalRegionSaved(regionToText(zones.first()).toStdString());
    }
    if (zones.size() != drawn.size() && !isUnchanged)
        warnOfAreaOutOfRange();
    else if (wasDeleted)
        warnOfUndeletedArea();
    else
        showSaveResult(true);
}

void WgtEbikeSetting::OnJxSave()
{
    const char function[] = "WgtEbikeSetting::OnJxSave";
    canvas()->checkSize(function);
    Zones zones;
    for (const DrawnShape &zone : canvas()->zones(AnyZone)) {
        if (!zone.isQuadrilateralInside()) {
            warnOfAreaOutOfRange();
            return;
        }
        zones.append(zone.corners);
    }
    if (!checkOtherSettings())
        return;
    QStringList targets;
    if (offersTargets() && m_ebike->isChecked())
        targets << "electromobile";
    if (offersTargets() && m_bike->isChecked())
        targets << "bike";
    QJsonObject section{
        {"on", true}, {"alarm_zone", zonesToJson(zones, AreaIds::AllZero)}, {"detect_mode_list", targets.join(',')}};
    if (m_sensitivity->isEnabled())
        section["alarm_sensitivity"] = m_sensitivity->text().toInt();

    const std::optional<int> status =
        request([&] { return sendDocumentSection(deviceId(), "AI", "nonmotorvehicle_detection", section); });
    if (!status)
        return;
    showSaveResult(status == 0);
    if (status != 0) {
        Log::info(function, "UpdateDetectInfo error. ret  is {}", *status);
        return;
    }
    m_zones = zones;
}

void WgtEbikeSetting::Ontips(int state)
{
    if (!m_initialising && state == Qt::Checked)
        ShowToast(ToastWarning, tr("Checked to save"), this);
}

void WgtEbikeSetting::resetSettings()
{
    m_initialising = true;
    m_zones.clear();
    m_defenseAlarmText.clear();
    m_deviceName->clear();
    m_sensitivity->clear();
    tab(AreaTab)->show();
    enableControls(0);
}

Drawing WgtEbikeSetting::storedDrawing() const
{
    return {m_zones};
}

QWidget *WgtEbikeSetting::makeOtherSettings()
{
    m_deviceName->setTextFormat(Qt::PlainText);
    m_sensitivity->setFixedWidth(60);
    m_sensitivity->setValidator(new QRegExpValidator(QRegExp("^([1-9]|[1-9][0-9]|100)$"), this));
    m_sensitivity->setToolTip(tr("please enter a number in the range of 1-100"));

    QFormLayout *settings = makeForm("m_pWgtOtherSetting");
    settings->addRow(named<QLabel>("label_2", tr("摄像头名称  ：")), m_deviceName);
    settings->addRow(named<QLabel>("label_3", tr("检测灵敏度  ：")),
                     leftAligned({m_sensitivity, makeHint("m_pLabelSenTips", tr("请填写1~100的整数"))}));
    settings->addRow(named<QLabel>("label_5", tr("报警目标配置：")), leftAligned({m_ebike, m_bike}));

    QWidget *page = settings->parentWidget();
    named<QLabel>("label_7", tr("声光告警开关："), page)->hide();
    m_alarmGroup->addButton(named<QRadioButton>("m_pRadioVolAlarmOpen", tr("开"), page), alarmOn);
    m_alarmGroup->addButton(named<QRadioButton>("m_pRadioVolAlarmClose", tr("关"), page), alarmOff);
    for (QAbstractButton *button : m_alarmGroup->buttons()) {
        button->setEnabled(false);
        button->hide();
    }
    return page;
}

void WgtEbikeSetting::enableControls(quint64 flags)
{
    m_sensitivity->setEnabled(flags & HasSensitivity);
    m_bike->setEnabled(flags & HasBikeTarget);
    m_bike->setChecked(flags & DetectsBikes);
    m_ebike->setEnabled(flags & HasEbikeTarget);
    m_ebike->setChecked(flags & DetectsEbikes);
    for (QAbstractButton *button : m_alarmGroup->buttons())
        button->setEnabled(flags & HasSoundAndLight);
}

bool WgtEbikeSetting::checkOtherSettings()
{
    const int sensitivity = m_sensitivity->text().toInt();
    const bool isOutOfRange = m_sensitivity->isEnabled() && (sensitivity < 1 || sensitivity > 100);
    if (!isOutOfRange && (!offersTargets() || m_ebike->isChecked() || m_bike->isChecked()))
        return true;
    showTab(OtherTab); // where this can be changed; the operator may have drawn a zone
    ShowToast(ToastWarning,
              isOutOfRange ? tr("Sensitivity setting is not within 1-100!")
                           : tr("alarm target setting, neither checked"),
              this);
    return false;
}

bool WgtEbikeSetting::offersTargets() const
{
    return m_ebike->isEnabled() || m_bike->isEnabled();
}
