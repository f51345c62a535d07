#include "pages/devicesettings/older/WgtAddTurnoffSchedule.h"

#include "pages/devicesettings/SettingsParts.h"
#include "pages/devicesettings/older/ScheduleTimes.h"
#include "widgets/FormParts.h"
#include "widgets/notices/CommonUi.h"
#include "widgets/pickers/QvTimeEditor.h"

#include <QCheckBox>
#include <QLabel>
#include <QPushButton>
#include <QVariant>

using form::named;

namespace {

const char look[] = R"(
WgtAddTurnoffSchedule { background: white; }
QLabel, QCheckBox { font-size: 14px; }
#fm_Title { background: #FAFAFA; border-bottom: 1px solid #E5E5E5; }
#lab_Title { font-size: 16px; }
#fm_Bottom { border-top: 1px solid #E5E5E5; })";

constexpr int repeatsWeekly = 2;
constexpr int daysPerLine = 4;

} // namespace

WgtAddTurnoffSchedule::WgtAddTurnoffSchedule(QWidget *parent)
    : QFrame(parent)
    , m_closeTime(named<QvTimeEditor>("lEdt_CloseTime"))
    , m_openTime(named<QvTimeEditor>("lEdt_OpenTime"))
    , m_allDay(named<QCheckBox>("cbBox_AllDay", tr("All day Close")))
    , m_days{named<QCheckBox>("cbBox_Sun", tr("Sun.")), named<QCheckBox>("cbBox_Mon", tr("Mon.")),
             named<QCheckBox>("cbBox_Tue", tr("Tue.")), named<QCheckBox>("cbBox_Wed", tr("Wed.")),
             named<QCheckBox>("cbBox_Thu", tr("Thu.")), named<QCheckBox>("cbBox_Fri", tr("Fri.")),
             named<QCheckBox>("cbBox_Sat", tr("Sat."))}
{
    setFixedSize(677, 416);
    setStyleSheet(look);
    const settingsParts::TitleBar title = settingsParts::titleBar(tr("Add Turnoff Schedule"), 49, 24);
    m_titleBar = title.frame;
    QVBoxLayout *const column = form::column(this);
    column->addWidget(m_titleBar);
    column->addWidget(createFields(), 1, Qt::AlignCenter);
    column->addWidget(createButtons());

    connect(title.close, &QPushButton::clicked, this, &WgtAddTurnoffSchedule::signalClose);
    connect(m_allDay, &QCheckBox::toggled, this, &WgtAddTurnoffSchedule::slotAllDayClose);
}

QWidget *WgtAddTurnoffSchedule::createFields()
{
    for (QvTimeEditor *const editor : {m_closeTime, m_openTime}) {
        editor->setDisplayMode(QvTimeEditor::HoursAndMinutes);
        editor->setFixedSize(216, 40);
    }
    auto *const days = new QGridLayout;
    days->setSpacing(16);
    for (int day = 0; day < int(m_days.size()); ++day)
        days->addWidget(m_days[day], day / daysPerLine, day % daysPerLine);

    auto *const fields = named<QWidget>("wgtCenter");
    auto *const grid = new QGridLayout(fields);
    grid->setSpacing(24);
    grid->addWidget(named<QLabel>("label", tr("Close Time")), 0, 0);
    grid->addWidget(m_closeTime, 0, 1);
    grid->addWidget(named<QLabel>("label_2", tr("Open Time")), 1, 0);
    grid->addWidget(m_openTime, 1, 1);
    grid->addWidget(m_allDay, 1, 2);
    grid->addWidget(named<QLabel>("label_3", tr("Repeate")), 2, 0, Qt::AlignTop);
    grid->addLayout(days, 2, 1, 1, 2);
    return fields;
}

QWidget *WgtAddTurnoffSchedule::createButtons()
{
    auto *const save = named<QPushButton>("pBtn_Save", tr("Save"));
    auto *const cancel = named<QPushButton>("pBtn_Cancel", tr("Cancel"));
    save->setProperty("primary", true);
    connect(save, &QPushButton::clicked, this, &WgtAddTurnoffSchedule::slotSave);
    connect(cancel, &QPushButton::clicked, this, &WgtAddTurnoffSchedule::signalClose);

    auto *const bottom = named<QFrame>("fm_Bottom");
    bottom->setFixedHeight(64);
    QHBoxLayout *const row = form::row(bottom, 16);
    row->addStretch();
    for (QPushButton *const button : {save, cancel}) {
        button->setMinimumSize(122, 36);
        row->addWidget(button);
    }
    row->addStretch();
    return bottom;
}

void WgtAddTurnoffSchedule::setScheduleItem(QvBoolean isAdd, std::shared_ptr<qv::TURN_OFF_SCHEDULE_ITEM> item,
                                            WgtScheduleItem *row)
{
    m_isAdd = isAdd;
    m_item = std::move(item);
    m_row = row;
    m_allDay->setChecked(schedule::isAllDay(*m_item)); // first, since it overwrites the times
    m_closeTime->setTime(schedule::timeOfDay(m_item->Start));
    m_openTime->setTime(schedule::timeOfDay(m_item->End));
    for (std::size_t day = 0; day < m_days.size(); ++day)
        m_days[day]->setChecked(m_item->Repeat & 1u << day);
}

void WgtAddTurnoffSchedule::slotAllDayClose(bool aChecked)
{
    const QTime now = QTime::currentTime();
    m_closeTime->setEnabled(!aChecked);
    m_openTime->setEnabled(!aChecked);
    m_closeTime->setTime(aChecked ? now.addSecs(schedule::allDayGap) : now);
    m_openTime->setTime(now);
}

void WgtAddTurnoffSchedule::slotSave()
{
    QvUInt32 days = 0;
    for (std::size_t day = 0; day < m_days.size(); ++day)
        days |= QvUInt32(m_days[day]->isChecked()) << day;
    if (days == 0) {
        ShowErrorTip(tr("Please choose at least one day"), this);
        return;
    }
    if (!m_item)
        return;
    m_item->Repeat = days;
    m_item->Start = schedule::todayAt(m_closeTime->getTime());
    m_item->End = schedule::todayAt(m_openTime->getTime());
    m_item->RepeatType = repeatsWeekly;
    m_item->Status = 1;
    m_item->ActiveStart = m_item->ActiveEnd = 0;
    emit signalSave(m_isAdd, m_item);
    emit signalClose();
}
