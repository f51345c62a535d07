#include "pages/aisettings/WgtAlertSetting.h"
#include "pages/aisettings/common/ZoneCanvas.h"
#include "widgets/FormParts.h"
#include "widgets/controls/SwitchButton.h"

#include <QButtonGroup>
#include <QCheckBox>
#include <QComboBox>
#include <QFormLayout>
#include <QLabel>
#include <QPushButton>
#include <QSlider>
#include <QSpinBox>
#include <QTimeEdit>

using form::named;

namespace {

constexpr int fieldHeight = 30;

QLabel *heading(const char *name, const QString &text)
{
    auto *label = named<QLabel>(name, text);
    label->setProperty("heading", true);
    return label;
}

QWidget *aboveSaveButton(const char *name, QFormLayout *fields, QPushButton *save)
{
    auto *page = named<QWidget>(name);
    QVBoxLayout *column = form::column(page, 10);
    column->addWidget(fields->parentWidget(), 1);
    column->addWidget(save, 0, Qt::AlignRight);
    return page;
}

} // namespace

WgtAlertSetting::WgtAlertSetting(QWidget *parent)
    : DetectionPage("WgtAlertSetting", "m_pWidgetSettingMenu", parent)
    , m_pWeekGroup(new QButtonGroup(this))
    , m_start(named<QTimeEdit>("m_pTimeEditStart"))
    , m_end(named<QTimeEdit>("m_pTimeEditEnd"))
    , m_repeatCount(named<QSpinBox>("pSpinBoxRepeatCount"))
    , m_voice(named<QComboBox>("pComboBoxVoiceBroadcast"))
    , m_volume(named<QSlider>("pSliderVoiceValue", Qt::Horizontal))
    , m_flashDuration(named<QSpinBox>("pSpinBoxDuration"))
{
    addSwitch("m_pLabelDetectDetails", tr("警戒功能"), "pBtn_AlertOpen");
    addTab("m_pBtnAlertArea", tr("警戒区域"), makeAreaPage(), FormTab);
    addTab("m_pBtnAlerTimeSetting", tr("时间设置"), makePeriodPage(), FormTab);
    addTab("m_pBtnAlarmSetting", tr("告警设置"), makeLinkagePage(), FormTab);
    resetSettings();

    // These carry no setting and stay hidden.
    QList<QWidget *> dependents;
    for (const char *name : {"pBtnVoiceAlarmOpen", "pBtnLightAlarmOpen"}) {
        dependents << named<SwitchButton>(name, this);
        dependents.last()->hide();
    }
    for (QAbstractButton *day : m_pWeekGroup->buttons())
        dependents << day;
    connect(this, &DetectionPage::signalSwitchShown, this, [dependents](bool on) {
        for (QWidget *control : dependents)
            control->setEnabled(on);
    });
}

QWidget *WgtAlertSetting::makeAreaPage()
{
    auto *restore = named<QPushButton>("m_pBtnRecoveryArea", tr("恢复画面区域"));
    QPushButton *save = makeSaveButton("m_pBtnSaveArea");
    connect(restore, &QPushButton::clicked, this, &WgtAlertSetting::resetAlertArea);
    connect(save, &QPushButton::clicked, this, &WgtAlertSetting::slotBtnSaveArea);

    QHBoxLayout *buttons = form::row(nullptr, 10);
    buttons->addWidget(makeHint("label_2", tr("选中区域被入侵将会发出告警")), 1);
    buttons->addWidget(restore);
    buttons->addWidget(save);

    auto *page = named<QWidget>("m_pWgtAlertArea");
    QVBoxLayout *column = form::column(page, 10);
    column->addWidget(canvas(), 1);
    column->addLayout(buttons);
    return page;
}

QWidget *WgtAlertSetting::makePeriodPage()
{
    QList<QWidget *> days;
    m_pWeekGroup->setExclusive(false);
    for (const auto &[name, text] : {std::pair{"pCheckBoxMonday", tr("星期一")},
                                     {"pCheckBoxTuesday", tr("星期二")},
                                     {"pCheckBoxWednesday", tr("星期三")},
                                     {"pCheckBoxThursday", tr("星期四")},
                                     {"pCheckBoxFriday", tr("星期五")},
                                     {"pCheckBoxSaturday", tr("星期六")},
                                     {"pCheckBoxSunday", tr("星期日")}}) {
        auto *box = named<QCheckBox>(name, text);
        m_pWeekGroup->addButton(box, days.size());
        days << box;
    }
    for (QTimeEdit *edit : {m_start, m_end}) {
        edit->setDisplayFormat("HH:mm:ss");
        edit->setFixedSize(120, fieldHeight);
    }
    auto *dash = named<QFrame>("line_2");
    dash->setFixedSize(12, 1);
    dash->setStyleSheet("background: #7D8B99;");

    QFormLayout *fields = makeForm("period");
    fields->addRow(heading("label_alarm_time", tr("告警时段")));
    fields->addRow(named<QLabel>("label_4", tr("星期:")), leftAligned(days, 20));
    fields->addRow(named<QLabel>("label_5", tr("时间：")), leftAligned({m_start, dash, m_end}, 10));

    QPushButton *save = makeSaveButton("m_pBtnTimeSettingSave");
    connect(save, &QPushButton::clicked, this, &WgtAlertSetting::slotTimeSettingSave);
    lockDuringRequests(fields->parentWidget());
    return aboveSaveButton("m_pWgtTimeSetting", fields, save);
}

QWidget *WgtAlertSetting::makeLinkagePage()
{
    m_repeatCount->setRange(1, 10);
    m_repeatCount->setFixedSize(80, fieldHeight);
    m_voice->setMinimumWidth(200);
    m_voice->setMaximumWidth(300);
    m_voice->setSizeAdjustPolicy(QComboBox::AdjustToContents);
    m_volume->setRange(0, 99);
    m_volume->setFixedSize(150, 25);
    m_flashDuration->setRange(3, 600);
    m_flashDuration->setFixedSize(80, fieldHeight);
    connect(m_volume, &QSlider::valueChanged, this, &WgtAlertSetting::slotChangeVoiceValue);

    QFormLayout *fields = makeForm("linkage");
    fields->setVerticalSpacing(14);
    fields->addRow(heading("label_voice_alarm", tr("声音告警")));
    fields->addRow(named<QLabel>("label_7", tr("重复次数:")), leftAligned({m_repeatCount}));
    fields->addRow(named<QLabel>("label_8", tr("语音播报:")), leftAligned({m_voice}));
    fields->addRow(named<QLabel>("label_9", tr("声音设置:")),
                   leftAligned({named<QLabel>("label_void_small"), m_volume, named<QLabel>("label_voice_big")}, 0));
    fields->addItem(new QSpacerItem(0, 4, QSizePolicy::Minimum, QSizePolicy::Fixed));
    fields->addRow(heading("label_light_alarm", tr("灯光告警")));
    fields->addRow(named<QLabel>("label_13", tr("闪烁时长:")),
                   leftAligned({m_flashDuration, named<QLabel>("label_14", tr("秒"))}, 8));

    QPushButton *save = makeSaveButton("m_pBtnAlarmSettingSave");
    connect(save, &QPushButton::clicked, this, &WgtAlertSetting::slotAlarmSettingSave);
    lockDuringRequests(fields->parentWidget());
    return aboveSaveButton("m_pWgtSetting", fields, save);
}
