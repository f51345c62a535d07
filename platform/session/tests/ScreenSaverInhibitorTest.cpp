#include <PlatformSession/ScreenSaverInhibitor.h>

#include <QDBusConnection>
#include <QProcess>
#include <QTest>

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

// The desktop's side of the interface.
class ScreenSaver : public QObject
{
    Q_OBJECT
    Q_CLASSINFO("D-Bus Interface", "org.freedesktop.ScreenSaver")

public:
    QList<uint> inhibitions;
    uint lastCookie = 0;

public slots:
    uint Inhibit(const QString &program, const QString &reason)
    {
        EXPECT_EQ(program, "Dorvik");
        EXPECT_FALSE(reason.isEmpty());
        inhibitions << ++lastCookie;
        return lastCookie;
    }
    void UnInhibit(uint cookie) { EXPECT_TRUE(inhibitions.removeOne(cookie)); }
};

class PrivateBus
{
public:
    PrivateBus()
    {
        m_daemon.start("dbus-daemon", {"--session", "--nofork", "--print-address"});
        if (m_daemon.waitForReadyRead())
            address = m_daemon.readLine().trimmed();
    }
    ~PrivateBus()
    {
        m_daemon.kill();
        m_daemon.waitForFinished();
    }

    QByteArray address;

private:
    QProcess m_daemon;
};

} // namespace

TEST(ScreenSaverInhibitor, HoldsOneInhibitionAtATime)
{
    const PrivateBus bus;
    ASSERT_FALSE(bus.address.isEmpty());
    qputenv("DBUS_SESSION_BUS_ADDRESS", bus.address);
    ScreenSaver screenSaver;
    QDBusConnection desktop = QDBusConnection::connectToBus(bus.address, "desktop");
    ASSERT_TRUE(desktop.registerObject("/org/freedesktop/ScreenSaver", &screenSaver, QDBusConnection::ExportAllSlots));
    ASSERT_TRUE(desktop.registerService("org.freedesktop.ScreenSaver"));

    ScreenSaverInhibitor inhibitor;
    inhibitor.setInhibited(true);
    inhibitor.setInhibited(true);
    EXPECT_TRUE(QTest::qWaitFor([&] { return !screenSaver.inhibitions.isEmpty(); }));
    inhibitor.setInhibited(false);
    EXPECT_TRUE(QTest::qWaitFor([&] { return screenSaver.inhibitions.isEmpty(); }));

    // Faster than the desktop responds.
    inhibitor.setInhibited(true);
    inhibitor.setInhibited(false);
    inhibitor.setInhibited(true);
    EXPECT_TRUE(QTest::qWaitFor([&] { return screenSaver.lastCookie == 3 && screenSaver.inhibitions.size() == 1; }));
    EXPECT_THAT(screenSaver.inhibitions, ElementsAre(3));

    QDBusConnection::disconnectFromBus("desktop");
    QDBusConnection::disconnectFromBus(QDBusConnection::sessionBus().name());
}

#include "ScreenSaverInhibitorTest.moc"
