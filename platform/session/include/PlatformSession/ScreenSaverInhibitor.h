#pragma once

#include <PlatformSession/Export.h>

#include <QObject>

#include <memory>

class QDBusPendingCall;

// Keeps the desktop from turning the screen off and locking the session. Does nothing without a session bus. The
// desktop also ends the inhibition when the process ends.
class PLATFORMSESSION_API ScreenSaverInhibitor : public QObject
{
public:
    explicit ScreenSaverInhibitor(QObject *parent = nullptr);
    ~ScreenSaverInhibitor() override;

    void setInhibited(bool isInhibited);

private:
    std::unique_ptr<QDBusPendingCall> m_inhibition; // its response identifies the inhibition; null without one
};
