#pragma once

#include <Tervain/Singleton.h>

#include <QObject>

// Reads and changes the settings of a camera, one request after another.
class MgrPcSetting : public QObject, public Base::CSingleton<MgrPcSetting>
{
    Q_OBJECT
};
