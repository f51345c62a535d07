/*
 * Tests what the client checks and reads at start: the network time, the computer's clock and the
 * log levels. The clock tests set an offset on a testbed service, or answer the time request
 * themselves, and learn from isClockRefused whether a warning came up. The log levels are read
 * from temporary files.
 */
#include "app/startup/LogLevels.h"
#include "app/startup/StartupChecks.h"
#include "app/startup/webTimeGetter.h"

#include <Testbed/Service.h>

#include <QApplication>
#include <QDateTime>
#include <QNetworkDatagram>
#include <QTemporaryFile>
#include <QThreadPool>
#include <QTimer>
#include <QUdpSocket>
#include <QWidget>

#include <gtest/gtest.h>

namespace {

// A modal warning holds up its caller, but timers still run meanwhile, so the timer below closes
// it and notes that it was there.
bool isClockRefused()
{
    bool isRefused = false;
    QTimer reader;
    reader.callOnTimeout([&] {
        if (QWidget *const warning = QApplication::activeModalWidget())
            isRefused = warning->close();
    });
    reader.start(5);
    CheckSystemTime();
    // The wait sleeps until an event comes. The 5 ms timer provides one, so the loop soon notices
    // that the pool has become idle.
    while (QThreadPool::globalInstance()->activeThreadCount() > 0)
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    // Delivers what the last task posted just before it ended.
    QCoreApplication::processEvents();
    return isRefused;
}

} // namespace

TEST(NetworkTime, IsRightInAnyTimeZoneAndAfter2036)
{
    setenv("TZ", "Asia/Singapore", 1);
    tzset();
    auto service = std::make_unique<testbed::Service>();
    // The last offset is 946,080,000 seconds, about 30 years ahead and so past 2036, when the
    // 32-bit seconds of NTP start again from 0.
    for (const qint64 offset : {0, -3600, 30 * 365 * 86400}) {
        service->setClockOffset(offset);
        EXPECT_NEAR(webTimeGetter().getWebTime(), QDateTime::currentSecsSinceEpoch() + offset, 5);
    }
    // With nobody to answer, the result is -1 and not a time.
    service.reset();
    EXPECT_EQ(webTimeGetter().getWebTime(), -1);
}

TEST(ClockCheck, WarnsFromAMinuteInEitherDirection)
{
    testbed::Service service;
    for (const auto &[offset, warns] : {std::pair{55, false}, {-55, false}, {65, true}, {-60, true}}) {
        service.setClockOffset(offset);
        EXPECT_EQ(isClockRefused(), warns) << offset;
    }
}

TEST(ClockCheck, WaitsForATimeServerFarAwayAndHoldsNobodyUp)
{
    QUdpSocket server;                                  // on this thread
    server.bind(QHostAddress(QHostAddress::LocalHost)); // the enumerator alone would be port 2
    // This runs only while isClockRefused processes events. If CheckSystemTime blocked the thread
    // until the answer came, none would be sent.
    QObject::connect(&server, &QUdpSocket::readyRead, [&] {
        const QNetworkDatagram request = server.receiveDatagram();
        QTimer::singleShot(1000, &server,
                           [&, request] { server.writeDatagram(request.makeReply(QByteArray(48, '\x7f'))); });
    });
    const testbed::Service service(
        QString(R"({"timeServer": {"host": "127.0.0.1", "port": %1}})").arg(server.localPort()).toStdString());
    EXPECT_TRUE(isClockRefused());
}

TEST(LogLevels, AreReadUpToTheFirstMistake)
{
    // The numbers are the player, TCP buffer and client levels, by default 0, 0 and 2. In the
    // second case the missing buffer level ends the reading, so the 4 behind it is ignored.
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
        // The levels are read through the file's name, so the text must have left this object's
        // buffer.
        file.flush();
        const LogLevels levels = LogLevels::read(file.fileName());
        EXPECT_EQ((std::vector{levels.PlayerLevel, levels.TcpBufferLevel, levels.DorvikClientLevel}), expected) << json;
    }
}
