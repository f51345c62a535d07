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

// A new family needs decisions in:
//   its service   OnlineStateQuery, DeviceStatusHelper, DeviceCompletion, MgrDevThumbnail
//   video         playerFamilyOf, PlayControllerFactory, PlayService (live address and recordings)
//   downloads     WgtRecordDown::createController
//   alarms        AlarmTypeCatalogue, AlarmTypeSupport
//   settings      SettingsLoad
//   menus         PopupDeviceFeature
// and in the functions below.

// These play through the player facade.
constexpr bool isOwnFamily(int family)
{
    return family == DEVICE_FACTORY_OWN || family == DEVICE_FACTORY_GB;
}

constexpr bool hasSettings(int family)
{
    return family == DEVICE_FACTORY_OWN || family == DEVICE_FACTORY_JX;
}

// The toolbar offers downloads only for our own cloud service.
constexpr bool canDownload(int family)
{
    return family == DEVICE_FACTORY_OWN || family == DEVICE_FACTORY_JX;
}

// No service is asked for the online state of these: it comes with their camera item.
constexpr bool isSensor(int family)
{
    return family == DEVICE_FACTORY_SMOKE_DETECTOR || family == DEVICE_FACTORY_EMERGENCY_BUTTON;
}
