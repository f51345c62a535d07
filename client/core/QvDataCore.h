#pragma once

#include <Tervain/Singleton.h>
#include <Wexholm/Context.h>

#include <QObject>

#include <atomic>

// The data of the session, and a queue of commands that it works off in the background.
class QvDataCore : public QObject, public Base::CSingleton<QvDataCore>, public Context<QVariantMap>
{
    Q_OBJECT

public:
    ~QvDataCore() override { StopNotify(); }

    // The time that the last sign-in at the organisation service told, in milliseconds since 1970.
    std::atomic<qint64> m_loginTimestamp{0};
};
