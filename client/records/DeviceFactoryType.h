#pragma once

#include <QMetaType>

// The family of a device: the "type" of the organisation service's camera items. It decides which service knows the
// device's state and which player shows it. The service may send numbers that have no name here.
enum _DEVICE_FACTORY_TYPE : int {
    DEVICE_FACTORY_UNSET = -1,
    DEVICE_FACTORY_OWN = 0,            // cameras of our own cloud service
    DEVICE_FACTORY_GB = 1,             // national-standard cameras, behind a gateway
    DEVICE_FACTORY_CRESK = 2,          // second device family, on its partner platform
    DEVICE_FACTORY_JX = 3,             // second device family, with a device service in each region
    DEVICE_FACTORY_SMOKE_DETECTOR = 4, // sensors have no video
    DEVICE_FACTORY_EMERGENCY_BUTTON = 5
};
Q_DECLARE_METATYPE(_DEVICE_FACTORY_TYPE)

// These play through the player facade.
constexpr bool isOwnFamily(int type)
{
    return type == DEVICE_FACTORY_OWN || type == DEVICE_FACTORY_GB;
}

// No service is asked for the online state of these: it comes with their camera item.
constexpr bool isSensor(int type)
{
    return type == DEVICE_FACTORY_SMOKE_DETECTOR || type == DEVICE_FACTORY_EMERGENCY_BUTTON;
}
