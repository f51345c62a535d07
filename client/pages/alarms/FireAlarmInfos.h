#pragma once

#include <Tervain/Singleton.h>

#include <QObject>

// The device alarms that the pop-ups show, newest first.
class FireAlarmInfos : public QObject, public Base::CSingleton<FireAlarmInfos>
{
    Q_OBJECT
};
