/*
 * Queues messages for a sending thread and tells the threads that added them how each one ended.
 * AddMsg appends a record, BeforeSendXmppMsg takes the oldest waiting one together with its bytes,
 * and ReleaseMsg or DiscardMsg gives it back. A count of holders decides when a record leaves the
 * list, and one mutex guards list, counts and states. An adder that holds its record can sleep in
 * WaitUntilDone until the state changes.
 */
#include "common/MsgListManager.h"

#include "common/Log.h"

#include <algorithm>
#include <utility>

namespace KESH {

// `holders` counts the adder, if it holds the record, plus the sender while it has the record
// taken. Done and Discarded are final: such a record is not taken again, but stays listed until
// its last holder lets go.
struct MsgListManager::Record
{
    enum State { Waiting, Done, Discarded };

    OutgoingMessage message;
    Millis created;
    int holders;
    State state = Waiting;
};

MsgListManager::~MsgListManager()
{
    const auto left = std::count_if(m_records.begin(), m_records.end(), [](const RecordPtr &record) {
        return record->message.kind == OutgoingMessage::P2P;
    });
    if (left > 0)
        CORVANE_LOG("left p2pmsg num:%d.\n", static_cast<int>(left));
}

void MsgListManager::SetSerializer(Serializer serializer)
{
    const std::lock_guard lock(m_mutex);
    m_serializer = std::move(serializer);
}

MsgListManager::RecordPtr MsgListManager::AddMsg(OutgoingMessage message, bool isHeld, Millis now)
{
    constexpr std::size_t longestId = 59;
    message.dstid = message.dstid.substr(0, longestId);
    message.requestId = message.requestId.substr(0, longestId);
    const std::lock_guard lock(m_mutex);
    return m_records.emplace_back(std::make_shared<Record>(Record{std::move(message), now, isHeld ? 1 : 0}));
}

bool MsgListManager::IsMsgDone(const RecordPtr &record) const
{
    const std::lock_guard lock(m_mutex);
    return record->state == Record::Done;
}

bool MsgListManager::WaitUntilDone(const RecordPtr &record, Millis timeout,
                                   const std::function<bool()> &isCancelled) const
{
    std::unique_lock lock(m_mutex);
    // `isCancelled` runs with the mutex held, so it must not call the list.
    m_changed.wait_for(lock, std::chrono::milliseconds(timeout),
                       [&] { return record->state != Record::Waiting || isCancelled(); });
    return record->state == Record::Done;
}

void MsgListManager::WakeWaiters() const
{
    // The lock keeps the wake-up from falling between a waiter's test of its condition and its
    // sleep, where it would be lost.
    const std::lock_guard lock(m_mutex);
    m_changed.notify_all();
}

bool MsgListManager::ReleaseRecord(const RecordPtr &record)
{
    const std::lock_guard lock(m_mutex);
    return dropHolder(record);
}

int MsgListManager::BeforeSendXmppMsg(Taken &taken, Millis now)
{
    const std::lock_guard lock(m_mutex);
    taken = {};
    for (auto next = m_records.begin(); next != m_records.end();) {
        // The iterator moves on first, because the record's own node may be removed below. The
        // copied pointer keeps the record alive after that.
        const RecordPtr record = *next++;
        if (record->state != Record::Waiting)
            continue;
        // A held record does not expire here; its adder decides how long to wait. An unheld one
        // created at 0 is still sent at 10000 and dropped at 10001.
        if (record->message.kind == OutgoingMessage::P2P && record->holders == 0 &&
            now - record->created > p2pLifetime) {
            CORVANE_LOG("old msg[%lld], drop it\n", record->created);
            m_records.remove(record);
            continue;
        }
        // The state stays Waiting while the message is taken, so another call before its release
        // would take the same one again.
        ++record->holders;
        std::string bytes = m_serializer ? m_serializer(record->message) : std::string();
        if (bytes.empty()) {
            // The state changes before the sender's hold is dropped, so a waiting adder wakes and
            // sees that the message failed.
            record->state = Record::Discarded;
            m_changed.notify_all();
            dropHolder(record);
            return -1;
        }
        taken = {record, std::move(bytes)};
        return 1;
    }
    return 0;
}

bool MsgListManager::ReleaseMsg(Taken &taken, bool isDone)
{
    const RecordPtr record = std::exchange(taken, {}).record;
    if (!record)
        return false;
    const std::lock_guard lock(m_mutex);
    if (isDone) {
        record->state = Record::Done;
        m_changed.notify_all();
    }
    // After a failed send, a held record goes from 2 holders to 1 and stays for another try; an
    // unheld one goes from 1 to 0 and is gone.
    return dropHolder(record);
}

void MsgListManager::DiscardMsg(Taken &taken)
{
    const RecordPtr record = std::exchange(taken, {}).record;
    const std::lock_guard lock(m_mutex);
    record->state = Record::Discarded;
    m_changed.notify_all();
    dropHolder(record);
}

// The caller must hold the mutex. The result is true when this was the last holder and the record
// left the list.
bool MsgListManager::dropHolder(const RecordPtr &record)
{
    if (--record->holders > 0)
        return false;
    m_records.remove(record);
    return true;
}

MsgBufListManager::MsgBufListManager()
{
    // The bytes go out unchanged. Empty data counts as not serialisable and is discarded.
    SetSerializer([](const OutgoingMessage &message) { return message.data; });
}

MsgListManager::RecordPtr MsgBufListManager::AddBufMsg(std::string bytes, bool isHeld)
{
    OutgoingMessage message;
    message.data = std::move(bytes);
    return AddMsg(std::move(message), isHeld);
}

} // namespace KESH
