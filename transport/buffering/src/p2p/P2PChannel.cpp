/*
 * Follows one transport channel and the sessions in it, and turns the transport's reports into
 * states that other threads can wait for. A report is stored in an atomic or passed to the session
 * with its number, then the registered waiters are woken to test their conditions again. m_lock
 * covers the session table and the waiters, and is released before sessions are destroyed or given
 * data.
 */
#include "p2p/P2PChannel.h"

#include "common/Log.h"

#include <utility>

namespace KESH {

using namespace KESHP2P;

P2PChannel::P2PChannel(P2PClientPtr client, std::string localId, std::string peerId, std::string channelId)
    : localId(std::move(localId))
    , peerId(std::move(peerId))
    , channelId(std::move(channelId))
    , m_client(std::move(client))
{
    CORVANE_LOG("%p:create channel, id:%s.\n", static_cast<void *>(this), this->peerId.c_str());
}

bool P2PChannel::IsWorking() const
{
    // Read once, so that both comparisons see the same value. It starts as CHANNEL_CLOSED, so a
    // channel does not work before its first status; IsCreating tells that case from a lost
    // channel.
    const int status = m_status;
    return (status == CHANNEL_NEW || status == CHANNEL_CREATE_OK) && !m_isDestroyed;
}

_channelInfo P2PChannel::GetChannelInfo() const
{
    _channelInfo info;
    getChannelInfo(m_client.get(), channelId, info);
    return info;
}

void P2PChannel::Watch(const std::shared_ptr<Waiter> &waiter)
{
    const std::lock_guard lock(m_lock);
    m_watchers.insert(waiter);
}

void P2PChannel::wakeWatchers()
{
    const std::lock_guard lock(m_lock);
    for (auto entry = m_watchers.begin(); entry != m_watchers.end();) {
        // Waiters are held weakly, and those whose owner has gone are removed in passing.
        if (const std::shared_ptr<Waiter> waiter = entry->lock()) {
            waiter->Wake();
            ++entry;
        } else {
            entry = m_watchers.erase(entry);
        }
    }
}

P2PSessionPtr P2PChannel::CreateSession(Millis timeout, const std::shared_ptr<Waiter> &waiter)
{
    Watch(waiter);
    CORVANE_LOG("####start to create session.\n");
    P2PSessionPtr session;
    {
        // Held until the session is in the table, so that its first status finds it.
        const std::lock_guard lock(m_lock);
        _p2pSessionId id;
        if (const int error = createP2PSession(m_client.get(), channelId, nullptr, SESSION_NO_LIMIT, id); error < 0) {
            CORVANE_LOG("create p2p session failed. err=%d.\n", error);
            return nullptr;
        }
        CORVANE_LOG("err:0, channel:%s, session created, id:%u.\n", channelId.c_str(), id.id);
        session = m_sessionMap[id.id] = std::make_shared<P2PSession>(m_client, id);
    }
    // Also ends when the channel fails, instead of using up the time-out for a session that can no
    // longer come.
    waiter->WaitFor(timeout, [&] { return session->IsWorking() || !IsWorking(); });
    if (!session->IsWorking()) {
        CORVANE_LOG("create session failed.\n");
        DestroySession(session);
        return nullptr;
    }
    CORVANE_LOG("####session created success.\n");
    return session;
}

P2PSessionPtr P2PChannel::GetSession(std::uint32_t number) const
{
    const std::lock_guard lock(m_lock);
    const auto found = m_sessionMap.find(number);
    if (found != m_sessionMap.end())
        return found->second;
    CORVANE_LOG("can not find session:%u\n", number);
    return nullptr;
}

void P2PChannel::DestroySession(const P2PSessionPtr &session)
{
    session->DestroySession();
    const std::lock_guard lock(m_lock);
    m_sessionMap.erase(session->number());
}

void P2PChannel::DestroyAllSessions()
{
    std::unique_lock lock(m_lock);
    // The table is emptied under the lock and the sessions are destroyed without it, so a report
    // arriving meanwhile can take m_lock and finds no session.
    const auto sessions = std::exchange(m_sessionMap, {});
    lock.unlock();
    for (const auto &[number, session] : sessions)
        session->DestroySession();
}

void P2PChannel::DestroyChannel()
{
    // Uninit and the destructor may both get here; only the first call does the work.
    if (m_isDestroyed.exchange(true))
        return;
    CORVANE_LOG("destroy channel start:%s\n", channelId.c_str());
    DestroyAllSessions();
    destroyP2PChannel(m_client.get(), channelId);
    m_connectType = CHANNAL_TYPE_UNKNOWN;
    // Together with the wake this releases a thread that still waits in CheckCreateChannel for the
    // channel to come up.
    m_isCreating = false;
    wakeWatchers();
    CORVANE_LOG("destroy channel finish:%s\n", channelId.c_str());
}

void P2PChannel::OnChannelStatus(unsigned char status)
{
    // The low four bits are the link type, the high four the state: 0x21 gives type 1 and state
    // 0x20. An unknown state updates the type alone.
    m_connectType = status & 0x0F;
    CORVANE_LOG("channel status:0x%x, connect type:%d\n", status, status & 0x0F);
    if ((status & 0xF0) != CHANNEL_UNKNOW) {
        // Stored before m_isCreating is cleared: CheckCreateChannel stops waiting on the latter
        // and then asks IsWorking, which would otherwise still see the old state.
        m_status = status & 0xF0;
        m_isCreating = false;
    }
    wakeWatchers();
}

void P2PChannel::OnSessionStatus(const _p2pSessionId &id, unsigned char status)
{
    if (status == SESSION_NEW) {
        CORVANE_LOG("session created, id:%u.\n", id.id);
        // The guard ends with this block, as GetSession below takes m_lock again.
        const std::lock_guard lock(m_lock);
        m_sessionMap[id.id] = std::make_shared<P2PSession>(m_client, id);
    }
    if (const P2PSessionPtr session = GetSession(id.id)) {
        session->SetStatus(status);
        wakeWatchers();
    }
}

void P2PChannel::OnSessionData(std::uint32_t number, std::string_view bytes)
{
    const P2PSessionPtr session = GetSession(number);
    if (!session)
        CORVANE_LOG("can not find session!!!\n");
    else if (!session->OnSessionData(bytes))
        wakeWatchers();
}

} // namespace KESH
