/*
 * Runs the client-lifetime program as a child process and compares everything that it prints from
 * the end of its main routine on with a fixed list, so that each change in the order of
 * destruction shows.
 */
#include <QCoreApplication>
#include <QProcess>

#include <gtest/gtest.h>

#include <iostream>

TEST(Singletons, AreDestroyedAfterMainInTheirOrder)
{
    qputenv("QT_QPA_PLATFORM", "minimal"); // the one that other tests use leaks its screen
    QProcess client;
    // Errors go straight to the output of the test, and standard output keeps only the lines that
    // are compared.
    client.setProcessChannelMode(QProcess::ForwardedErrorChannel);
    client.start(QCoreApplication::applicationDirPath() + "/client-lifetime", QStringList());
    ASSERT_TRUE(client.waitForFinished());
    EXPECT_EQ(client.exitStatus(), QProcess::NormalExit);
    EXPECT_EQ(client.exitCode(), 0);

    const std::string output = client.readAllStandardOutput().toStdString();
    std::cout << output;
    EXPECT_NE(output.find("qv::QvHostConfig was there before\n"), std::string::npos);
    // If the line is missing, find gives npos, at which substr would throw. The limit turns that
    // into an empty string and an ordinary failed comparison.
    EXPECT_EQ(output.substr(std::min(output.find("The main routine ends"), output.size())), R"(The main routine ends
Base::CCaptureDump is destroyed
VoIPIntegrateMgr is destroyed
FireAlarmInfos is destroyed
StoreMgr is destroyed
qv::QvHostConfig is destroyed
VideoPollManager is destroyed
Pennock is destroyed
QvGrpc is destroyed
SessionRenewal is destroyed
FaceManagerCenter is destroyed
JxPermissionsManager is destroyed
JxNetManager is destroyed
DeviceMgr is destroyed
JxHttpData is destroyed
MgrPcSetting is destroyed
VideoManager is destroyed
JxEventName is destroyed
QvCore is destroyed
GlobalObj is destroyed
QvDataCore is destroyed
The constants are still there
)");
}
