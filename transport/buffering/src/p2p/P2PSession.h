#pragma once

#include "p2p/SessionParser.h"

#include <Wendal/P2PClient.h>

#include <atomic>
#include <mutex>

namespace KESH {

// The transport client lives as long as a channel or a session may call it.
using P2PClientPtr = std::shared_ptr<KESHP2P::_KESHP2PClient>;

// One byte stream within a P2PChannel, which creates and destroys it. Thread-safe.
class P2PSession
{
public:
    P2PSession(P2PClientPtr client, const KESHP2P::_p2pSessionId &id);

    std::uint32_t number() const { return m_id.id; }
    bool IsWorking() const;
    void SetStatus(unsigned char status);

    // Without a callback received bytes are ignored. It runs on the transport's thread, without a lock.
    void SetRecvCallback(std::size_t bufferSize, SessionParser::Callback callback);
    // False when the bytes have ended the session.
    bool OnSessionData(std::string_view bytes);

    // Sends a serialised RelayMessage behind its length. Returns the bytes sent, or the transport's negative result.
    int SendMessage(std::string_view body);

    // Does not wait for a callback that is running, which may be the very one that asked for this.
    void DestroySession();

private:
    int SendData(std::string &bytes);

    const P2PClientPtr m_client;
    const KESHP2P::_p2pSessionId m_id;
    std::atomic<unsigned char> m_status{KESHP2P::SESSION_CLOSED};
    std::atomic<bool> m_isOutOfStep{false};
    std::atomic<bool> m_isDestroyed{false};

    std::mutex m_parserMutex; // guards the pointer; only the transport's thread feeds the parser
    std::shared_ptr<SessionParser> m_parser;
};

using P2PSessionPtr = std::shared_ptr<P2PSession>;

} // namespace KESH
