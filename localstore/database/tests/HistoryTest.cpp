#include <Pennock/Pennock.h>
#include <Pennock/TextField.h>

#include "PlainSql.h"

#include <gtest/gtest.h>

namespace {

Pennock &database()
{
    return *Pennock::GetInstance();
}

_StruHistoryInfo entry(const char *user, const char *device, const char *time = "")
{
    _StruHistoryInfo entry;
    setText(entry.user_id, user);
    setText(entry.device_name, device);
    setText(entry.date_time, time);
    setText(entry.url, "share");
    return entry;
}

QStringList devicesOf(const QString &user)
{
    std::vector<_StruHistoryInfo> entries;
    const bool hasSome = database().QueryAllHistory(user, entries);
    EXPECT_EQ(hasSome, !entries.empty());
    QStringList devices;
    for (const _StruHistoryInfo &entry : entries) {
        devices << textOf(entry.device_name);
        EXPECT_EQ(textOf(entry.url), "share");
    }
    return devices;
}

} // namespace

TEST(History, IsReplacedForOneUser)
{
    EXPECT_TRUE(database().InsertHistorys({entry("ann", "old"), entry("ben", "his")}));
    EXPECT_TRUE(database().ReplaceHistorys("ann", {entry("ann", "Ann's"), entry("ann", "门"), entry("ann", "a")}));
    EXPECT_FALSE(database().InsertHistorys({}));
    EXPECT_EQ(devicesOf("ann"), (QStringList{"Ann's", "门", "a"}));
    EXPECT_EQ(devicesOf("ben"), (QStringList{"his"}));
}

TEST(History, IsStoredWholeOrNotAtAll)
{
    EXPECT_TRUE(database().InsertHistorys({entry("ann", "before")}));
    runPlainSql("create trigger refuse before insert on HistoryInfo when new.device_name = 'refused' "
                "begin select raise(abort, 'refused'); end");
    EXPECT_FALSE(database().InsertHistorys({entry("ann", "first"), entry("ann", "refused"), entry("ann", "last")}));
    EXPECT_TRUE(database().InsertHistorys({entry("ann", "after")}));
    EXPECT_FALSE(database().ReplaceHistorys("ann", {entry("ann", "first"), entry("ann", "refused")}));
    EXPECT_EQ(runPlainSql("select device_name from HistoryInfo"), (std::vector<std::string>{"before", "after"}));
}

TEST(History, LosesOldEntriesWhoseTimeIsKnown)
{
    EXPECT_TRUE(database().InsertHistorys({entry("ann", "without a time")}));
    EXPECT_FALSE(database().DeleteHistoryDataOver7Days());
    EXPECT_TRUE(database().InsertHistorys({entry("ann", "old", "2020-01-01 08:00:00"), entry("ann", "new", "2999")}));
    EXPECT_TRUE(database().DeleteHistoryDataOver7Days());
    EXPECT_EQ(devicesOf("ann"), (QStringList{"without a time", "new"}));
}

TEST(History, KeepsGroupsOfOrganisations)
{
    using Groups = std::list<std::vector<QString>>;
    const struct
    {
        Groups stored;
        const char *text;
        Groups read;
    } cases[] = {
        {{{"a", "b"}, {"c"}}, "org:a;b;org:c;", {{"a", "b"}, {"c"}}},
        {{{}, {"a"}}, "org:org:a;", {{"a"}}},
        {{{"", ""}}, "org:;;", {{}}},
        {{}, "", {}},
    };
    for (const auto &[stored, text, read] : cases) {
        EXPECT_TRUE(database().UpdateOrganizationHistoryInfo("ann", stored));
        EXPECT_EQ(runPlainSql("select user_id, org_history from OrganizationHistory")[0], std::string("ann|") + text);
        Groups groups = {{"before"}}, expected = groups;
        expected.insert(expected.end(), read.begin(), read.end());
        EXPECT_TRUE(database().QueryOrganizationHistoryInfo("ann", groups));
        EXPECT_EQ(groups, expected) << text;
    }
    Groups groups;
    EXPECT_FALSE(database().QueryOrganizationHistoryInfo("ben", groups));
}
