#include "p2p/P2PSession.h"

#include "common/Log.h"
#include "protocol/Framing.h"

namespace KESH {

using namespace KESHP2P;

namespace {

constexpr int sendTimeout = 10000;

} // namespace

P2PSession::P2PSession(P2PClientPtr client, const _p2pSessionId &id) : m_client(std::move(client)), m_id(id) {}

bool P2PSession::IsWorking() const
{
    const unsigned char status = m_status;
    return (status == SESSION_NEW || status == SESSION_CREATE_OK) && !m_isOutOfStep && !m_isDestroyed;
}

void P2PSession::SetStatus(unsigned char status)
{
    CORVANE_LOG("session status:%d.\n", status);
    m_status = status;
}

void P2PSession::SetRecvCallback(std::size_t bufferSize, SessionParser::Callback callback)
{
    CORVANE_LOG("session buf size is set to %zu\n", bufferSize);
    const auto deliver = [this, callback = std::move(callback)](const RelayMessage &message, std::string_view payload) {
        if (!m_isDestroyed)
            callback(message, payload);
    };
    const std::lock_guard lock(m_parserMutex);
    m_parser = std::make_shared<SessionParser>(bufferSize, deliver);
}

bool P2PSession::OnSessionData(std::string_view bytes)
{
    std::unique_lock lock(m_parserMutex);
    const std::shared_ptr<SessionParser> parser = m_parser;
    lock.unlock();
    if (m_status == SESSION_CLOSED || !parser || parser->feed(bytes))
        return true;
    lock.lock();
    m_parser.reset();
    m_isOutOfStep = true;
    return false;
}

int P2PSession::SendMessage(std::string_view body)
{
    std::optional<std::string> frame = MakeFrame(body);
    return frame ? SendData(*frame) : -1;
}

int P2PSession::SendData(std::string &bytes)
{
    if (m_isDestroyed)
        return 0;
    _p2pSessionId id = m_id;
    const int length = static_cast<int>(bytes.size());
    const int sent = sendSessionData(m_client.get(), id, reinterpret_cast<unsigned char *>(bytes.data()), length, false,
                                     sendTimeout);
    if (sent != length)
        CORVANE_LOG("send data error, sendlen:%d, datalen:%d.\n", sent, length);
    return sent;
}

void P2PSession::DestroySession()
{
    if (!m_isDestroyed.exchange(true)) {
        CORVANE_LOG("start to destroy session:%u.\n", number());
        _p2pSessionId id = m_id;
        destroyP2PSession(m_client.get(), id);
        CORVANE_LOG("finish to destroy session:%u.\n", number());
    }
    const std::lock_guard lock(m_parserMutex);
    m_parser.reset();
}

} // namespace KESH
