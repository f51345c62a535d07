#pragma once

#include <Tervain/Singleton.h>

#include <QObject>

// The record of every branch that the client has heard of, by branch id.
class StoreMgr : public QObject, public Base::CSingleton<StoreMgr>
{
    Q_OBJECT
};
