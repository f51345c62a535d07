#pragma once

#include <Tervain/Singleton.h>

#include <QObject>

// The record of every camera that the client has heard of, by device id.
class DeviceMgr : public QObject, public Base::CSingleton<DeviceMgr>
{
    Q_OBJECT
};
