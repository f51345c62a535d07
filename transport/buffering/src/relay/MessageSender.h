#pragma once

#include "common/MsgListManager.h"
#include "relay/SessionContext.h"

namespace KESH {

// The client's messages on their way to the relay. The Send functions run on the caller's thread and return 0 when the
// message went out within the time-out (or was queued, for those that do not wait), else 1.
class MessageSender
{
public:
    explicit MessageSender(const SessionContext &session);

    int SendAppMessage(const char *json, int timeout);
    int SendServerMessage(const char *text, int timeout, int type);
    int SendXMPPMessage(OutgoingMessage message, int timeout);
    // A negative time-out does not wait.
    int SendBufferMessage(const char *data, int timeout, int length);
    // These do not wait.
    int SendP2PMessage(const std::string &peerId, int signalType, const std::string &text, int channelNo,
                       const std::string &requestId);
    int sendMessageCmd(int command, int infoType, const std::string &properties, std::string data);

    // Ends the waits of a session that is stopping.
    void wakeWaiters();

    // For the session thread: the next message as a frame, or an empty string. finishFrame follows each frame.
    std::string nextFrame(std::size_t headLength);
    void finishFrame(bool wasSent);

    // In access-point mode that link sends the messages.
    MsgListManager &list() { return m_messages; }

private:
    bool accepts(std::size_t size) const;
    int sendAndWait(OutgoingMessage message, int timeout, const char *name);

    const SessionContext &m_session;
    MsgListManager m_messages;
    MsgBufListManager m_buffers;
    MsgListManager::Taken m_takenMessage; // these two belong to the session thread
    MsgListManager::Taken m_takenBuffer;
};

} // namespace KESH
