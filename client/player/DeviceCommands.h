#pragma once

#include "streams/messages/MessageListeners.h"

struct Qv_DEVICE_INFO;

// Single commands for a camera of the own families. They need no player.
namespace qv {

// These return at once: 0 when the command is on its way, -1 when the client has no message stream. The camera's reply
// goes to the response listeners.
int Api_GetWifiList(const char *deviceId);
int Api_ConnectWifi(const char *deviceId, const char *bssid, const char *encryption, const char *ssid, const char *key);
int Api_FormatSDCard(const char *deviceId);
int Api_SendSubRequest96(const char *deviceId);
// `action`: 2 more, 1 less, 0 stops a continuous change.
int Api_FocusStep(const char *deviceId, int action, int value);
int Api_Focus(const char *deviceId, int action);
int Api_ZoomStep(const char *deviceId, int action, int value);
int Api_Zoom(const char *deviceId, int action);
int Api_ResetFocusZoom(const char *deviceId);

struct SDCARD_INFO
{
    std::int16_t writable = 0;
    std::int64_t freeSize = 0; // bytes
    std::int64_t totalSize = 0;
};

// Blocks for up to 15 s. 0; -1 with `info` zeroed; 258 for a null `info`.
int Api_GetSDCardInfo(const Qv_DEVICE_INFO *device, SDCARD_INFO *info);

// Registrations last until the player module is shut down. All return 0.
int SetFocusNotifyCallback(DevNotifyCallback callback, void *user);
int SetZoomNotifyCallback(DevNotifyCallback callback, void *user);
int SetNotifyReasonCallback(NotifyReasonCallback callback, void *user);
int SetSmbNotifyCallback(SmbNotifyCallback callback, void *user);
int AddXmppResponseListener(XmppResponseListener listener, void *user);
int AddDeviceActionListener(DeviceActionListener listener, void *user);
int AddDeviceEventListener(DeviceEventListener listener, void *user);
int AddWifiSwitchListener(WifiSwitchListener listener, void *user);

} // namespace qv
