#include <Sorrin/P2PNewChannel.h>

#include "Log.h"
#include "Transport.h"

#include <json/json.h>

using namespace KESHP2P;

namespace zarn {

namespace {

constexpr int sendTimeoutMs = 15000;

} // namespace

std::string _P2PChannelInfo::ToString() const
{
    Json::Value ids;
    ids["channelId"] = channelId;
    ids["localId"] = localId;
    ids["peerId"] = peerId;
    Json::StreamWriterBuilder writer;
    writer["indentation"] = "";
    return Json::writeString(writer, ids) + "\n";
}

_P2PSessionInfo::_P2PSessionInfo(const _P2PSessionInfo &other)
    : id(other.id), status(other.status.load()), client(other.client), userData(other.userData), onRecv(other.onRecv)
{
}

_P2PSessionInfo &_P2PSessionInfo::operator=(const _P2PSessionInfo &other)
{
    id = other.id;
    status = other.status.load();
    client = other.client;
    userData = other.userData;
    onRecv = other.onRecv;
    return *this;
}

void _P2PSessionInfo::Reset()
{
    id = {};
    status = SESSION_UNKNOW;
    client = nullptr;
    userData.reset();
}

bool _P2PSessionInfo::IsConnected() const
{
    const int current = status;
    return current == SESSION_NEW || current == SESSION_CREATE_OK;
}

P2PNewChannel::P2PNewChannel(const _P2PChannelInfo &info) : m_info(info) {}

P2PNewChannel::~P2PNewChannel()
{
    DestorySession();
    DestroyChannel();
}

std::string P2PNewChannel::LocalId() const
{
    return m_info.localId;
}

std::string P2PNewChannel::PeerId() const
{
    return m_info.peerId;
}

std::string P2PNewChannel::GetChannelId() const
{
    return m_info.channelId;
}

void *P2PNewChannel::Context() const
{
    return m_info.context;
}

std::string P2PNewChannel::ConnectType() const
{
    const std::lock_guard lock(m_lock);
    return m_connectType;
}

void P2PNewChannel::SetConnecType(const std::string &connectType)
{
    const std::lock_guard lock(m_lock);
    m_connectType = connectType;
}

int P2PNewChannel::GetRTT() const
{
    return m_rtt;
}

void P2PNewChannel::SetRTT(int milliseconds)
{
    m_rtt = milliseconds;
}

bool P2PNewChannel::IsConnected() const
{
    const int status = m_status;
    return status == CHANNEL_NEW || status == CHANNEL_CREATE_OK;
}

bool P2PNewChannel::NeedReconnect() const
{
    const int status = m_status;
    return status == CHANNEL_CREATE_FAILED || status == CHANNEL_CLOSED;
}

void P2PNewChannel::OnChannelStatus(unsigned char status, const std::string &connectType)
{
    SetConnecType(connectType);
    ENGINE_LOG(info, "%s channel status:0x%x, connect type:%s", m_info.ToString().c_str(), status, connectType.c_str());
    if (status != CHANNEL_UNKNOW)
        m_status = status;
}

// The record closes its session at the end, whatever the host does to the fields and however often it copies them.
std::shared_ptr<_P2PSessionInfo> P2PNewChannel::makeSession(const _p2pSessionId &id) const
{
    const std::shared_ptr<_P2PSessionInfo> session(
        new _P2PSessionInfo, [client = m_info.client, opened = id](_P2PSessionInfo *record) mutable {
            callTransport(destroyP2PSession, client, opened);
            delete record;
        });
    session->client = m_info.client;
    session->id = id;
    return session;
}

std::shared_ptr<_P2PSessionInfo> P2PNewChannel::CreateSession()
{
    if (!m_isOpen) // the transport would only report later that the session has failed
        return nullptr;
    _p2pSessionId id;
    std::shared_ptr<_P2PSessionInfo> session, replaced;
    // Locked until the session is in the map, since its status may come at once.
    std::unique_lock lock(m_lock);
    const int result = callTransport(createP2PSession, m_info.client, m_info.channelId, nullptr, SESSION_NO_LIMIT, id);
    if (result >= 0 && id.session && id.id) {
        session = makeSession(id);
        replaced = std::exchange(m_sessions[id.id], session);
    }
    lock.unlock();
    if (!session)
        ENGINE_LOG(err, "CreateSession failed code %d", result);
    return session;
}

std::shared_ptr<_P2PSessionInfo> P2PNewChannel::NewSession(const _p2pSessionId &id)
{
    const std::shared_ptr<_P2PSessionInfo> session = makeSession(id);
    std::shared_ptr<_P2PSessionInfo> replaced = session; // released after the lock
    const std::lock_guard lock(m_lock);
    replaced.swap(m_sessions[id.id]);
    return session;
}

std::shared_ptr<_P2PSessionInfo> P2PNewChannel::GetSession(const _p2pSessionId &id) const
{
    return GetSession(id.id);
}

std::shared_ptr<_P2PSessionInfo> P2PNewChannel::GetSession(unsigned number) const
{
    const std::lock_guard lock(m_lock);
    const auto found = m_sessions.find(number);
    return found != m_sessions.end() ? found->second : nullptr;
}

P2PNewChannel::SessionMap P2PNewChannel::GetSessionMap() const
{
    const std::lock_guard lock(m_lock);
    return m_sessions;
}

void P2PNewChannel::DestorySession(const _p2pSessionId &id)
{
    std::unique_lock lock(m_lock);
    const auto entry = m_sessions.extract(id.id);
    lock.unlock(); // the host's data in the record may call the channel when it is released
}

void P2PNewChannel::DestorySession()
{
    SessionMap sessions;
    const std::lock_guard lock(m_lock);
    sessions.swap(m_sessions);
}

int P2PNewChannel::DestroyChannel()
{
    callTransport(destroyP2PChannel, m_info.client, m_info.channelId);
    return 0;
}

void P2PNewChannel::OnSessionStatus(const _p2pSessionId &id, unsigned char status)
{
    const std::shared_ptr<_P2PSessionInfo> session = GetSession(id);
    if (!session)
        return;
    session->status = status;
    if (status != SESSION_CREATE_FAILED && status != SESSION_CLOSED)
        return;
    DestorySession(id);
    ENGINE_LOG(err, "%s %d", status == SESSION_CLOSED ? "SESSION_CLOSED" : "SESSION_CREATE_FAILED", status);
}

void P2PNewChannel::OnChannelRecv(_p2pSessionId &id, const unsigned char *data, unsigned length)
{
    const std::shared_ptr<_P2PSessionInfo> session = GetSession(id);
    if (!session)
        return;
    std::unique_lock lock(m_lock);
    const auto receiver = session->onRecv; // it may replace itself
    lock.unlock();
    if (receiver)
        receiver(data, length);
}

void P2PNewChannel::dropReceiver(_P2PSessionInfo &session)
{
    std::function<void(const unsigned char *, unsigned)> receiver;
    const std::lock_guard lock(m_lock);
    receiver.swap(session.onRecv);
}

int P2PNewChannel::SendSessionData(_p2pSessionId &id, unsigned char *data, unsigned length)
{
    return callTransport(sendSessionData, m_info.client, id, data, length, true, sendTimeoutMs);
}

} // namespace zarn
