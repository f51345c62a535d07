#include "p2p/P2PMessage.h"

#include "common/Log.h"
#include "protocol/Builders.h"
#include "protocol/Framing.h"

namespace KESH {

P2PMessage::P2PMessage()
{
    m_messages.SetSerializer(SerializeMessage);
}

int P2PMessage::Stop()
{
    CORVANE_LOG("%p: P2PMessage start__\n", static_cast<void *>(this));
    CORVANE_LOG("%p: P2PMessage end__\n", static_cast<void *>(this));
    return 0;
}

std::string P2PMessage::SerializeMessage(const OutgoingMessage &message)
{
    const std::optional<std::string> frame = MakeFrame(SerializePeerCommand(message));
    if (!frame)
        CORVANE_LOG("serialize xmpp msg to clientcmd error...\n");
    return frame.value_or("");
}

} // namespace KESH
