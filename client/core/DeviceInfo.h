#pragma once

#include "restmgr/tools/SharedText.h"

#include <QObject>

// What the client knows of a camera.
class DeviceInfo : public QObject
{
    Q_OBJECT

public:
    // Of the device service in the camera's region: its address, and the token for it.
    SharedText dcsUrl;
    SharedText jwtoken;
};
