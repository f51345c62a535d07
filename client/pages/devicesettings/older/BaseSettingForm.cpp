#include "pages/devicesettings/older/BaseSettingForm.h"

#include "pages/devicesettings/SettingsParts.h"
#include "pages/devicesettings/basic/CameraNameRow.h"
#include "pages/devicesettings/older/WgtBaseSetting.h"
#include "widgets/FormParts.h"

#include <QButtonGroup>
#include <QCheckBox>
#include <QComboBox>
#include <QLabel>
#include <QListWidget>
#include <QPushButton>

using form::named;
using settingsParts::linkButton;
using settingsParts::valueLabel;

namespace {

const char look[] = R"(
WgtBaseSetting { background: white; }
QLabel, QCheckBox { font-size: 14px; }
#lab_TurnoffDesc { color: #7D8B99; }
#lstWgt_TurnoffSchedule { border: none; })";

constexpr int visibleRows = 2;

} // namespace

BaseSettingForm::BaseSettingForm(QWidget *page) : m_page(page), m_grid(new QGridLayout)
{
    page->setMinimumSize(728, 560);
    page->setMaximumWidth(728);
    page->setStyleSheet(look);
    QVBoxLayout *const column = form::column(page, 0, {40, 16, 40, 16});
    column->addLayout(m_grid);
    column->addStretch();
    m_grid->setHorizontalSpacing(24);
    m_grid->setVerticalSpacing(12);
    m_grid->setColumnStretch(1, 1);

    name = new CameraNameRow(
        {WgtBaseSetting::tr("Edit Name"), WgtBaseSetting::tr("Save"), WgtBaseSetting::tr("Name is empty")}, "^.{0,32}$",
        page);
    name->showEditor();
    addRow("lab_StaticCameraName", WgtBaseSetting::tr("Camera Name"), {name});
    pBtn_Detail = linkButton("pBtn_Detail", WgtBaseSetting::tr("Detail"));
    addRow("lab_StaticCameraDetail", WgtBaseSetting::tr("CameraDetail"), {valueLabel("lab_CameraDetail"), pBtn_Detail});

    cBoxCity = settingsParts::comboBox("cBoxCity");
    labelTimeZone = addRow("labelTimeZone", WgtBaseSetting::tr("设备时区"), {cBoxCity});
    cameraStatus = addSwitch("CameraStatus", WgtBaseSetting::tr("Camera Status"));
    addSchedules();
    hdVideo = addSwitch("HDVideo", WgtBaseSetting::tr("HD Video"));
    cameraSound = addSwitch("CameraSound", WgtBaseSetting::tr("Camera Sound"));
    statusLight = addSwitch("StatusLight", WgtBaseSetting::tr("Status Light"));
    nightVision = addSwitch("NightVision", WgtBaseSetting::tr("Night Vision"), true);
    imageRotate = addSwitch("ImageRotate", WgtBaseSetting::tr("Image rotate 180"));

    lab_Wifi = valueLabel("lab_Wifi");
    addRow("lab_StaticWifiNetwork", WgtBaseSetting::tr("Wifi-Fi Network"), {lab_Wifi});
    addActions();
}

// Returns the caption.
QLabel *BaseSettingForm::addRow(const QString &captionName, const QString &caption, const QList<QWidget *> &controls)
{
    const int index = m_grid->count() / 2;
    auto *const label = named<QLabel>(qPrintable(captionName), caption);
    QHBoxLayout *const row = form::row(nullptr, 16);
    m_grid->addWidget(label, index, 0);
    m_grid->addLayout(row, index, 1);
    for (QWidget *const control : controls)
        row->addWidget(control);
    row->addStretch();
    if (index >= visibleRows) {
        for (QWidget *const widget : controls + QList<QWidget *>{label})
            widget->hide();
    }
    return label;
}

QButtonGroup *BaseSettingForm::addSwitch(const QString &name, const QString &caption, bool hasAuto)
{
    auto *const group = new QButtonGroup(m_page);
    QList<QWidget *> boxes;
    const auto add = [&](const QString &prefix, const QString &text, int value) {
        auto *const box = named<QCheckBox>(qPrintable(prefix + name), text);
        box->setChecked(boxes.isEmpty());
        box->setMinimumWidth(70);
        group->addButton(box, value);
        boxes << box;
    };
    if (hasAuto)
        add("cbBox_Auto", WgtBaseSetting::tr("Auto"), 2);
    add("cbBox_Open", WgtBaseSetting::tr("Open"), 1);
    add("cbBox_Close", WgtBaseSetting::tr("Close"), 0);
    addRow("lab_Static" + name, caption, boxes);
    return group;
}

void BaseSettingForm::addSchedules()
{
    auto *const description =
        named<QLabel>("lab_TurnoffDesc", WgtBaseSetting::tr("Your camera will turned off at the set time"));
    pBtn_CreateSchedule = linkButton("pBtn_CreateSchedule", WgtBaseSetting::tr("Create Schedule"));
    addRow("lab_StaticTurnoffSchedules", WgtBaseSetting::tr("Turnoff Schedules"), {description, pBtn_CreateSchedule});

    lstWgt_TurnoffSchedule = named<QListWidget>("lstWgt_TurnoffSchedule");
    lstWgt_TurnoffSchedule->setFocusPolicy(Qt::NoFocus);
    lstWgt_TurnoffSchedule->setSelectionMode(QAbstractItemView::NoSelection);
    lstWgt_TurnoffSchedule->setMinimumWidth(465);
    addRow({}, {}, {lstWgt_TurnoffSchedule});
}

void BaseSettingForm::addActions()
{
    pBtn_RestartDevcie = named<QPushButton>("pBtn_RestartDevcie", WgtBaseSetting::tr("Restart Device"));
    pBtn_DeleteDevice = named<QPushButton>("pBtn_DeleteDevice", WgtBaseSetting::tr("Delete Device"));
    addRow({}, {}, {pBtn_RestartDevcie, pBtn_DeleteDevice});
    m_grid->itemAt(m_grid->count() - 1)->layout()->setSpacing(64);
}
