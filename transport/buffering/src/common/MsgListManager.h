#pragma once

#include "common/Clock.h"

#include <condition_variable>
#include <functional>
#include <list>
#include <memory>
#include <mutex>
#include <string>

namespace KESH {

struct OutgoingMessage
{
    enum Kind { Relayed, Server, P2P, AccessPointQuery, Application, MessageCommand };

    Kind kind = Relayed;
    std::string dstid;
    std::string data;
    bool isRequest = true;
    bool hasCommandId = false;
    unsigned commandId = 0; // the signal type of a P2P message
    int channelno = -1;
    bool isPush = false;
    int type = 0;
    std::string unifiedid;
    std::string properties; // of a message command
    std::string requestId;
};

// The messages that callers' threads have queued for a link's sending thread, oldest first. A record stays in the list
// while its adder or the sender holds it; one that its adder does not hold stays until it was taken once.
class MsgListManager
{
public:
    struct Record;
    using RecordPtr = std::shared_ptr<Record>;
    // Turns a message into the bytes to send; empty when it cannot. Must not call the list.
    using Serializer = std::function<std::string(const OutgoingMessage &)>;

    struct Taken
    {
        explicit operator bool() const { return record != nullptr; }

        RecordPtr record;
        std::string bytes;
    };

    // P2P signalling is of no use after this time and is dropped unsent.
    static constexpr Millis p2pLifetime = 10000;

    ~MsgListManager();

    void SetSerializer(Serializer serializer);

    // With `isHeld` the caller must end with ReleaseRecord.
    RecordPtr AddMsg(OutgoingMessage message, bool isHeld, Millis now = GetTickMs());
    bool IsMsgDone(const RecordPtr &record) const;
    // Also ends when the message was discarded, or when `isCancelled` is true after a call of WakeWaiters.
    bool WaitUntilDone(const RecordPtr &record, Millis timeout, const std::function<bool()> &isCancelled) const;
    void WakeWaiters() const;
    // True when the record left the list. A message that no sender has taken is then never sent.
    bool ReleaseRecord(const RecordPtr &record);

    // Takes the oldest unsent message: 1, or 0 when none waits. -1 when it could not be serialised and was discarded.
    int BeforeSendXmppMsg(Taken &taken, Millis now = GetTickMs());
    // Empties `taken`. A message that is not done is taken again as long as its adder holds it.
    bool ReleaseMsg(Taken &taken, bool isDone);
    // For a message that this link can never send.
    void DiscardMsg(Taken &taken);

private:
    bool dropHolder(const RecordPtr &record);

    mutable std::mutex m_mutex; // guards all below and the records
    mutable std::condition_variable m_changed;
    std::list<RecordPtr> m_records;
    Serializer m_serializer;
};

// The same for messages that are bytes already.
class MsgBufListManager : private MsgListManager
{
public:
    MsgBufListManager();

    RecordPtr AddBufMsg(std::string bytes, bool isHeld);
    int GetBufMsg(Taken &taken) { return BeforeSendXmppMsg(taken); }
    bool ReleaseBufMsg(Taken &taken, bool isDone) { return ReleaseMsg(taken, isDone); }
    bool IsBufMsgDone(const RecordPtr &record) const { return IsMsgDone(record); }
    bool ReleaseBufRecord(const RecordPtr &record) { return ReleaseRecord(record); }
    using MsgListManager::DiscardMsg;
    using MsgListManager::WaitUntilDone;
    using MsgListManager::WakeWaiters;
};

} // namespace KESH
