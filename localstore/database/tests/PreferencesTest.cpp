#include <Pennock/Pennock.h>

#include "PlainSql.h"

#include <gtest/gtest.h>

#include <filesystem>

namespace fs = std::filesystem;

namespace {

Pennock &database()
{
    return *Pennock::GetInstance();
}

// What each query says about a user, in the order of the tables below.
std::vector<bool> answersFor(const QString &user)
{
    bool hasFeedback = true, hasScreenshots = true;
    QString captures = "kept", records = "kept", reminder = "kept";
    std::int32_t total = 5;
    const std::vector<bool> answers = {database().QueryShowlatitude(user),
                                       database().QueryDeviceInfoStayStatus(user),
                                       database().QueryAlarmPopStatus(user),
                                       database().QueryFeedBackNavigationStatus(hasFeedback, user),
                                       database().QueryScreenshotEntranceStatus(hasScreenshots, user),
                                       database().QueryScreenshotPathStatus(captures, records, user),
                                       database().QueryShowDevTotal(total, user),
                                       database().QuerySystemUpdateRemindStatus(reminder)};
    EXPECT_TRUE(hasFeedback && hasScreenshots);
    EXPECT_EQ(captures + records + reminder, "keptkeptkept");
    EXPECT_EQ(total, 5);
    return answers;
}

} // namespace

TEST(Preferences, HaveDefaults)
{
    EXPECT_EQ(answersFor("ann"), (std::vector<bool>{true, false, true, true, true, false, false, true}));
    EXPECT_EQ(answersFor(""), (std::vector<bool>{true, false, true, false, false, false, false, true}));

    for (const std::string table :
         {"ShowLatitudeTable", "DeviceInfoStayStatusTable", "AlarmPopStatusTable", "FeedBackNavigationTable",
          "ScreenshotEntranceTable", "ScreenshotPathTable", "ShowDevTotalTable", "SystemUpdateRemindTable"})
        runPlainSql("drop table " + table + "; create table " + table + " (unknown_column)"); // queries now fail
    EXPECT_EQ(answersFor("ann"), (std::vector<bool>{true, false, true, false, false, false, false, false}));
}

TEST(Preferences, HaveDefaultsWithoutADatabase)
{
    fs::create_directory(databaseFile()); // a folder blocks the file's path
    EXPECT_FALSE(database().isOpenDB());
    EXPECT_EQ(answersFor("ann"), (std::vector<bool>{true, false, true, true, true, false, false, true}));
    EXPECT_FALSE(database().UpdateShowDevTotal(1, "ann"));

    fs::remove(databaseFile());
    EXPECT_TRUE(database().isOpenDB()) << "it can be opened later, too";
}

TEST(Preferences, KeepOneValueForEachUser)
{
    const QString ann = "Ann's 门";
    for (const bool value : {true, false, true}) {
        EXPECT_TRUE(database().UpdateShowLatitudeStatus(value, ann) && database().UpdateAlarmPopStatus(value, ann) &&
                    database().UpdateDeviceInfoStayStatus(value, ann) &&
                    database().UpdateFeedBackNavigationStatus(value, ann) &&
                    database().UpdateScreenshotEntranceStatus(value, ann));
        bool hasFeedback = !value, hasScreenshots = !value;
        EXPECT_TRUE(database().QueryFeedBackNavigationStatus(hasFeedback, ann));
        EXPECT_TRUE(database().QueryScreenshotEntranceStatus(hasScreenshots, ann));
        EXPECT_EQ((std::vector<bool>{database().QueryShowlatitude(ann), database().QueryAlarmPopStatus(ann),
                                     database().QueryDeviceInfoStayStatus(ann), hasFeedback, hasScreenshots}),
                  std::vector<bool>(5, value));
    }
    EXPECT_EQ(runPlainSql("select * from ShowLatitudeTable"), std::vector<std::string>{"Ann's 门|1"});
    EXPECT_TRUE(database().QueryShowlatitude("ben"));
}

TEST(Preferences, MayBeNewerThanTheDatabase)
{
    constexpr UserSwitch fresh{"FreshTable", "status", true};
    EXPECT_TRUE(database().QuerySwitch(fresh, "ann"));
    EXPECT_TRUE(database().UpdateSwitch(fresh, false, "ann"));
    EXPECT_FALSE(database().QuerySwitch(fresh, "ann"));
    EXPECT_TRUE(database().QuerySwitch(fresh, "ben"));

    runPlainSql("drop table FreshTable");
    EXPECT_TRUE(database().UpdateSwitch(fresh, false, "ann"));
    EXPECT_FALSE(database().QuerySwitch(fresh, "ann"));
}

TEST(Preferences, RememberTheLastReminder)
{
    QString time;
    for (const char *stored : {"2024.03.10", "2024.03.12", "2024.03.11"}) {
        EXPECT_TRUE(database().UpdateSystemUpdateRemindStatus(stored));
        EXPECT_TRUE(database().QuerySystemUpdateRemindStatus(time));
        EXPECT_EQ(time, stored);
    }
}
