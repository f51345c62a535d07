#pragma once

#include "streams/ZdrSessionParam.h"
#include "streams/messages/MessageListeners.h"

#include <nlohmann/json_fwd.hpp>

#include <QThreadPool>

#include <atomic>
#include <memory>

class RelayLookup;

namespace KESH {
struct _TCPBufferConnectParam;
}

// The client's one message stream to the service. It carries commands to cameras, and hands their replies and
// notifications to the registered listeners. Any thread may call it, but a listener must not connect or disconnect it.
// Without a stream nothing is sent.
class ZdrWebSocketSession
{
public:
    ZdrWebSocketSession();
    ~ZdrWebSocketSession();

    // Always returns 0. Listeners outlast a disconnection.
    int connect(const ZdrSessionParam &param);
    void disconnect();

    // For national-standard devices. They wait briefly until the message is written.
    void sendStartPlayMessage(const std::string &deviceId);
    void sendPtzMessageWithGbDevice(const std::string &deviceId, int command, int speed);
    void sendScaleMessageWithGbDevice(const std::string &deviceId, float scale);
    void sendPauseMessageWithGbDevice(const std::string &deviceId);
    void sendResumeMessageWithGbDevice(const std::string &deviceId);

    // `kind` is a QvPtzKind. Returns 0 for a national-standard device, else as sendXmppMessage.
    int sendPtzMessage(const std::string &deviceId, int isGbDevice, int kind, int value, const std::string &extra);

    // Relays an app message and waits until it is written, at most `timeoutMs`. 1, or 0 without a stream.
    int sendXmppMessage(const std::string &deviceId, const std::string &message, int timeoutMs);
    // The same without waiting. Messages leave in the order of the calls.
    int postXmppMessage(const std::string &deviceId, const std::string &message, int timeoutMs);

    // These return the new number of listeners.
    int AddXmppResponseListener(XmppResponseListener listener, void *user);
    int AddDeviceActionListener(DeviceActionListener listener, void *user);
    int AddDeviceEventListener(DeviceEventListener listener, void *user);
    int AddWifiSwitchListener(WifiSwitchListener listener, void *user);

    // These replace the previous callback.
    void SetRelayEventCallback(RelayEventCallback callback, void *user) { relayEventCallback.set(callback, user); }
    void SetSmbNotifyCallback(SmbNotifyCallback callback, void *user) { smbNotifyCallback.set(callback, user); }
    void SetNotifyReasonCallback(NotifyReasonCallback callback, void *user)
    {
        notifyReasonCallback.set(callback, user);
    }
    void SetZoomNotifyCallback(DevNotifyCallback callback, void *user) { zoomNotifyCallback.set(callback, user); }
    void SetFocusNotifyCallback(DevNotifyCallback callback, void *user) { focusNotifyCallback.set(callback, user); }

    void HandleCameraWifiSwitchCallBack(const char *deviceId, const char *ssid, int = 0);

    // The stream's common callback; `user` is the session.
    static void WebsocketCommenSessionCallBack(char *json, void *user);

    // Fills a zeroed block. False when a value does not fit its field.
    static bool BuildConnectBlock(KESH::_TCPBufferConnectParam *block, const ZdrSessionParam *param);

private:
    static void InternalCallBack(int type, char *json, void *user);
    static void TypeCallBack(int, int, void *, unsigned char *, void *) {}

    void sendGbMessage(const std::string &operation, const std::string &text);

    void dispatch(const std::string &text);
    void HandleDeviceEventCallBack(const std::string &text);
    void HandleXmppMsgCallBackResponse(const std::string &text);
    void HandleXmppMsgCallBackRequest(const std::string &text);
    void ProcessDevNotify(const nlohmann::json &content);
    void HandleDeviceActionCallBack(const std::string &text);
    void HandleXmppDefaultCallBack(const std::string &text);

    std::recursive_mutex m_streamMutex; // serialises connecting and disconnecting; callbacks never take it
    std::atomic<void *> streamHandle{nullptr};
    std::shared_ptr<RelayLookup> m_lookup; // changes only while the stream has no callbacks
    QThreadPool m_sender;                  // one thread, for posted messages
    std::string lastMessage;               // used by the stream's thread only

    Listeners<XmppResponseListener> responseListeners;
    Listeners<DeviceActionListener> deviceActionListeners;
    Listeners<DeviceEventListener> deviceEventListeners;
    Listeners<WifiSwitchListener> wifiSwitchListeners;
    Listeners<RelayEventCallback> relayEventCallback;
    Listeners<NotifyReasonCallback> notifyReasonCallback;
    Listeners<SmbNotifyCallback> smbNotifyCallback;
    Listeners<DevNotifyCallback> zoomNotifyCallback;
    Listeners<DevNotifyCallback> focusNotifyCallback;
};
