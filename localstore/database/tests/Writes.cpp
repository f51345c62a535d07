#include "Writes.h"

#include <Pennock/TextField.h>

#include <gtest/gtest.h>

namespace {

const QString layouts = R"({"name":"Ann's 门"})";

bool insertUser(Pennock &database, const QString &name, int number)
{
    _StruUserInfo user;
    setText(user.user_name, name.toUtf8());
    setText(user.pass_word, "secret of " + name.toUtf8());
    user.auto_login = number;
    return database.InsertUserInfo(user);
}

bool replaceUser(Pennock &database, const QString &name)
{
    _StruUserInfo user;
    setText(user.user_name, name.toUtf8());
    return database.ReplaceUserInfo(user);
}

bool insertAlarm(Pennock &database, const QString &user)
{
    _StruAlarmMsgInfo alarm;
    setText(alarm.user_id, user.toUtf8());
    setText(alarm.start_datetime, "2999-01-01 08:00:00");
    return database.InsertAlarmInfo(alarm);
}

_StruAlarmMsgInfo alarmOf(Pennock &database, const QString &user)
{
    _StruQueryAlarmInfo filter;
    setText(filter.user_id, user.toUtf8());
    setText(filter.end_time, "3000-01-01 00:00:00");
    std::vector<_StruAlarmMsgInfo> alarms;
    database.QueryAlarmInfo(filter, alarms);
    return alarms.size() == 1 ? alarms[0] : _StruAlarmMsgInfo();
}

bool changeAlarm(Pennock &database, const QString &user, int number)
{
    _StruAlarmMsgInfo alarm = alarmOf(database, user);
    alarm.alarm_type = number;
    return database.UpdateAlarmInfo(alarm);
}

std::vector<_StruHistoryInfo> historyOf(const QString &user, int number)
{
    std::vector<_StruHistoryInfo> entries(3);
    for (_StruHistoryInfo &entry : entries) {
        setText(entry.user_id, user.toUtf8());
        setText(entry.device_id, QByteArray::number(++number));
    }
    return entries;
}

StruPlayDeviceInfo windowOf(const QString &user, int number, const QByteArray &device)
{
    StruPlayDeviceInfo window;
    window.windowIndex = number;
    setText(window.userId, user.toUtf8());
    setText(window.deviceId, device);
    return window;
}

StruRecordDown taskOf(const QString &user, int status)
{
    StruRecordDown task;
    task.userId = user;
    task.taskName = "task";
    task.status = status;
    return task;
}

std::list<std::vector<QString>> pathsOf(const QString &user)
{
    return {{"root", user}, {"root"}};
}

} // namespace

std::vector<Write> storesOf(const QString &user, int number)
{
    return {
        {"user", [=](Pennock &d) { return insertUser(d, user, number); }},
        {"alarm", [=](Pennock &d) { return insertAlarm(d, user); }},
        {"alarm changed", [=](Pennock &d) { return changeAlarm(d, user, number); }},
        {"history", [=](Pennock &d) { return d.InsertHistorys(historyOf(user, number)); }},
        {"paths", [=](Pennock &d) { return d.UpdateOrganizationHistoryInfo(user, pathsOf(user)); }},
        {"window", [=](Pennock &d) { return d.InsertPlayDeviceInfo(windowOf(user, number, "first")); }},
        {"window changed", [=](Pennock &d) { return d.UpdatePlayDeviceInfo(windowOf(user, number, "second")); }},
        {"split mode", [=](Pennock &d) { return d.UpdateSplitScreenMode(number, user); }},
        {"layouts", [=](Pennock &d) { return d.UpdateLayoutElementInfo(user, layouts); }},
        {"task", [=](Pennock &d) { return d.InsertTaskRecordDown(taskOf(user, 0)); }},
        {"task changed", [=](Pennock &d) { return d.UpdateTaskRecordDown(taskOf(user, number)); }},
        {"latitude", [=](Pennock &d) { return d.UpdateShowLatitudeStatus(false, user); }},
        {"stay", [=](Pennock &d) { return d.UpdateDeviceInfoStayStatus(true, user); }},
        {"pop-ups", [=](Pennock &d) { return d.UpdateAlarmPopStatus(false, user); }},
        {"feedback", [=](Pennock &d) { return d.UpdateFeedBackNavigationStatus(true, user); }},
        {"screenshots", [=](Pennock &d) { return d.UpdateScreenshotEntranceStatus(true, user); }},
        {"folders", [=](Pennock &d) { return d.UpdateScreenshotPathStatus("/pictures", "/films", user); }},
        {"total", [=](Pennock &d) { return d.UpdateShowDevTotal(number, user); }},
        {"reminder", [=](Pennock &d) { return d.UpdateSystemUpdateRemindStatus("2024.03.10"); }},
    };
}

