#include <Gorrin/libGorrin.h>

#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QDir>
#include <QElapsedTimer>
#include <QFile>
#include <QProcess>
#include <QTimer>

using Gorrin::libGorrin;

TEST(libGorrin, HandlesEventsWhileItWaits)
{
    bool isHandled = false;
    QTimer::singleShot(0, [&isHandled] { isHandled = true; });

    QElapsedTimer clock;
    clock.start();
    libGorrin::qWait(50, 1);
    EXPECT_GE(clock.elapsed(), 50);
    EXPECT_TRUE(isHandled);
}

TEST(libGorrin, HashesTheLatin1BytesOfATextWithMd5)
{
    EXPECT_EQ(libGorrin::MD5("abc"), "900150983cd24fb0d6963f7d28e17f72");
    EXPECT_EQ(libGorrin::MD5("停"), libGorrin::MD5("?"));
}

TEST(libGorrin, EndsTheProcessesOfAProgram)
{
    // Other test runs on this machine have sleepers, too.
    const QString name = QString("Sleeper%1").arg(QCoreApplication::applicationPid());
    const QString program = QDir::homePath() + "/" + name;
    ASSERT_TRUE(QFile::copy("/bin/sleep", program));
    QProcess first;
    QProcess second;
    for (QProcess *process : {&first, &second}) {
        process->start(program, {"60"});
        ASSERT_TRUE(process->waitForStarted());
        // The environment, which says what session it belongs to, appears a moment later.
        QFile variables(QString("/proc/%1/environ").arg(process->processId()));
        while (variables.open(QIODevice::ReadOnly) && variables.readAll().isEmpty())
            variables.close();
    }

    libGorrin::killProcess(name + ".exe");
    for (QProcess *process : {&first, &second}) {
        EXPECT_TRUE(process->waitForFinished(5000));
        EXPECT_EQ(process->exitStatus(), QProcess::CrashExit);
    }
}
