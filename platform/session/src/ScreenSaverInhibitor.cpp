/*
 * Asks the desktop's screen saver over D-Bus to hold off, and withdraws that later. The pending
 * Inhibit call is kept meanwhile, because its response carries the cookie that UnInhibit needs.
 */
#include <PlatformSession/ScreenSaverInhibitor.h>

#include "SessionBus.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusPendingCallWatcher>
#include <QDBusPendingReply>

namespace {

QDBusPendingCall callScreenSaver(const char *method, const QVariantList &arguments)
{
    QDBusMessage message = QDBusMessage::createMethodCall("org.freedesktop.ScreenSaver", "/org/freedesktop/ScreenSaver",
                                                          "org.freedesktop.ScreenSaver", method);
    message.setArguments(arguments);
    return QDBusConnection::sessionBus().asyncCall(message);
}

} // namespace

ScreenSaverInhibitor::ScreenSaverInhibitor(QObject *parent) : QObject(parent) {}

ScreenSaverInhibitor::~ScreenSaverInhibitor() = default;

void ScreenSaverInhibitor::setInhibited(bool isInhibited)
{
    // Repeating the current state changes nothing, so a pending call and its cookie are not
    // overwritten.
    if (isInhibited == bool(m_inhibition) || !hasSessionBus())
        return;
    if (isInhibited) {
        m_inhibition = std::make_unique<QDBusPendingCall>(callScreenSaver("Inhibit", {"Dorvik", "Video is playing"}));
        return;
    }
    // The desktop may not have responded yet.
    auto *response = new QDBusPendingCallWatcher(*m_inhibition, this);
    // The watcher has its own copy of the call, so a new inhibition can begin before the old
    // response arrives.
    m_inhibition.reset();
    connect(response, &QDBusPendingCallWatcher::finished, this, [response] {
        // After an error there is no cookie, and nothing to withdraw.
        const QDBusPendingReply<uint> cookie = *response;
        if (cookie.isValid())
            callScreenSaver("UnInhibit", {cookie.value()});
        response->deleteLater();
    });
}
