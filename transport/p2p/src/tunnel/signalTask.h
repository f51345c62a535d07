#pragma once

#include "signalling/sessionManager.h"
#include "tunnel/clientCallbacks.h"

namespace KESHP2P {

// Carries signalling messages between the caller and the session manager.
class signalTask : public KESHBase::messageHandler, public sigslot::hasSlots
{
public:
    signalTask(const clientCallbacks &callbacks, sessionManager &manager);

    // From any thread.
    void setSending(bool isSending) { m_sending = isSending; }
    void stopReceiving() { m_receiving = false; }
    void queueIncoming(Json::Value message);

private:
    void onMessage(KESHBase::message *msg) override;
    void onOutgoingMessage(unsigned char type, const std::string &from, const std::string &to,
                           const Json::Value &message);

    const clientCallbacks &m_callbacks;
    sessionManager &m_manager;
    std::atomic<bool> m_sending{false};
    std::atomic<bool> m_receiving{true};
};

} // namespace KESHP2P
