/*
 * Tests how alarms are inserted, filtered, changed and deleted, partly through the queries of
 * Pennock and partly by reading the table with plain SQL. The expected ids count from 1 in the
 * order of insertion, so each test needs an empty table at its start.
 */
#include <Pennock/Pennock.h>
#include <Pennock/TextField.h>

#include "PlainSql.h"

#include <gtest/gtest.h>

namespace {

Pennock &database()
{
    return *Pennock::GetInstance();
}

_StruAlarmMsgInfo alarm(int type, const char *user, const char *start, const char *device = "")
{
    _StruAlarmMsgInfo alarm;
    alarm.alarm_type = type;
    setText(alarm.user_id, user);
    setText(alarm.start_datetime, start);
    setText(alarm.device_id, device);
    return alarm;
}

// Takes a copy, so that the temporary that alarm() returns can be passed on as a variable.
bool insert(_StruAlarmMsgInfo alarm)
{
    return database().InsertAlarmInfo(alarm);
}

} // namespace

TEST(Alarms, AreFoundByUserTimeAndType)
{
    const char *early = "2030-01-01 08:00:00", *middle = "2030-01-01 09:00:00", *late = "2030-01-01 10:00:00";
    // Gives ids 1 to 3 at the early time, 4 to 6 at the middle and 7 to 9 at the late one. Within
    // each three come ann with type 1, ann with type 3 and ben with type 3; && keeps that order.
    for (const char *start : {early, middle, late})
        EXPECT_TRUE(insert(alarm(1, "ann", start)) && insert(alarm(3, "ann", start)) && insert(alarm(3, "ben", start)));

    // Type 0 matches every type. The limit "3" sorts after all times that start with "2", so it
    // leaves the end open. The user with a quote in the name would match ann if the text became
    // part of the SQL.
    const struct
    {
        int type;
        const char *user, *after, *before;
        std::vector<int> ids;
    } cases[] = {
        {0, "ann", early, late, {4, 5}}, // the limits themselves are outside
        {3, "ann", "", "3", {2, 5, 8}},  {3, "ben", early, "3", {6, 9}},
        {2, "ann", "", "3", {}},         {0, "ann' or '1", "", "3", {}},
    };
    for (const auto &[type, user, after, before, ids] : cases) {
        _StruQueryAlarmInfo filter;
        filter.alarm_type = type;
        setText(filter.user_id, user);
        setText(filter.start_time, after);
        setText(filter.end_time, before);
        // Starts with one element to show that the query appends: the found alarms are expected
        // from index 1 on.
        std::vector<_StruAlarmMsgInfo> found(1);
        EXPECT_EQ(database().QueryAlarmInfo(filter, found), !ids.empty());
        std::vector<int> foundIds;
        for (std::size_t i = 1; i < found.size(); ++i)
            foundIds.push_back(found[i].id);
        EXPECT_EQ(foundIds, ids) << user << " " << type << " after " << after;
    }
}

TEST(Alarms, ChangeInEveryColumn)
{
    // Two equal rows, so that the check below shows that only the one with the given id changes.
    EXPECT_TRUE(insert(alarm(1, "ann", "2030-01-01 08:00:00")) && insert(alarm(1, "ann", "2030-01-01 08:00:00")));
    _StruAlarmMsgInfo changed = alarm(2, "ben", "2030-02-02 08:00:00", "device");
    changed.id = 2;
    changed.hasService = 1;
    setText(changed.event_id, "event");
    setText(changed.device_name, "Door 门");
    setText(changed.end_datetime, "2030-02-02 08:00:30");
    setText(changed.url, "https://localhost/a?b='c'");
    EXPECT_TRUE(database().UpdateAlarmInfo(changed));
    EXPECT_EQ(runPlainSql("select * from AlarmMessage"),
              (std::vector<std::string>{"1|1|0|ann||||2030-01-01 08:00:00||",
                                        "2|2|1|ben|event|Door 门|device|2030-02-02 08:00:00|2030-02-02 08:00:30|"
                                        "https://localhost/a?b='c'"}));
    changed.id = 3;
    EXPECT_TRUE(database().UpdateAlarmInfo(changed)) << "there is none, which is no failure";
}

TEST(Alarms, GoAfterSevenDays)
{
    // The quotes inside close one modifier and open the next: '-7 days', '-1 minutes'. The rows
    // are thus a minute over the limit, a minute under it, and new; the last two must stay.
    for (const char *age : {"-7 days', '-1 minutes", "-7 days', '+1 minutes", "-0 days"}) {
        const auto start = runPlainSql(std::string("select datetime('now', 'localtime', '") + age + "')");
        EXPECT_TRUE(insert(alarm(1, "ann", start[0].c_str())));
    }
    EXPECT_TRUE(database().DeleteAlarmInfoOver7Days());
    EXPECT_EQ(runPlainSql("select id from AlarmMessage"), (std::vector<std::string>{"2", "3"}));
}

TEST(Alarms, OfUnknownDevicesCanBeRemoved)
{
    // The two that stay have further characters after the five letters, whose case may differ. The
    // bare five letters, another id and an empty one go.
    for (const char *device : {"xxxxS1", "XXXXS_AB", "xxxxS", "other", ""})
        EXPECT_TRUE(insert(alarm(1, "ann", "2030-01-01 08:00:00", device)));
    EXPECT_TRUE(database().DeleteInvalideAlarmData());
    EXPECT_EQ(runPlainSql("select device_id from AlarmMessage"), (std::vector<std::string>{"xxxxS1", "XXXXS_AB"}));
}
