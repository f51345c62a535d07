#pragma once

#include <Tervain/Singleton.h>

#include <QObject>

// The names of event types.
class JxEventName : public QObject, public Base::CSingleton<JxEventName>
{
    Q_OBJECT
};
