#include "relay/TCPBufferManager.h"

#include "common/CInfoReport.h"
#include "common/CaFile.h"
#include "common/Strings.h"
#include "protocol/FaceData.h"

#include <PlatformOs/Threads.h>
#include <RelayMessage.pb.h>

#include <system_error>

namespace KESH {

TCPBufferManager::TCPBufferManager(std::uint32_t flags, SessionOwner &owner, const StreamCallbacks &callbacks)
    : m_session(flags, callbacks), m_media(m_session, owner), m_received(std::make_unique<RelayMessage>())
{
    m_accessPoint.SetMsgCallback(
        [this](ApModeManager::MessageKind kind, const Json::Value &message) { onAccessPointMessage(kind, message); });
    CORVANE_LOG("%p: in ap mode %d\n", static_cast<void *>(this), m_session.has(FLAG_AP_MODE));
}

TCPBufferManager::~TCPBufferManager()
{
    Stop();
}

int TCPBufferManager::StartBuffer(const ConnectParams &params)
{
    m_session.changeParams([&](ConnectParams &own) {
        own = params;
        own.certificatepath = GetCafilePath();
    });
    PrintConnectParams(params);

    int error = checkRecord(params);
    if (error == 0) {
        SESSION_LOG(m_session, "cert file path:%s\n", m_session.params()->certificatepath.c_str());
        m_locator.initialise(params);
        try {
            m_thread = os::startThread(
                "corvane-relay", [this] { m_session.has(FLAG_AP_MODE) ? runAccessPointLink() : loopRelayProc(); });
        } catch (const std::system_error &) {
            SESSION_LOG(m_session, "cannot create thread!\n");
            error = ERR_FAILED;
        }
    }
    if (error != 0) {
        SESSION_LOG(m_session, "startBuffer failed, error code=%d.\n", error);
        m_error = error;
        return -1;
    }
    return 0;
}

void TCPBufferManager::PrintConnectParams(const ConnectParams &params) const
{
    SESSION_LOG(m_session, "mode=%d,longtime=%d,port=%d,playmode=%d\n", params.mode, params.longtime, params.port,
                params.playmode);
    const std::pair<const char *, const std::string &> fields[] = {{"servername", params.servername},
                                                                   {"ipv6servername", params.ipv6servername},
                                                                   {"streamname", params.streamname},
                                                                   {"username", params.username},
                                                                   {"devicename", params.devicename},
                                                                   {"deviceid", params.deviceid},
                                                                   {"dstdeviceid", params.dstdeviceid},
                                                                   {"productkey", params.productkey},
                                                                   {"unifiedid", params.unifiedid},
                                                                   {"shareid", params.shareid},
                                                                   {"purchaseinitpath", params.purchaseinitpath},
                                                                   {"certificatepath", params.certificatepath},
                                                                   {"locale", params.locale}};
    for (const auto &[name, value] : fields)
        SESSION_LOG(m_session, "%s=%s\n", name, value.c_str());
    SESSION_LOG(m_session, "channelno:%d\n", params.channelno);
    if (params.cloudtoken.empty())
        SESSION_LOG(m_session, "cloud token is null\n");
}

int TCPBufferManager::checkRecord(const ConnectParams &params) const
{
    if (params.mode != 0 && params.mode != 1) {
        SESSION_LOG(m_session, "unsupported mode %d.\n", params.mode);
        return ERR_INVALID_PARAM;
    }
    if (m_session.has(FLAG_WEBSOCKET))
        CInfoReport::GetInstance().SetReqIdPrefix(params.deviceid);
    if (!IsClientAuthInfoValid(params) && !IsShareInfoValid(params)) {
        if (m_session.has(FLAG_WEBSOCKET) && params.productkey.empty())
            SESSION_LOG(m_session, "product key required for websocket!\n");
        SESSION_LOG(m_session, "username:%s, devicename:%s, deviceid:%s, dstdeviceid:%s, streamname:%s, server:%s:%d\n",
                    params.username.c_str(), params.devicename.c_str(), params.deviceid.c_str(),
                    params.dstdeviceid.c_str(), params.streamname.c_str(), params.servername.c_str(), params.port);
        SESSION_LOG(m_session, "check tsParam error!\n");
        return ERR_INVALID_PARAM;
    }
    if (m_session.params()->certificatepath.empty())
        return ERR_NO_CERTIFICATE_FILE;
    return m_session.canWake() ? 0 : ERR_CREATE_LOCK;
}

bool TCPBufferManager::IsClientAuthInfoValid(const ConnectParams &params) const
{
    // Such a stream waits for CONFIG_CONNECT_PARAM to name its camera.
    if (params.cloudtoken.empty() && params.dstdeviceid.empty())
        return true;
    if ((params.username.empty() && params.unifiedid.empty()) ||
        (params.password.empty() && params.cloudtoken.empty()) || params.devicename.empty() ||
        params.deviceid.empty() || params.streamname.empty()) {
        SESSION_LOG(m_session, "common client auth param invalid\n");
        return false;
    }
    const bool isWebsocket = m_session.has(FLAG_WEBSOCKET);
    const bool isValid =
        isWebsocket ? !params.productkey.empty() : m_session.has(FLAG_OWN_DEVICE) || !params.dstdeviceid.empty();
    if (!isValid)
        SESSION_LOG(m_session, "%swebsocket param invalid\n", isWebsocket ? "" : "un-");
    return isValid;
}

bool TCPBufferManager::IsShareInfoValid(const ConnectParams &params) const
{
    if (params.mode == 1 && !params.shareid.empty())
        return true;
    SESSION_LOG(m_session, "common share param invalid\n");
    return false;
}

void TCPBufferManager::Stop()
{
    if (m_session.isStopping())
        return;
    m_session.stop();
    m_thumbnails.Disable();
    m_messages.wakeWaiters();
    m_queries.StopQuery();
    SESSION_LOG(m_session, "will release tcpbuffer object....\n");
    m_talk.shutDown();
    m_accessPoint.Stop();
    if (m_thread.joinable())
        m_thread.join();
}

void TCPBufferManager::StartPlayback(bool start, long long deviceTime, const char *requestId)
{
    const std::string id = OrEmpty(requestId);
    SESSION_LOG(m_session, "%s live preview, starttime:%lld, reqid:%s\n", start ? "start" : "stop", deviceTime,
                id.c_str());
    if (start) {
        SESSION_LOG(m_session, "start playback\n");
        m_media.start(id);
        m_playback.start(deviceTime, id);
        if (m_session.has(FLAG_PRECONNECT)) {
            SESSION_LOG(m_session, "preconnect try exit sleep loop!\n");
            m_locator.TryReconnect();
        }
    } else {
        m_playback.stop();
        m_media.stop();
    }
    SESSION_LOG(m_session, "LATENCYIDX %lld, m_bStartPlayback = %d.\n", GetCurrentTimeMs(), start);
    m_session.wake();
}

int TCPBufferManager::ReadData(unsigned char *buffer, int capacity)
{
    if (m_session.isStopping())
        return 0;
    if (m_playback.wasEndedByRelay())
        return ERR_STREAM_ENDED;
    if (m_hasFallenBehind.exchange(false))
        return ERR_FELL_BEHIND;
    if (const int error = m_error)
        return error;
    return m_media.read(buffer, capacity);
}

int TCPBufferManager::SetNetworkStatus(bool isUp)
{
    m_isLinkEnabled = isUp;
    if (isUp)
        m_locator.TryReconnect();
    m_session.wake();
    return 0;
}

int TCPBufferManager::SetFlowInfo(const char *text, int length)
{
    constexpr int longest = sizeof(_TCPBufferConnectParam::extrarequest);
    if (length > longest) {
        CORVANE_LOG("%p: flowinfo size error:%d.\n", static_cast<void *>(this), length);
        return -1;
    }
    const std::string info = text ? std::string(text, strnlen(text, longest)) : std::string();
    CORVANE_LOG("%p:set flowinfo:%s\n", static_cast<void *>(this), info.c_str());
    m_session.changeParams([&](ConnectParams &params) { params.extrarequest = info; });
    return 0;
}

int TCPBufferManager::SendP2PMessage(const std::string &peerId, int signalType, const std::string &text, int channelNo,
                                     const std::string &requestId)
{
    if (!m_isConnected && !m_session.isStopping())
        m_locator.TryReconnect();
    return m_messages.SendP2PMessage(peerId, signalType, text, channelNo, requestId);
}

int TCPBufferManager::faceInfoReport(const char *json, const char *image, int length)
{
    std::optional<FaceReport> report =
        MakeFaceReport(OrEmpty(json), image && length > 0 ? std::string_view(image, length) : std::string_view());
    if (!report)
        return -1;
    m_messages.sendMessageCmd(MESSAGE_FACE_RESULTS, INFO_FACE_DETECTION, report->properties, std::move(report->blob));
    return 0;
}

int TCPBufferManager::UpdateAPModeParam(const _APModeUpdateParam *param)
{
    return param && m_session.has(FLAG_AP_MODE) ? m_accessPoint.UpdateAPModeParam(*param) : -1;
}

void TCPBufferManager::runAccessPointLink()
{
    const auto params = m_session.params();
    m_accessPoint.SetMsgListManager(&m_messages.list());
    m_accessPoint.startAPModeProc({params->deviceid, params->dstdeviceid, params->apkey, params->apiv.substr(0, 32),
                                   params->key, params->servername.substr(0, 32), m_locator.address().port});
}

void TCPBufferManager::onAccessPointMessage(ApModeManager::MessageKind kind, const Json::Value &message)
{
    const StreamCallbacks::Set client = m_session.callbacks().get();
    if (kind == ApModeManager::Timeline)
        m_queries.handleAPModeTimeline(message);
    else if (client.common)
        client.common(message.toStyledString().data(), client.user);
}

} // namespace KESH
