#pragma once

#include "pages/devicesettings/older/WgtScheduleItem.h"

#include <QFrame>
#include <QPointer>

#include <array>

class QCheckBox;
class QvTimeEditor;

// The content of a QvFramelessDialog that edits one turn-off schedule.
class WgtAddTurnoffSchedule : public QFrame
{
    Q_OBJECT

public:
    explicit WgtAddTurnoffSchedule(QWidget *parent = nullptr);

    // A save writes into `item` itself. `row` is null for a new entry.
    void setScheduleItem(QvBoolean isAdd, std::shared_ptr<qv::TURN_OFF_SCHEDULE_ITEM> item, WgtScheduleItem *row);
    WgtScheduleItem *scheduleItemWidget() const { return m_row; }

    QWidget *titleBar() const { return m_titleBar; }
    QWidget *titleWidget() const { return titleBar(); }

public slots:
    void slotSave();
    void slotAllDayClose(bool aChecked);

signals:
    void signalSave(QvBoolean aIsAdd, std::shared_ptr<qv::TURN_OFF_SCHEDULE_ITEM> aItem);
    void signalClose();

private:
    QWidget *createFields();
    QWidget *createButtons();

    QWidget *m_titleBar;
    QvTimeEditor *const m_closeTime;
    QvTimeEditor *const m_openTime;
    QCheckBox *const m_allDay;
    std::array<QCheckBox *, 7> m_days; // from Sunday on

    QvBoolean m_isAdd = 0;
    std::shared_ptr<qv::TURN_OFF_SCHEDULE_ITEM> m_item;
    QPointer<WgtScheduleItem> m_row;
};
