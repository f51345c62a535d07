#include "relay/MessageSender.h"

#include "common/Strings.h"
#include "protocol/Builders.h"
#include "protocol/Framing.h"

namespace KESH {

namespace {

constexpr int sent = 0, notSent = 1;
constexpr std::size_t largestMessage = 1038336;

// Time-outs count in steps of 100 ms; callers rely on that when they pass less.
Millis waitingTime(int timeout)
{
    return timeout == 0 ? 3000 : (timeout + 99LL) / 100 * 100;
}

} // namespace

MessageSender::MessageSender(const SessionContext &session) : m_session(session)
{
    m_messages.SetSerializer(
        [this](const OutgoingMessage &message) { return SerializeXmppMsg(*m_session.params(), message); });
}

bool MessageSender::accepts(std::size_t size) const
{
    if (m_session.isStopping() || !m_session.isMessageStream()) {
        SESSION_LOG(m_session, "m_bStop %d, m_bMessageWrapper %d, m_bLiveCtrl %d, len %zu\n", m_session.isStopping(),
                    m_session.has(FLAG_WEBSOCKET), m_session.has(FLAG_MESSAGE_STREAM), size);
        return false;
    }
    if (size == 0 || size > largestMessage) {
        SESSION_LOG(m_session, "invalid xmpp msg.\n");
        return false;
    }
    return true;
}

int MessageSender::sendAndWait(OutgoingMessage message, int timeout, const char *name)
{
    const MsgListManager::RecordPtr record = m_messages.AddMsg(std::move(message), true);
    m_session.wake();
    const bool isDone =
        m_messages.WaitUntilDone(record, waitingTime(timeout), [this] { return m_session.isStopping(); });
    const bool isReleased = m_messages.ReleaseRecord(record);
    SESSION_LOG(m_session, "send %s msg %p bfinished is %d, breleased is %d\n", name, static_cast<void *>(record.get()),
                isDone, isReleased);
    return isDone ? sent : notSent;
}

int MessageSender::SendAppMessage(const char *json, int timeout)
{
    OutgoingMessage message;
    message.kind = OutgoingMessage::Application;
    message.data = OrEmpty(json);
    message.unifiedid = m_session.params()->unifiedid;
    if (!accepts(message.data.size()))
        return notSent;
    SESSION_LOG(m_session, "to send app msg to server:  len is %zu\n", message.data.size());
    return sendAndWait(std::move(message), timeout, "app");
}

int MessageSender::SendServerMessage(const char *text, int timeout, int type)
{
    OutgoingMessage message;
    message.kind = OutgoingMessage::Server;
    message.data = OrEmpty(text);
    message.type = type;
    if (!accepts(message.data.size()))
        return notSent;
    SESSION_LOG(m_session, "to send server msg to server, timeout=%d, type=%d, len is %zu\n", timeout, type,
                message.data.size());
    return sendAndWait(std::move(message), timeout, "server");
}

int MessageSender::SendXMPPMessage(OutgoingMessage message, int timeout)
{
    if (!accepts(message.data.size()))
        return notSent;
    if (!message.isRequest && message.dstid.empty()) {
        SESSION_LOG(m_session, "invalid deviceid for response xmpp msg.\n");
        return notSent;
    }
    if (!message.isRequest && !message.hasCommandId) {
        // The request had no id, so its sender expects no response.
        SESSION_LOG(m_session, "no cmdid for response xmpp msg.\n");
        return sent;
    }
    // The content stays out of the log: it may set a camera's Wi-Fi password.
    SESSION_LOG(m_session, "to send xmpp msg to %s, cmdid=%d:%u, timeout=%d, brequest=%d, channelno=%d, len is %zu\n",
                message.dstid.c_str(), message.hasCommandId, message.commandId, timeout, message.isRequest,
                message.channelno, message.data.size());
    SESSION_LOG(m_session, "bupns=%d, type=%d, unifiedid is %s\n", message.isPush, message.type,
                message.unifiedid.c_str());
    if (timeout >= 0)
        return sendAndWait(std::move(message), timeout, "xmpp");
    m_messages.AddMsg(std::move(message), false);
    m_session.wake();
    return sent;
}

int MessageSender::SendBufferMessage(const char *data, int timeout, int length)
{
    if (!accepts(data ? std::max(length, 0) : 0))
        return notSent;
    const bool shouldWait = timeout >= 0;
    const MsgListManager::RecordPtr record = m_buffers.AddBufMsg(std::string(data, length), shouldWait);
    m_session.wake();
    if (!shouldWait)
        return sent;
    const bool isDone =
        m_buffers.WaitUntilDone(record, waitingTime(timeout), [this] { return m_session.isStopping(); });
    m_buffers.ReleaseBufRecord(record);
    return isDone ? sent : notSent;
}

int MessageSender::SendP2PMessage(const std::string &peerId, int signalType, const std::string &text, int channelNo,
                                  const std::string &requestId)
{
    if (m_session.isStopping() || text.empty() || text.size() > largestMessage)
        return notSent;
    SESSION_LOG(m_session, "will send p2p msg to %s, reqid:%s, msg:%s\n", peerId.c_str(), requestId.c_str(),
                text.c_str());
    OutgoingMessage message;
    message.kind = OutgoingMessage::P2P;
    message.dstid = peerId;
    message.data = text;
    message.hasCommandId = true;
    message.commandId = signalType;
    message.channelno = channelNo;
    message.unifiedid = m_session.params()->unifiedid;
    message.requestId = requestId;
    m_messages.AddMsg(std::move(message), false);
    m_session.wake();
    return sent;
}

int MessageSender::sendMessageCmd(int command, int infoType, const std::string &properties, std::string data)
{
    if (!accepts(data.size()))
        return notSent;
    OutgoingMessage message;
    message.kind = OutgoingMessage::MessageCommand;
    message.data = std::move(data);
    message.type = (command & 255) << 8 | (infoType & 255);
    message.properties = properties;
    m_messages.AddMsg(std::move(message), false);
    m_session.wake();
    return sent;
}

void MessageSender::wakeWaiters()
{
    m_messages.WakeWaiters();
    m_buffers.WakeWaiters();
}

std::string MessageSender::nextFrame(std::size_t headLength)
{
    if (!m_session.isMessageStream())
        return {};
    // A message that cannot be sent is dropped: it would fail on every later connection too.
    while (const int result = m_messages.BeforeSendXmppMsg(m_takenMessage)) {
        if (result > 0) {
            if (std::optional<std::string> frame = MakeFrame(m_takenMessage.bytes, headLength)) {
                SESSION_LOG(m_session, "get xmpp msg %p to send, len %zu.\n",
                            static_cast<void *>(m_takenMessage.record.get()), frame->size());
                return *std::move(frame);
            }
            m_messages.DiscardMsg(m_takenMessage);
        }
        SESSION_LOG(m_session, "serialize xmpp msg error.\n");
    }
    while (m_buffers.GetBufMsg(m_takenBuffer) > 0) {
        if (std::optional<std::string> frame = MakeFrame(m_takenBuffer.bytes, headLength))
            return *std::move(frame);
        SESSION_LOG(m_session, "buffer msg is out of range.\n");
        m_buffers.DiscardMsg(m_takenBuffer);
    }
    return {};
}

void MessageSender::finishFrame(bool wasSent)
{
    if (const void *record = m_takenMessage.record.get()) {
        const bool isReleased = m_messages.ReleaseMsg(m_takenMessage, wasSent);
        SESSION_LOG(m_session, "xmpp msg %p bsended %d, breleased %d\n", record, wasSent, isReleased);
    }
    m_buffers.ReleaseBufMsg(m_takenBuffer, wasSent);
}

} // namespace KESH
