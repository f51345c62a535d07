#include "pages/devicesettings/WgtButtonSwitch.h"

#include "pages/devicesettings/SettingsParts.h"
#include "widgets/FormParts.h"

#include <QButtonGroup>
#include <QPushButton>

namespace {

const char look[] = R"(
QPushButton { border: none; border-bottom: 2px solid transparent; background: transparent; padding: 0 6px;
              font: 16px "Microsoft YaHei"; color: rgb(61, 82, 102); }
QPushButton:hover { color: #26A5FF; }
QPushButton:checked { color: #26A5FF; border-bottom-color: #26A5FF; })";

} // namespace

WgtButtonSwitch::WgtButtonSwitch(QWidget *parent)
    : QWidget(parent)
    , m_pButtonGroup(new QButtonGroup(this))
    , m_loading(form::named<settingsParts::Spinner>("labMorePages"))
{
    setWindowTitle("WgtButtonSwitch");
    setStyleSheet(look);
    QFrame *const frame = form::panel(this, "fm_Main");
    frame->setFixedHeight(34);
    QHBoxLayout *const row = form::row(frame, 6);

    const auto add = [&](SettingsPage page, const char *name, const QString &text) {
        auto *const button = form::named<QPushButton>(name, text);
        button->setCheckable(true);
        button->setFixedHeight(32);
        button->setCursor(Qt::PointingHandCursor);
        m_pButtonGroup->addButton(button, page);
        row->addWidget(button);
    };
    add(BasicPage, "pBtn_BasicSetting", tr("Basic Setting"));
    add(OsdPage, "pBtn_OsdSetting", tr("OSD设置"));
    add(ThrownObjectPage, "pBtn_DetectSetting", tr("高空抛物设置"));
    add(HighThrowPage, "pBtn_HighThrow", tr("高空抛物设置"));
    add(EbikePage, "pBtn_EbikeSetting", tr("电瓶车检测设置"));
    add(KitchenPage, "pBtn_BrightKitchen", tr("阳光厨房"));
    add(CloudKitchenPage, "pBtn_CloudBrightKitchen", tr("云端阳光厨房"));
    add(PassengerFlowPage, "pBtn_PassengerFlow", tr("Passenger flow statistics"));
    add(AlertPage, "pBtn_AlertSetting", tr("警戒设置"));
    add(StoragePage, "pBtn_StorageSetting", tr("存储卡"));
    m_loading->hide();
    row->addWidget(m_loading);
    row->addStretch();

    resetToFirst();
    connect(m_pButtonGroup, &QButtonGroup::idClicked, this, &WgtButtonSwitch::signalSwitchButton);
}

void WgtButtonSwitch::setButtonVisible(bool visible, int buttonId)
{
    for (QAbstractButton *const button : m_pButtonGroup->buttons()) {
        if (buttonId == AllSettingsPages || buttonId == m_pButtonGroup->id(button))
            button->setVisible(visible);
    }
}

void WgtButtonSwitch::showLoading(bool isLoading)
{
    m_loading->setVisible(isLoading);
}

void WgtButtonSwitch::resetToFirst()
{
    setButtonVisible(true, BasicPage);
    m_pButtonGroup->button(BasicPage)->setChecked(true);
}
