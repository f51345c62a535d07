#include <Pennock/Pennock.h>

#include "Row.h"

bool Pennock::InsertAlarmInfo(_StruAlarmMsgInfo &alarm)
{
    return change("insert into AlarmMessage (alarm_type, hasService, user_id, event_id, device_name, device_id, "
                  "start_datetime, end_datetime, url) values (?, ?, ?, ?, ?, ?, ?, ?, ?)",
                  {alarm.alarm_type, alarm.hasService, textOf(alarm.user_id), textOf(alarm.event_id),
                   textOf(alarm.device_name), textOf(alarm.device_id), textOf(alarm.start_datetime),
                   textOf(alarm.end_datetime), textOf(alarm.url)});
}

bool Pennock::UpdateAlarmInfo(_StruAlarmMsgInfo &alarm)
{
    return change("update AlarmMessage set alarm_type = ?, hasService = ?, user_id = ?, event_id = ?, "
                  "device_name = ?, device_id = ?, start_datetime = ?, end_datetime = ?, url = ? where id = ?",
                  {alarm.alarm_type, alarm.hasService, textOf(alarm.user_id), textOf(alarm.event_id),
                   textOf(alarm.device_name), textOf(alarm.device_id), textOf(alarm.start_datetime),
                   textOf(alarm.end_datetime), textOf(alarm.url), alarm.id});
}

bool Pennock::QueryAlarmInfo(_StruQueryAlarmInfo &filter, std::vector<_StruAlarmMsgInfo> &alarms)
{
    const auto append = [&](const QSqlQuery &query) {
        _StruAlarmMsgInfo &alarm = alarms.emplace_back();
        Row(query) >> alarm.id >> alarm.alarm_type >> alarm.hasService >> alarm.user_id >> alarm.event_id >>
            alarm.device_name >> alarm.device_id >> alarm.start_datetime >> alarm.end_datetime >> alarm.url;
    };
    // Without the cast SQLite would take a limit like "2024" for a number, because of the column's declared type.
    return read("select id, alarm_type, hasService, user_id, event_id, device_name, device_id, start_datetime, "
                "end_datetime, url from AlarmMessage where user_id = ? and cast(start_datetime as text) > ? "
                "and cast(start_datetime as text) < ? and ? in (0, alarm_type) order by id",
                {textOf(filter.user_id), textOf(filter.start_time), textOf(filter.end_time), filter.alarm_type},
                append) == Answer::Rows;
}

bool Pennock::DeleteAlarmInfoOver7Days()
{
    return change("delete from AlarmMessage where start_datetime < datetime('now', 'localtime', '-7 days')");
}

bool Pennock::DeleteInvalideAlarmData()
{
    return change("delete from AlarmMessage where device_id not like 'xxxxS_%'");
}
