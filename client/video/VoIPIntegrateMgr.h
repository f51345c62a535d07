#pragma once

#include <Tervain/Singleton.h>

#include <QObject>

// The voice engine for calls and cloud broadcasts.
class VoIPIntegrateMgr : public QObject, public Base::CSingleton<VoIPIntegrateMgr>
{
    Q_OBJECT
};
