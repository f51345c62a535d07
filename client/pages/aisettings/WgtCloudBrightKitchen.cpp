#include "pages/aisettings/WgtCloudBrightKitchen.h"

#include "restmgr/DeviceCompletion.h"
#include "restmgr/JxNetManager.h"
#include "widgets/FormParts.h"

#include <QCheckBox>
#include <QFormLayout>
#include <QLabel>

using form::named;

namespace {

constexpr int optionsPerRow = 6;
constexpr int optionWidth = 104;

} // namespace

WgtCloudBrightKitchen::WgtCloudBrightKitchen(QWidget *parent)
    : KitchenPageBase("WgtCloudBrightKitchen", tr("云端阳光厨房"), parent)
{
    using Config = CloudKitchenConfig;
    addOptions(named<QLabel>("label_5", tr("检测类型：")),
               {{&Config::clothes_on, "m_checkBoxClothes", tr("厨师服")},
                {&Config::cap_on, "m_checkBoxCap", tr("厨师帽")},
                {&Config::mask_on, "m_checkBoxMask", tr("口罩")},
                {&Config::smoke, "m_checkBoxSmoke", tr("抽烟")},
                {&Config::phone, "m_checkBoxPhone", tr("玩手机")},
                {&Config::bin_open, "m_checkBoxBinOpen", tr("垃圾桶未盖")}});
    addOptions(named<QLabel>("label_7", tr("厨师服颜色：")), {{&Config::white, "m_checkBoxWhite", tr("白")},
                                                              {&Config::black, "m_checkBoxBlack", tr("黑")},
                                                              {&Config::gray, "m_checkBoxGrey", tr("灰")},
                                                              {&Config::red, "m_checkBoxRed", tr("红")},
                                                              {&Config::orange, "m_checkBoxOrange", tr("橙")},
                                                              {&Config::yellow, "m_checkBoxYellow", tr("黄")},
                                                              {&Config::green, "m_checkBoxGreen", tr("绿")},
                                                              {&Config::dark_blue, "m_checkBoxDarkBlue", tr("深蓝")},
                                                              {&Config::light_blue, "m_checkBoxLightBlue", tr("浅蓝")},
                                                              {&Config::purple, "m_checkBoxPurple", tr("紫")},
                                                              {&Config::pink, "m_checkBoxPink", tr("粉")},
                                                              {&Config::brown, "m_checkBoxBrown", tr("棕")}});
}

void WgtCloudBrightKitchen::showCloudConfig(const std::optional<QJsonObject> &stored)
{
    m_isLoadMissing = !stored;
    if (!stored)
        return;
    CloudKitchenConfig config;
    config.fromJson(*stored);
    setSwitchOn(config.on);
    applyCloudConfig(config);
}

void WgtCloudBrightKitchen::addOptions(QLabel *label, const std::vector<Option> &options)
{
    auto *grid = new QGridLayout;
    grid->setHorizontalSpacing(0);
    grid->setVerticalSpacing(16);
    grid->setColumnStretch(optionsPerRow, 1);
    for (const Option &option : options) {
        auto *box = named<QCheckBox>(option.name, option.text);
        const int column = grid->count() % optionsPerRow;
        grid->setColumnMinimumWidth(column, optionWidth);
        grid->addWidget(box, grid->count() / optionsPerRow, column, Qt::AlignLeft);
        m_boxes.emplace_back(option.flag, box);
    }
    label->setAlignment(Qt::AlignTop);
    m_parameters->addRow(label, grid);
}

void WgtCloudBrightKitchen::applyCloudConfig(const CloudKitchenConfig &config)
{
    for (const auto &[flag, box] : m_boxes)
        box->setChecked(config.*flag);
    m_arrZones = config.alarm_zone;
}

// The cloud knows a camera by its serial number.
QString WgtCloudBrightKitchen::macId() const
{
    return completeSerialNo(QString::fromStdString(m_strDeviceId));
}

void WgtCloudBrightKitchen::resetSettings()
{
    m_isLoadMissing = false;
    applyCloudConfig({});
}

void WgtCloudBrightKitchen::switchFunction(bool on)
{
    if (m_isLoadMissing) {
        showSwitch(!on);
        showSaveResult(false);
        return;
    }
    const QString id = macId();
    requestAnnouncedSwitch(on, id, [&] {
        return JxNetManager::Instance()->setCloudBrightKitchenConfig(id, {{"on", on}});
    });
}

int WgtCloudBrightKitchen::sendConfig()
{
    if (m_isLoadMissing)
        return -1;
    CloudKitchenConfig config;
    config.on = isSwitchOn();
    for (const auto &[flag, box] : m_boxes)
        config.*flag = box->isChecked();
    config.alarm_zone = m_arrZones;
    return JxNetManager::Instance()->setCloudBrightKitchenConfig(macId(), config.toJson());
}
