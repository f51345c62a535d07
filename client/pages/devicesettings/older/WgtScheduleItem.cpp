#include "pages/devicesettings/older/WgtScheduleItem.h"

#include "pages/devicesettings/older/ScheduleTimes.h"
#include "widgets/FormParts.h"
#include "widgets/controls/SwitchButton.h"

#include <QLabel>
#include <QPushButton>

using form::named;

namespace {

const char look[] = R"(
#fm_Out { background: white; border: 1px solid #E5E5E5; border-radius: 4px; }
#pBtn_Edit { border-image: url(:/QvPcSettings/Assets/images/ico_edit_schedule.png); }
#pBtn_Remove { border-image: url(:/QvPcSettings/Assets/images/ico_remove_schedule.png); })";

} // namespace

WgtScheduleItem::WgtScheduleItem(QWidget *parent)
    : QWidget(parent), m_description(named<QLabel>("lab_Desc")), m_switch(named<SwitchButton>("wgt_ChangeStatus"))
{
    setFixedSize(460, 40);
    setStyleSheet(look);
    m_switch->setFixedSize(30, 20);
    m_switch->setBgColor("#E5E5E5", "#26A5FF");
    m_switch->setSliderColor("#FFFFFF", "#FFFFFF");

    QFrame *const frame = form::panel(this, "fm_Out");
    frame->setFixedHeight(32);
    QHBoxLayout *const row = form::row(frame, 8, {10, 0, 8, 0});
    row->addWidget(m_description, 1);
    row->addWidget(m_switch);
    const auto addButton = [&](const char *name, void (WgtScheduleItem::*signal)()) {
        auto *const button = named<QPushButton>(name);
        button->setFixedSize(20, 20);
        button->setCursor(Qt::PointingHandCursor);
        connect(button, &QPushButton::clicked, this, signal);
        row->addWidget(button);
    };
    addButton("pBtn_Edit", &WgtScheduleItem::signalEditItem);
    addButton("pBtn_Remove", &WgtScheduleItem::signalRemove);

    connect(m_switch, &SwitchButton::checkedChanged, this, [this](bool checked) {
        m_item->Status = checked;
        emit signalStatusChange();
    });
}

void WgtScheduleItem::setItem(const qv::TURN_OFF_SCHEDULE_ITEM &item)
{
    *m_item = item;
    m_description->setText(schedule::timeOfDay(item.Start).toString("HH:mm") + '-' +
                           schedule::timeOfDay(item.End).toString("HH:mm") + ' ' + daysText(item.Repeat));
    m_switch->setChecked(item.Status != 0);
}

QString WgtScheduleItem::daysText(QvUInt32 days)
{
    if (days == schedule::everyDay)
        return tr("EveryDay");
    const QStringList names = {tr("Sun"), tr("Mon"), tr("Tue"), tr("Wed"), tr("Thu"), tr("Fri"), tr("Sat")};
    QStringList chosen;
    for (int day = 0; day < names.size(); ++day) {
        if (days & 1u << day)
            chosen << names[day];
    }
    return chosen.join(tr(","));
}
