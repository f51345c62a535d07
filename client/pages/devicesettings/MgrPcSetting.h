#pragma once

#include "restmgr/ManagerBase.h"

#include <Tervain/Singleton.h>

// Reads and changes the settings of a camera, one request after another.
class MgrPcSetting : public ManagerBase, public Base::CSingleton<MgrPcSetting>
{
    Q_OBJECT

public:
    ~MgrPcSetting() override { stop(); }
};
