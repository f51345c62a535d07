#pragma once

#include <Tervain/Singleton.h>

#include <QObject>

// Empty. The names of event types are in GlobalObj.
class JxEventName : public QObject, public Base::CSingleton<JxEventName>
{
    Q_OBJECT
};
