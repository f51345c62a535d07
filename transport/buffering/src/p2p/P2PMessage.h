#pragma once

#include "common/MsgListManager.h"

namespace KESH {

// The outgoing message list of a peer-to-peer stream session. Application messages travel through the relay session,
// so nothing is queued here at present and no thread sends from the list.
class P2PMessage
{
public:
    P2PMessage();

    MsgListManager &list() { return m_messages; }
    // Only logs: there is no sending thread to wait for.
    int Stop();

    // A whole frame with a client command; empty when it is too large.
    static std::string SerializeMessage(const OutgoingMessage &message);

private:
    MsgListManager m_messages;
};

} // namespace KESH
