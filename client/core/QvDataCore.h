#pragma once

#include <Tervain/Singleton.h>
#include <Wexholm/Context.h>

#include <QObject>

// The data of the session, and a queue of commands that it works off in the background.
class QvDataCore : public QObject, public Base::CSingleton<QvDataCore>, public Context<QVariantMap>
{
    Q_OBJECT

public:
    ~QvDataCore() override { StopNotify(); }
};
