#include <PlatformSession/SessionLock.h>

#include <QDBusConnection>

SessionLock::SessionLock(QObject *parent) : QObject(parent)
{
    // Without an address the D-Bus library would start a bus of its own.
    if (!qEnvironmentVariableIsSet("DBUS_SESSION_BUS_ADDRESS"))
        return;
    for (const char *desktop : {"freedesktop", "gnome", "cinnamon", "mate", "xfce"})
        QDBusConnection::sessionBus().connect({}, {}, QString("org.%1.ScreenSaver").arg(desktop), "ActiveChanged", this,
                                              SIGNAL(lockChanged(bool)));
}
