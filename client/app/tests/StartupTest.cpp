#include "app/startup/LogLevels.h"
#include "app/startup/StartupChecks.h"
#include "app/startup/webTimeGetter.h"

#include <Testbed/Service.h>

#include <QApplication>
#include <QDateTime>
#include <QTemporaryFile>
#include <QTimer>
#include <QWidget>

#include <gtest/gtest.h>

TEST(NetworkTime, IsRightInAnyTimeZoneAndAfter2036)
{
    setenv("TZ", "Asia/Singapore", 1);
    tzset();
    auto service = std::make_unique<testbed::Service>();
    for (const qint64 offset : {0, -3600, 30 * 365 * 86400}) {
        service->setClockOffset(offset);
        EXPECT_NEAR(webTimeGetter().getWebTime(), QDateTime::currentSecsSinceEpoch() + offset, 5);
    }
    service.reset();
    EXPECT_EQ(webTimeGetter().getWebTime(), -1);
}

TEST(ClockCheck, WarnsFromAMinuteInEitherDirection)
{
    testbed::Service service;
    for (const auto &[offset, warns] : {std::pair{55, false}, {-55, false}, {65, true}, {-60, true}}) {
        service.setClockOffset(offset);
        bool warned = false;
        QObject context;
        QTimer::singleShot(0, &context, [&] { warned = QApplication::activeModalWidget()->close(); });
        CheckSystemTime();
        EXPECT_EQ(warned, warns) << offset;
    }
}

TEST(LogLevels, AreReadUpToTheFirstMistake)
{
    const std::pair<const char *, std::vector<int>> cases[] = {
        {R"({"PlayerLevel":1,"TcpBufferLevel":3,"DorvikClientLevel":4})", {1, 3, 4}},
        {R"({"PlayerLevel":1,"DorvikClientLevel":4})", {1, 0, 2}},
        {R"({"PlayerLevel":1.5,"TcpBufferLevel":3})", {0, 0, 2}},
        {"not JSON", {0, 0, 2}},
    };
    for (const auto &[json, expected] : cases) {
        QTemporaryFile file;
        ASSERT_TRUE(file.open());
        file.write(json);
        file.flush();
        const LogLevels levels = LogLevels::read(file.fileName());
        EXPECT_EQ((std::vector{levels.PlayerLevel, levels.TcpBufferLevel, levels.DorvikClientLevel}), expected) << json;
    }
}
