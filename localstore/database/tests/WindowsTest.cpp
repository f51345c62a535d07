#include <Pennock/Pennock.h>
#include <Pennock/TextField.h>

#include "PlainSql.h"

#include <gtest/gtest.h>

namespace {

Pennock &database()
{
    return *Pennock::GetInstance();
}

StruPlayDeviceInfo window(int index, const char *user, const char *device = "device")
{
    StruPlayDeviceInfo window;
    window.windowIndex = index;
    setText(window.userId, user);
    setText(window.deviceId, device);
    return window;
}

std::vector<int> windowsOf(const QString &user)
{
    std::vector<StruPlayDeviceInfo> windows;
    const bool hasSome = database().QueryAllPlayDeviceInfos(user, windows);
    EXPECT_EQ(hasSome, !windows.empty());
    std::vector<int> indexes;
    for (const StruPlayDeviceInfo &window : windows)
        indexes.push_back(window.windowIndex);
    return indexes;
}

} // namespace

TEST(Windows, ShowOneDeviceEachToTheirUser)
{
    for (const int index : {5, 0, 2, 64})
        EXPECT_TRUE(database().InsertPlayDeviceInfo(window(index, "ann")));
    EXPECT_EQ(windowsOf("ann"), (std::vector<int>{0, 2, 5, 0})) << "there is no window 64";

    EXPECT_TRUE(database().InsertPlayDeviceInfo(window(2, "ben")));
    EXPECT_EQ(windowsOf("ann"), (std::vector<int>{0, 2, 5, 0})) << "each user has windows of their own";
    EXPECT_TRUE(database().DeletePlayDeviceInfo(2, "ann"));
    EXPECT_TRUE(database().DeletePlayDeviceInfo(5, "ann"));
    EXPECT_EQ(windowsOf("ann"), (std::vector<int>{0, 0}));
    EXPECT_TRUE(database().DeletePlayDeviceInfos("ann"));
    EXPECT_EQ(windowsOf("ann"), std::vector<int>());
    EXPECT_EQ(windowsOf("ben"), std::vector<int>{2});
}

TEST(Windows, ThatUsersOfAnEarlierVersionSharedAreKept)
{
    database().DeletePlayDeviceInfos("ann"); // opens the database
    const char *const rows = "insert into PlayDeviceInfo values (0, 'door', 'ben', 'branch', 1, 4, 2, -1),"
                             "(3, 'till', 'ann', 'branch', 1, 4, 2, -1)";
    runPlainSql(std::string("drop table PlayDeviceInfo; create table PlayDeviceInfo (windowIndex INTEGER NOT NULL, "
                            "deviceId TEXT NOT NULL, userId TEXT NOT NULL, brandId TEXT NOT NULL, productType INTEGER "
                            "NOT NULL, splitMode INTEGER NOT NULL, currentSplitMode INTEGER NOT NULL, IsAudioPlaying "
                            "INTEGER NOT NULL, CONSTRAINT PK_PlayDeviceInfo PRIMARY KEY (windowIndex));") +
                rows);
    for (int start = 0; start < 2; ++start) {
        database().CreatePlayDeviceInfoTable();
        EXPECT_EQ(runPlainSql("select * from PlayDeviceInfo order by windowIndex"),
                  (std::vector<std::string>{"0|door|ben|branch|1|4|2|-1", "3|till|ann|branch|1|4|2|-1"}));
    }
    EXPECT_TRUE(database().InsertPlayDeviceInfo(window(3, "ben")));
    EXPECT_EQ(windowsOf("ann"), std::vector<int>{3});
    EXPECT_EQ(windowsOf("ben"), (std::vector<int>{0, 3}));
}

TEST(Windows, ChangeOnlyForTheirUser)
{
    EXPECT_TRUE(database().InsertPlayDeviceInfo(window(1, "ann")) && database().InsertPlayDeviceInfo(window(2, "ben")));
    StruPlayDeviceInfo changed = window(1, "ann", "other");
    setText(changed.brandId, "branch");
    changed.productType = 7;
    changed.splitMode = 8;
    changed.currentSplitMode = 9;
    changed.IsAudioPlaying = 1;
    EXPECT_TRUE(database().UpdatePlayDeviceInfo(changed));
    changed.windowIndex = 2;
    EXPECT_TRUE(database().UpdatePlayDeviceInfo(changed));
    EXPECT_TRUE(database().UpdateSplitScreenMode(16, "ben") && database().UpdateSplitScreenMode(16, "nobody"));
    EXPECT_EQ(runPlainSql("select * from PlayDeviceInfo"),
              (std::vector<std::string>{"1|other|ann|branch|7|8|9|-1", "2|device|ben||0|-1|16|-1"}));
}

TEST(Windows, KeepTheLayoutsOfAUser)
{
    QString layouts = "kept";
    EXPECT_FALSE(database().QueryLayoutElementInfo("ann", layouts));
    EXPECT_EQ(layouts, "kept");
    for (const QString &stored : {QString(R"({"name":"Ann's \"wall\" 门"})"), QString()}) {
        EXPECT_TRUE(database().UpdateLayoutElementInfo("ann", stored));
        EXPECT_TRUE(database().QueryLayoutElementInfo("ann", layouts));
        EXPECT_EQ(layouts, stored);
    }
}
