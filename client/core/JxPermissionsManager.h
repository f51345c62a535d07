#pragma once

#include <Tervain/Singleton.h>

#include <QObject>

// What the signed-in user may do.
class JxPermissionsManager : public QObject, public Base::CSingleton<JxPermissionsManager>
{
    Q_OBJECT
};
