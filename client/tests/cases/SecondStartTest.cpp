/*
 * Starts the real client executable while the test process itself plays the client that is already
 * running: first as a bare guard that is released, then as a SingleClient that receives the
 * request.
 */
#include <app/startup/SingleClient.h>

#include <Gorrin/RunGuard.h>
#include <Testbed/Service.h>

#include <QCoreApplication>
#include <QProcess>
#include <QSignalSpy>
#include <QTest>

#include <gtest/gtest.h>

// As when an operator closes the client and starts it again at once.
TEST(SecondStart, WaitsForAClientThatIsAboutToEnd)
{
    const testbed::Service service;
    Gorrin::RunGuard former("Orvane");
    ASSERT_TRUE(former.tryToRun());
    QProcess client;
    client.start(QCoreApplication::applicationDirPath() + "/../bin/Dorvik", QStringList());
    // Still running after a second means that it waits for the guard and has not given up.
    EXPECT_FALSE(client.waitForFinished(1000));
    former.release();
    // The test no longer holds the guard, so another holder can only be the new client.
    EXPECT_TRUE(QTest::qWaitFor([&] { return former.isAnotherRunning(); }, 20000));
    client.kill();
    client.waitForFinished();
}

TEST(SecondStart, AsksTheRunningClientForItsWindowAndEnds)
{
    SingleClient former;
    ASSERT_TRUE(former.start());
    const QSignalSpy requests(&former, &SingleClient::startedAgain);
    QProcess client;
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    environment.insert("LSAN_OPTIONS", "detect_leaks=0"); // Qt's platform plugins have some
    client.setProcessEnvironment(environment);
    client.start(QCoreApplication::applicationDirPath() + "/../bin/Dorvik", QStringList());
    // This wait keeps the event loop going, so that former can react; a blocking waitForFinished
    // would not.
    ASSERT_TRUE(QTest::qWaitFor([&] { return client.state() == QProcess::NotRunning; }, 30000));
    EXPECT_EQ(client.exitCode(), 0);
    EXPECT_EQ(requests.size(), 1);
    EXPECT_TRUE(client.readAllStandardError().contains("already running"));
}
