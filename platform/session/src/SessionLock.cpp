/*
 * Forwards the ActiveChanged signal of any of five desktops' screen savers as lockChanged; the
 * empty service and path match every sender.
 */
#include <PlatformSession/SessionLock.h>

#include "SessionBus.h"

#include <QDBusConnection>

SessionLock::SessionLock(QObject *parent) : QObject(parent)
{
    if (!hasSessionBus())
        return;
    for (const char *desktop : {"freedesktop", "gnome", "cinnamon", "mate", "xfce"})
        QDBusConnection::sessionBus().connect({}, {}, QString("org.%1.ScreenSaver").arg(desktop), "ActiveChanged", this,
                                              SIGNAL(lockChanged(bool)));
}
