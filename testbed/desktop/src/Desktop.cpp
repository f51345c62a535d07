/*
 * Runs a private dbus-daemon and answers screen saver calls on it, recording who inhibits the
 * screen saver and which cookies are still open.
 */
#include <TestDesktop/Desktop.h>

#include <QDBusConnection>

#include <stdexcept>

namespace testbed {

namespace {

const QString connectionName = "desktop";

} // namespace

Desktop::Desktop()
{
    // With --nofork the daemon stays the direct child of m_bus, so the destructor's kill() reaches
    // it.
    m_bus.start("dbus-daemon", {"--session", "--nofork", "--print-address"});
    if (!m_bus.waitForReadyRead())
        throw std::runtime_error("dbus-daemon does not start");
    const QByteArray address = m_bus.readLine().trimmed();
    // QDBusConnection::sessionBus() reads this variable when it first connects.
    qputenv("DBUS_SESSION_BUS_ADDRESS", address);
    QDBusConnection connection = QDBusConnection::connectToBus(address, connectionName);
    if (!connection.registerObject("/org/freedesktop/ScreenSaver", this, QDBusConnection::ExportAllSlots) ||
        !connection.registerService("org.freedesktop.ScreenSaver"))
        throw std::runtime_error("the session bus refuses the desktop");
}

Desktop::~Desktop()
{
    QDBusConnection::disconnectFromBus(connectionName);
    QDBusConnection::disconnectFromBus(QDBusConnection::sessionBus().name());
    m_bus.kill();
    m_bus.waitForFinished();
}

uint Desktop::Inhibit(const QString &program, const QString &reason)
{
    lastProgram = program;
    lastReason = reason;
    // Incremented before use, so the first cookie is 1.
    inhibitions << ++lastCookie;
    return lastCookie;
}

void Desktop::UnInhibit(uint cookie)
{
    inhibitions.removeOne(cookie);
}

} // namespace testbed
