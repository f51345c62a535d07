#pragma once

#include <PlatformSession/Export.h>

#include <QObject>

// Reports when the desktop's screen saver covers the session and when it leaves. Silent without a session bus.
class PLATFORMSESSION_API SessionLock : public QObject
{
    Q_OBJECT

public:
    explicit SessionLock(QObject *parent = nullptr);

signals:
    void lockChanged(bool isLocked);
};