std::vector<Write> deletionsOf(const QString &user, int number)
{
    return {
        {"user replaced", [=](Pennock &d) { return replaceUser(d, user); }},
        {"users gone", [=](Pennock &d) { return d.DeleteUserTable(); }},
        {"alarms gone", [=](Pennock &d) { return d.DeleteInvalideAlarmData(); }},
        {"history replaced", [=](Pennock &d) { return d.ReplaceHistorys(user, historyOf(user, number)); }},
        {"history gone", [=](Pennock &d) { return d.DeleteHistoryDataByUserId(user); }},
        {"window gone", [=](Pennock &d) { return d.DeletePlayDeviceInfo(number, user); }},
        {"window again", [=](Pennock &d) { return d.InsertPlayDeviceInfo(windowOf(user, number, "third")); }},
        {"windows gone", [=](Pennock &d) { return d.DeletePlayDeviceInfos(user); }},
        {"task gone", [=](Pennock &d) { return d.DeleteTaskRecordDown(user, "task"); }},
    };
}

void expectStored(Pennock &database, const QString &user, int number)
{
    _StruUserInfo row;
    EXPECT_TRUE(database.QueryUserInfobyUserName(user, row));
    EXPECT_EQ(textOf(row.pass_word), "secret of " + user);
    EXPECT_EQ(row.auto_login, number);

    EXPECT_EQ(alarmOf(database, user).alarm_type, number);

    std::vector<_StruHistoryInfo> history;
    EXPECT_TRUE(database.QueryAllHistory(user, history));
    EXPECT_EQ(history.size(), 3u);
    EXPECT_EQ(textOf(history.back().device_id), QString::number(number + 3));

    std::list<std::vector<QString>> paths;
    EXPECT_TRUE(database.QueryOrganizationHistoryInfo(user, paths));
    EXPECT_EQ(paths, pathsOf(user));

    std::vector<StruPlayDeviceInfo> windows;
    EXPECT_TRUE(database.QueryAllPlayDeviceInfos(user, windows));
    ASSERT_EQ(windows.size(), 1u);
    EXPECT_EQ(windows[0].windowIndex, number);
    EXPECT_EQ(windows[0].currentSplitMode, number);
    EXPECT_EQ(textOf(windows[0].deviceId), "second");

    std::vector<StruRecordDown> tasks;
    EXPECT_TRUE(database.QueryTaskRecordDown(user, tasks));
    ASSERT_EQ(tasks.size(), 1u);
    EXPECT_EQ(tasks[0].status, number);

    bool hasFeedback = false, hasScreenshots = false;
    std::int32_t total = 0;
    QString text, captures, records, reminder;
    EXPECT_TRUE(database.QueryLayoutElementInfo(user, text));
    EXPECT_TRUE(database.QueryFeedBackNavigationStatus(hasFeedback, user));
    EXPECT_TRUE(database.QueryScreenshotEntranceStatus(hasScreenshots, user));
    EXPECT_TRUE(database.QueryScreenshotPathStatus(captures, records, user));
    EXPECT_TRUE(database.QueryShowDevTotal(total, user));
    EXPECT_TRUE(database.QuerySystemUpdateRemindStatus(reminder));
    EXPECT_FALSE(database.QueryShowlatitude(user));
    EXPECT_TRUE(database.QueryDeviceInfoStayStatus(user));
    EXPECT_FALSE(database.QueryAlarmPopStatus(user));
    EXPECT_TRUE(hasFeedback && hasScreenshots);
    EXPECT_EQ(total, number);
    EXPECT_EQ(text + captures + records + reminder, layouts + "/pictures/films2024.03.10");
}
