#include "streams/ZdrWebSocketSession.h"

#include "cloudapi/facade/TokenStore.h"
#include "streams/FieldWriter.h"
#include "streams/GbSubscription.h"
#include "streams/PrettyJson.h"
#include "streams/RelayLookup.h"
#include "streams/messages/CommandId.h"
#include "streams/messages/QvAppMessage.h"

#include <Corvane/Corvane.h>
#include <PlatformOs/Threads.h>

using namespace KESH;
using cereal::make_nvp;

namespace {

constexpr int streamFlags = FLAG_LOOKUP | FLAG_CHECK_HANDLES | FLAG_OPTION_6 | FLAG_WEBSOCKET;
static_assert(streamFlags == 198);
constexpr int websocketPort = 443;
constexpr int gbMessageTimeoutMs = 60;
constexpr int gbPtzSpeed = 88;

} // namespace

ZdrWebSocketSession::ZdrWebSocketSession()
{
    m_sender.setMaxThreadCount(1);
}

ZdrWebSocketSession::~ZdrWebSocketSession()
{
    disconnect();
}

bool ZdrWebSocketSession::BuildConnectBlock(_TCPBufferConnectParam *block, const ZdrSessionParam *param)
{
    FieldWriter fields("ZdrWebSocketSession::BuildConnectBlock");
    block->longtime = 1;
    block->port = websocketPort;
    fields.set("servername", block->servername,
               param->relayListUrl.empty() ? std::string() : param->serverHost + param->relayListUrl);
    fields.set("streamname", block->streamname, "websocket");
    fields.set("username", block->username, qv::GetCurVirtualUserName());
    fields.set("password", block->password, param->password.empty() ? "******" : param->password);
    fields.set("devicename", block->devicename, param->clientId);
    fields.set("deviceid", block->deviceid, param->clientId);
    fields.set("dstdeviceid", block->dstdeviceid, param->deviceId);
    fields.set("cloudtoken", block->cloudtoken, param->cloudToken);
    fields.set("unifiedid", block->unifiedid, param->unifiedId);
    fields.set("productkey", block->productkey, param->productKey);
    fields.set("purchaseinitpath", block->purchaseinitpath, param->cloudIniPath);
    fields.set("certificatepath", block->certificatepath, param->certificatePath);
    return fields.isComplete();
}

int ZdrWebSocketSession::connect(const ZdrSessionParam &param)
{
    constexpr char logName[] = "ZdrWebSocketSession::connect";
    const std::lock_guard lock(m_streamMutex);
    disconnect();
    _TCPBufferConnectParam block{};
    _tagtsParam creation{&block, nullptr, sizeof block, 0};
    void *const stream = BuildConnectBlock(&block, &param) ? KQ_player_ts_create(&creation, streamFlags) : nullptr;
    if (!stream) {
        PlayerLog::error(logName, "connectWebsocket : false");
        return 0;
    }
    PlayerLog::info(logName, "connectWebsocket : true");
    m_lookup = std::make_shared<RelayLookup>(stream);
    streamHandle = stream;
    KQ_player_set_cbuser(stream, this);
    KQ_player_set_common_callback(stream, WebsocketCommenSessionCallBack, 0);
    KQ_player_set_internal_callback(stream, InternalCallBack);
    KQ_player_set_type_callback(stream, TypeCallBack);
    return 0;
}

void ZdrWebSocketSession::disconnect()
{
    const std::lock_guard lock(m_streamMutex);
    void *const stream = streamHandle.exchange(nullptr);
    if (!stream)
        return;
    m_lookup->close();
    KQ_player_ts_destroy(stream);
    // What is still queued finds no stream, so it cannot go out in the name of the next user.
    m_sender.waitForDone();
    m_lookup.reset();
    lastMessage.clear();
}

void ZdrWebSocketSession::InternalCallBack(int type, char *json, void *user)
{
    if (user)
        static_cast<ZdrWebSocketSession *>(user)->m_lookup->start(type, json);
}

void ZdrWebSocketSession::sendGbMessage(const std::string &operation, const std::string &text)
{
    void *const stream = streamHandle;
    if (!stream)
        return;
    PlayerLog::info(("ZdrWebSocketSession::" + operation).c_str(), "{} : {}", operation, text);
    KQ_player_send_app_message(stream, text.c_str(), gbMessageTimeoutMs, nullptr);
}

void ZdrWebSocketSession::sendStartPlayMessage(const std::string &deviceId)
{
    sendGbMessage(__func__, toPrettyJson(make_nvp("live_gb28181", deviceId)));
}

void ZdrWebSocketSession::sendPtzMessageWithGbDevice(const std::string &deviceId, int command, int speed)
{
    sendGbMessage(__func__, toPrettyJson(make_nvp("device_id", deviceId), make_nvp("ptz_ctrl", command),
                                         make_nvp("speed", speed)));
}

void ZdrWebSocketSession::sendScaleMessageWithGbDevice(const std::string &deviceId, float scale)
{
    sendGbMessage(__func__, toPrettyJson(make_nvp("device_id", deviceId), make_nvp("scale_ctrl", double(scale))));
}

void ZdrWebSocketSession::sendPauseMessageWithGbDevice(const std::string &deviceId)
{
    sendGbMessage(__func__, toPrettyJson(make_nvp("device_id", deviceId), make_nvp("type", std::string("pause"))));
}

void ZdrWebSocketSession::sendResumeMessageWithGbDevice(const std::string &deviceId)
{
    sendGbMessage(__func__, toPrettyJson(make_nvp("device_id", deviceId), make_nvp("type", std::string("resume"))));
}

int ZdrWebSocketSession::sendPtzMessage(const std::string &deviceId, int isGbDevice, int kind, int value,
                                        const std::string &extra)
{
    if (!isGbDevice)
        return sendXmppMessage(deviceId, qv::BuildPtzAppMessage(kind, value, deviceId, extra),
                               appmessage::controlTimeoutMs);
    sendPtzMessageWithGbDevice(deviceId, kind == QV_PTZ_MOVE_STOP ? 0 : gbstream::ptzCode(value).value_or(value),
                               gbPtzSpeed);
    return 0;
}

int ZdrWebSocketSession::sendXmppMessage(const std::string &deviceId, const std::string &message, int timeoutMs)
{
    void *const stream = streamHandle;
    if (!stream)
        return 0;
    const int result = KQ_player_send_xmpprelaymsg(stream, deviceId.c_str(), message.c_str(), true, timeoutMs, true,
                                                   newCommandId(), 0, false, 0, nullptr, nullptr, 1);
    PlayerLog::info("ZdrWebSocketSession::sendXmppMessage", "websocketSendXmppMessage : {}", result);
    return 1;
}

int ZdrWebSocketSession::postXmppMessage(const std::string &deviceId, const std::string &message, int timeoutMs)
{
    if (!streamHandle)
        return 0;
    m_sender.start([=] {
        os::prepareThread("device commands");
        sendXmppMessage(deviceId, message, timeoutMs);
    });
    return 1;
}
