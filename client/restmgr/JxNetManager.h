#pragma once

#include <Tervain/Singleton.h>

#include <QObject>

// The requests to the video platform and to the service of the second device family.
class JxNetManager : public QObject, public Base::CSingleton<JxNetManager>
{
    Q_OBJECT
};
