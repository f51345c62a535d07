#include "player/DeviceCommands.h"

#include "streams/ZdrSessionManager.h"
#include "streams/ZdrTcpbufferSession.h"
#include "streams/ZdrWebSocketSession.h"
#include "streams/messages/QvAppMessage.h"

using namespace appmessage;

namespace qv {

namespace {

constexpr int commandTimeoutMs = 5000;
constexpr int invalidParameter = 258;

WebSocketSessionPtr webSocket()
{
    return GetSessionManager()->GetWebSocketSession();
}

int post(const char *deviceId, const std::string &message)
{
    return webSocket()->postXmppMessage(deviceId, message, commandTimeoutMs) ? 0 : -1;
}

} // namespace

int Api_GetWifiList(const char *deviceId)
{
    return post(deviceId, BuildAppMessage(Query, WifiList));
}

int Api_ConnectWifi(const char *deviceId, const char *bssid, const char *encryption, const char *ssid, const char *key)
{
    const int result = post(deviceId, BuildAppMessageWifi(bssid, encryption, ssid, key));
    if (result == 0)
        webSocket()->HandleCameraWifiSwitchCallBack(deviceId, ssid);
    return result;
}

int Api_FormatSDCard(const char *deviceId)
{
    return post(deviceId, BuildAppMessage(Command, FormatCard));
}

int Api_SendSubRequest96(const char *deviceId)
{
    return post(deviceId, BuildAppMessageValue96(0));
}

int Api_FocusStep(const char *deviceId, int action, int value)
{
    return post(deviceId, BuildAppMessageValueAction(FocusStep, action, value));
}

int Api_Focus(const char *deviceId, int action)
{
    return post(deviceId, BuildAppMessageAction(Focus, action));
}

int Api_ZoomStep(const char *deviceId, int action, int value)
{
    return post(deviceId, BuildAppMessageValueAction(ZoomStep, action, value));
}

int Api_Zoom(const char *deviceId, int action)
{
    return post(deviceId, BuildAppMessageAction(Zoom, action));
}

int Api_ResetFocusZoom(const char *deviceId)
{
    return post(deviceId, BuildAppMessage(Command, ResetFocusZoom));
}

int Api_GetSDCardInfo(const Qv_DEVICE_INFO *device, SDCARD_INFO *info)
{
    if (!info)
        return invalidParameter;
    KESH::SDCardInfo_t card{};
    const int result = GetSessionManager()->GetSession(device)->getSdCardInfo(&card);
    *info = {static_cast<std::int16_t>(card.bwriting), card.freesize, card.totalsize};
    return result;
}

int SetFocusNotifyCallback(DevNotifyCallback callback, void *user)
{
    webSocket()->SetFocusNotifyCallback(callback, user);
    return 0;
}

int SetZoomNotifyCallback(DevNotifyCallback callback, void *user)
{
    webSocket()->SetZoomNotifyCallback(callback, user);
    return 0;
}

int SetNotifyReasonCallback(NotifyReasonCallback callback, void *user)
{
    webSocket()->SetNotifyReasonCallback(callback, user);
    return 0;
}

int SetSmbNotifyCallback(SmbNotifyCallback callback, void *user)
{
    webSocket()->SetSmbNotifyCallback(callback, user);
    return 0;
}

int AddXmppResponseListener(XmppResponseListener listener, void *user)
{
    webSocket()->AddXmppResponseListener(listener, user);
    return 0;
}

int AddDeviceActionListener(DeviceActionListener listener, void *user)
{
    webSocket()->AddDeviceActionListener(listener, user);
    return 0;
}

int AddDeviceEventListener(DeviceEventListener listener, void *user)
{
    webSocket()->AddDeviceEventListener(listener, user);
    return 0;
}

int AddWifiSwitchListener(WifiSwitchListener listener, void *user)
{
    webSocket()->AddWifiSwitchListener(listener, user);
    return 0;
}

} // namespace qv
