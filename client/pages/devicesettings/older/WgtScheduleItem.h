#pragma once

#include "cloudapi/settings/DeviceSettings.h"

#include <QWidget>

#include <memory>

class QLabel;
class QListWidgetItem;
class SwitchButton;

// A row in the list of turn-off schedules: the times and days of one entry, its switch, and buttons to edit and remove
// it.
class WgtScheduleItem : public QWidget
{
    Q_OBJECT

public:
    explicit WgtScheduleItem(QWidget *parent = nullptr);

    // Copies the entry into the row's own record. Emits signalStatusChange if that moves the switch.
    void setItem(const qv::TURN_OFF_SCHEDULE_ITEM &item);
    std::shared_ptr<qv::TURN_OFF_SCHEDULE_ITEM> item() const { return m_item; }

    void setListItem(QListWidgetItem *listItem) { m_listItem = listItem; }
    QListWidgetItem *listItem() const { return m_listItem; }

signals:
    void signalRemove();
    void signalEditItem();
    void signalStatusChange(); // the record already holds the new status

private:
    static QString daysText(QvUInt32 days);

    QLabel *const m_description;
    SwitchButton *const m_switch;
    const std::shared_ptr<qv::TURN_OFF_SCHEDULE_ITEM> m_item = std::make_shared<qv::TURN_OFF_SCHEDULE_ITEM>();
    QListWidgetItem *m_listItem = nullptr;
};
