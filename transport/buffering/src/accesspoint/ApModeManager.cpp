#include "accesspoint/ApModeManager.h"

#include "common/Json.h"
#include "common/Log.h"
#include "common/Network.h"
#include "common/Strings.h"
#include "p2p/P2PChannelMgr.h"
#include "protocol/Commands.h"

#include <arpa/inet.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <utility>

namespace KESH {

namespace {

constexpr Millis pingInterval = 20000;
constexpr std::chrono::seconds reconnectDelay{5};
// Queued messages, a stop and new parameters are noticed between two waits for the socket.
constexpr int roundTime = 100;
constexpr std::size_t largestDatagram = 65536;
constexpr std::size_t longestAddress = 31;

AesBlock material(std::string_view xorKey, const std::string &text)
{
    AesBlock block{};
    XorBytes(xorKey, text).copy(reinterpret_cast<char *>(block.data()), block.size());
    return block;
}

} // namespace

void ApModeManager::SetMsgListManager(MsgListManager *list)
{
    m_msgList = list;
    list->SetSerializer([this](const OutgoingMessage &message) { return SerializeXmppMsg(message); });
}

// Needs m_lock.
void ApModeManager::DeriveKey()
{
    const Md5Digest mix = DeriveKeyMd5(m_param.deviceKey.c_str(), m_param.keyText.c_str(), m_param.peerId.c_str(),
                                       m_param.ivText.c_str());
    const auto *bytes = reinterpret_cast<const char *>(mix.data());
    const std::string_view xorKey(bytes, strnlen(bytes, mix.size()));
    m_key = material(xorKey, m_param.keyText);
    m_iv = material(xorKey, m_param.ivText);
}

int ApModeManager::startAPModeProc(const APModeStartParam &param)
{
    m_peerId = param.peerId;
    {
        const std::lock_guard lock(m_lock);
        if (m_hasNewerAddress) {
            m_param.localId = param.localId;
            m_param.peerId = param.peerId;
            m_param.deviceKey = param.deviceKey;
        } else {
            m_param = param;
        }
        DeriveKey();
    }
    while (!m_bStop) {
        m_bParamUpdated = false;
        if (const int socket = createUDPConnectToAPServer(); socket >= 0) {
            loopWithAPServer(socket);
            close(socket);
        }
        m_bLinked = false;
        reportLinkState(false);
        std::unique_lock lock(m_lock);
        m_interrupted.wait_for(lock, reconnectDelay, [this] { return m_bStop || m_bParamUpdated; });
        CORVANE_LOG("UDP loop again\n");
    }
    CORVANE_LOG("end loop\n");
    return 0;
}

void ApModeManager::Stop()
{
    const std::lock_guard lock(m_lock);
    m_bStop = true;
    m_interrupted.notify_all();
}

int ApModeManager::UpdateAPModeParam(const _APModeUpdateParam &param)
{
    const std::lock_guard lock(m_lock);
    m_param.serverAddress = FieldText(param.servername);
    m_param.port = param.port;
    m_param.keyText = FieldText(param.apkey);
    m_param.ivText = FieldText(param.apiv);
    DeriveKey();
    m_hasNewerAddress = m_bParamUpdated = true;
    m_interrupted.notify_all();
    CORVANE_LOG("apmode param updated!\n");
    return 0;
}

int ApModeManager::createUDPConnectToAPServer() const
{
    std::unique_lock lock(m_lock);
    const std::string name = m_param.serverAddress.substr(0, longestAddress);
    const int port = m_param.port;
    lock.unlock();
    CORVANE_LOG("start connect ap server %s %d\n", name.c_str(), port);

    const std::string ip = ResolveHostName(name, [this] { return m_bStop || m_bParamUpdated; });
    if (ip.empty()) {
        CORVANE_LOG("cannot parse server name %s.\n", name.c_str());
        return -1;
    }
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(port);
    if (inet_pton(AF_INET, ip.c_str(), &address.sin_addr) != 1) {
        CORVANE_LOG("UDP address invalid.\n");
        return -1;
    }
    CORVANE_LOG("Get IP %s, %d\n", ip.c_str(), port);
    const int udp = socket(AF_INET, SOCK_DGRAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    if (udp >= 0 && connect(udp, reinterpret_cast<sockaddr *>(&address), sizeof address) == 0) {
        CORVANE_LOG("UDP client connected\n");
        return udp;
    }
    CORVANE_LOG("UDP connect to server error!\n");
    if (udp >= 0)
        close(udp);
    return -1;
}

void ApModeManager::loopWithAPServer(int socket)
{
    CORVANE_LOG("enter into receive data loop.\n");
    m_lastPingTime = 0;
    m_bWaitPong = false;
    std::string datagram; // stays until it is sent
    while (!m_bStop && !m_bParamUpdated && (!datagram.empty() || checkCanWrite(datagram))) {
        pollfd ready{socket, static_cast<short>(datagram.empty() ? POLLIN : POLLIN | POLLOUT), 0};
        if (poll(&ready, 1, roundTime) < 0 && errno != EINTR) {
            CORVANE_LOG("select error %d\n", errno);
            break;
        }
        if (ready.revents & ~POLLOUT) {
            if (!receive(socket))
                break;
        } else if (ready.revents & POLLOUT) {
            if (send(socket, datagram.data(), datagram.size(), 0) != static_cast<ssize_t>(datagram.size())) {
                CORVANE_LOG("write error\n");
                if (m_held && errno == EMSGSIZE)
                    m_msgList->DiscardMsg(m_held);
                break;
            }
            CORVANE_LOG("UDP write %zuB to server\n", datagram.size());
            datagram.clear();
            releaseHeldMessage(true);
        }
    }
    if (m_bParamUpdated)
        CORVANE_LOG("apmode param updated and leave loop!\n");
    releaseHeldMessage(false);
}

void ApModeManager::releaseHeldMessage(bool wasSent)
{
    if (!m_held)
        return;
    const void *record = m_held.record.get();
    const bool isReleased = m_msgList->ReleaseMsg(m_held, wasSent);
    CORVANE_LOG("xmpp msg %p %s, breleased %d\n", record, wasSent ? "sended" : "not sended", isReleased);
}

// Gives the ping or the message that is due, if any. False ends the connection.
bool ApModeManager::checkCanWrite(std::string &datagram)
{
    if (m_lastPingTime != 0 && GetTickMs() - m_lastPingTime <= pingInterval) {
        if (m_msgList->BeforeSendXmppMsg(m_held) < 0) {
            CORVANE_LOG("serialize xmpp msg error.\n");
            return false;
        }
        if (m_held)
            CORVANE_LOG("get xmpp msg %p to send.\n", static_cast<void *>(m_held.record.get()));
        datagram = m_held.bytes;
        return true;
    }
    if (std::exchange(m_bWaitPong, true)) {
        CORVANE_LOG(" cannot receive pong package in 20s\n");
        return false;
    }
    m_lastPingTime = GetTickMs();
    datagram = encryptAPRequestMessage(Ping, JsonObject());
    CORVANE_LOG("send ping package\n");
    return true;
}

bool ApModeManager::receive(int socket)
{
    std::string datagram(largestDatagram, '\0');
    const ssize_t size = recv(socket, datagram.data(), datagram.size(), 0);
    if (size < 0 && (errno == EAGAIN || errno == EINTR))
        return true;
    if (size < 1) {
        CORVANE_LOG("socket read error, %d!\n", errno);
        return false;
    }
    CORVANE_LOG("read %zdB from server.\n", size);
    if (decryptAPResponseMessage(std::string_view(datagram).substr(0, size)))
        return true;
    CORVANE_LOG("decrypt failed!\n");
    return false;
}

std::string ApModeManager::SerializeXmppMsg(const OutgoingMessage &message) const
{
    Json::Value request = JsonObject({{"p2pmsg", message.data}});
    const char *to = message.dstid.c_str(), *text = message.data.c_str();
    if (message.kind == OutgoingMessage::P2P) {
        CORVANE_LOG("send p2p cmd[%u] to %s, msg:%s.\n", message.commandId, to, text);
        request["cmdtype"] = message.commandId;
        return encryptAPRequestMessage(P2PCommand, request);
    }
    if (message.kind == OutgoingMessage::AccessPointQuery) {
        CORVANE_LOG("send get timeline section cmd to %s, msg:%s.\n", to, text);
        request["cmdtype"] = 0;
        return encryptAPRequestMessage(TimelineQuery, request);
    }
    const int command = message.kind == OutgoingMessage::Server ? CLIENT_SERVER_MESSAGE
                        : message.isRequest                     ? CLIENT_REQUEST
                                                                : CLIENT_RESPONSE;
    // The content stays out of the log: it may set the camera's Wi-Fi password.
    CORVANE_LOG("send client cmd[%d] to %s, cmdid:%u, len:%zu.\n", command, to, message.commandId, message.data.size());
    request["cmdtype"] = command;
    if (message.hasCommandId)
        request["cmdid"] = message.commandId;
    return encryptAPRequestMessage(ClientMessage, request);
}

std::string ApModeManager::encryptAPRequestMessage(MessageType type, Json::Value request) const
{
    const Millis now = GetCurrentTimeMs();
    const std::lock_guard lock(m_lock);
    request["request"] = static_cast<int>(type);
    request["time"] = FormatTimeMs(now);
    request["sessionid"] = std::to_string(now);
    request["deviceid"] = m_param.localId;

    // SerializeXmppMsg has logged as much of the message as is safe.
    Json::Value logged = request;
    logged.removeMember("p2pmsg");
    CORVANE_LOG("request is %s\n", JsonToText(logged).c_str());
    std::optional<std::string> encrypted = AesCbcEncrypt(m_key, m_iv, request.toStyledString());
    if (!encrypted)
        CORVANE_LOG("failed to encrypt!\n");
    return std::move(encrypted).value_or("");
}

bool ApModeManager::decryptAPResponseMessage(std::string_view datagram)
{
    std::unique_lock lock(m_lock);
    const std::optional<std::string> text = AesCbcDecrypt(m_key, m_iv, datagram);
    lock.unlock();
    if (!text) {
        CORVANE_LOG("failed to decrypt!\n");
        return false;
    }
    const std::optional<Json::Value> response = ParseJsonObject(*text);
    if (!response)
        CORVANE_LOG("parse response to json failed\n");
    return !response || handleResponse(*response);
}

// False when a member is missing. A response with a member of the wrong type is only dropped.
bool ApModeManager::handleResponse(const Json::Value &response)
{
    const int type = IntMember(response, "response").value_or(-1);
    CORVANE_LOG("response is %d\n", type);
    const auto has = [&](const char *name) { return !Member(response, name).isNull(); };
    const std::optional<std::string> text = StringMember(response, "p2pmsg");
    if (type == Ping) {
        CORVANE_LOG("pong received!\n");
        m_bWaitPong = false;
        if (!std::exchange(m_bLinked, true))
            reportLinkState(true);
    } else if (type == P2PCommand) {
        const std::optional<int> signalType = IntMember(response, "cmdtype");
        if (!signalType || !text) {
            CORVANE_LOG("p2p cmd param error!\n");
            return has("cmdtype") && has("p2pmsg");
        }
        P2PChannelMgr::GetInstance().HandleP2PMsg(*signalType, *text);
    } else if (type == ClientMessage) {
        if (!text) {
            CORVANE_LOG("drop a relayed message without text\n");
            return has("p2pmsg");
        }
        Json::Value message = JsonObject({{"type", 4}, {"deviceid", m_peerId}, {"relayxmppmsg", *text}});
        if (const std::optional<long long> id = Int64Member(response, "cmdid"))
            message["cmdid"] = JsonInt64(*id);
        report(DeviceMessage, message);
    } else if (type == TimelineQuery) {
        if (!has("p2pmsg"))
            return false;
        report(Timeline, Member(response, "p2pmsg"));
    }
    return true;
}

void ApModeManager::reportLinkState(bool isLinked) const
{
    Json::Value state = JsonObject({{"type", static_cast<int>(COMMON_LINK)}, {"data", isLinked ? 1 : 0}});
    if (!m_peerId.empty())
        state["deviceid"] = m_peerId;
    report(LinkStatus, state);
}

void ApModeManager::report(MessageKind kind, const Json::Value &message) const
{
    if (m_pfnMsgCb)
        m_pfnMsgCb(kind, message);
    else
        CORVANE_LOG("msg callback is NULL\n");
}

} // namespace KESH
