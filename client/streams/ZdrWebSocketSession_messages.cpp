#include "streams/PlayerLog.h"
#include "streams/PlayerModuleConfig.h"
#include "streams/ZdrWebSocketSession.h"
#include "streams/messages/QvAppMessage.h"
#include "streams/messages/RelayedMessage.h"

using nlohmann::json;

namespace {

constexpr char innerMessageKey[] = "relayxmppmsg";
constexpr char unreadableMessage[] = "WebsocketCommenSessionCallBack,Parse SENDMESSAGE_RESPONSE fail";

json innerMessage(const json &envelope)
{
    return strictjson::parseObject(strictjson::text(envelope, innerMessageKey));
}

// Requests and store notifications must also name a device.
json parseEnvelopeWithDevice(const std::string &text)
{
    json envelope = strictjson::parseObject(text);
    strictjson::text(envelope, "deviceid");
    return envelope;
}

int eventCodeOf(int eventType)
{
    return eventType == 302 ? 1 : eventType == 303 ? 4 : 0;
}

} // namespace

int ZdrWebSocketSession::AddXmppResponseListener(XmppResponseListener listener, void *user)
{
    return responseListeners.add(listener, user);
}

int ZdrWebSocketSession::AddDeviceActionListener(DeviceActionListener listener, void *user)
{
    return deviceActionListeners.add(listener, user);
}

int ZdrWebSocketSession::AddDeviceEventListener(DeviceEventListener listener, void *user)
{
    return deviceEventListeners.add(listener, user);
}

int ZdrWebSocketSession::AddWifiSwitchListener(WifiSwitchListener listener, void *user)
{
    return wifiSwitchListeners.add(listener, user);
}

void ZdrWebSocketSession::WebsocketCommenSessionCallBack(char *json, void *user)
{
    auto *const session = static_cast<ZdrWebSocketSession *>(user);
    if (!session || !json)
        return;
    if (session->lastMessage == json) {
        PlayerLog::info("WebsocketCommenSessionCallBack", "WebsocketCommenSessionCallBack same as last message");
        return;
    }
    session->lastMessage = json;
    session->dispatch(json);
}

// The kind shows only in the names of the inner message's members, which is a string inside the envelope.
void ZdrWebSocketSession::dispatch(const std::string &text)
{
    const auto has = [&](const char *word) { return text.find(word) != std::string::npos; };
    if (!has(innerMessageKey))
        return;
    if (has("eventType"))
        HandleDeviceEventCallBack(text);
    else if (has("responseRequest") && has("responseSubRequest"))
        HandleXmppMsgCallBackResponse(text);
    else if (has("subRequest") && has("request"))
        HandleXmppMsgCallBackRequest(text);
    else if (has("action"))
        HandleDeviceActionCallBack(text);
    else
        HandleXmppDefaultCallBack(text);
}

void ZdrWebSocketSession::HandleDeviceEventCallBack(const std::string &text)
try {
    relayEventCallback.call(text.c_str());
    const json message = innerMessage(strictjson::parseObject(text));
    const int event = eventCodeOf(strictjson::integer(message, "eventType"));
    deviceEventListeners.call(strictjson::text(message, "deviceId").c_str(), event);
} catch (...) {
    // Other messages that merely contain the word end here, so this is not worth a log line.
}

void ZdrWebSocketSession::HandleDeviceActionCallBack(const std::string &text)
try {
    const json message = innerMessage(strictjson::parseObject(text));
    const auto action = deviceStateNames.find(strictjson::text(message, "action"));
    if (action != deviceStateNames.end())
        deviceActionListeners.call(strictjson::text(message, "deviceid").c_str(), action->second);
} catch (...) {
    // As for events.
}

void ZdrWebSocketSession::HandleXmppMsgCallBackResponse(const std::string &text)
try {
    ZdrRelayXmppMessage envelope;
    envelope.read(text);
    QvAppMessageReply reply;
    reply.read(envelope.relayxmppmsg);
    responseListeners.call(reply.response, envelope.deviceid.c_str(), envelope.relayxmppmsg.c_str(),
                           reply.responseRequest, reply.responseSubRequest, envelope.cmdId);
} catch (...) {
    PlayerLog::error("ZdrWebSocketSession::HandleXmppMsgCallBackResponse", unreadableMessage);
}

void ZdrWebSocketSession::HandleXmppMsgCallBackRequest(const std::string &text)
try {
    const json message = innerMessage(parseEnvelopeWithDevice(text));
    const json &content = message.at("msgContent");
    const int request = strictjson::integer(content, "request");
    strictjson::integer(content, "subRequest");
    if (request == appmessage::Notification)
        ProcessDevNotify(content);
} catch (...) {
    PlayerLog::error("ZdrWebSocketSession::HandleXmppMsgCallBackRequest", unreadableMessage);
}

void ZdrWebSocketSession::ProcessDevNotify(const json &content)
{
    const auto parameter = [&](const char *name) { return strictjson::integer(content.at("requestParams"), name); };
    const auto notifyLens = [&](const Listeners<DevNotifyCallback> &callback, const char *logText) {
        const int action = parameter("action"), value = parameter("value");
        if (callback.call(action, value))
            PlayerLog::info("ZdrWebSocketSession::ProcessDevNotify", logText, action, value);
    };
    switch (strictjson::integer(content, "subRequest")) {
    case appmessage::FocusStep:
        return notifyLens(focusNotifyCallback, "focus notify action {} value {}");
    case appmessage::ZoomStep:
        return notifyLens(zoomNotifyCallback, "room notify action {} value {}");
    case appmessage::NotifyReason:
        notifyReasonCallback.call(parameter("reason"));
    }
}

void ZdrWebSocketSession::HandleXmppDefaultCallBack(const std::string &text)
{
    constexpr char logName[] = "ZdrWebSocketSession::HandleXmppDefaultCallBack";
    ZdrSmbNotify notify;
    try {
        const std::string message = strictjson::text(parseEnvelopeWithDevice(text), innerMessageKey);
        notify.read(message);
        PlayerLog::debug(logName, "WEBXMPP_SMB_NOTIFY {}", message);
    } catch (...) {
        PlayerLog::error(logName, "WebsocketCommenSessionCallBack,Parse WEBXMPP_SMB_NOTIFY fail");
    }
    try {
        smbNotifyCallback.call(notify.code, notify.reason, notify.tokens, notify.userName, notify.type, notify.userId,
                               notify.extendInfo, notify.time);
    } catch (...) {
        PlayerLog::error(logName, "the store notification callback threw an exception");
    }
}

void ZdrWebSocketSession::HandleCameraWifiSwitchCallBack(const char *deviceId, const char *ssid, int)
try {
    wifiSwitchListeners.call(deviceId, ssid, 0);
} catch (...) {
    PlayerLog::error("ZdrWebSocketSession::HandleCameraWifiSwitchCallBack",
                     "HandleCameraWifiSwitchCallBack,Parse SENDMESSAGE_RESPONSE fail");
}
