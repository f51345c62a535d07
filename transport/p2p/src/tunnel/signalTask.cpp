#include "tunnel/signalTask.h"

#include "base/log.h"

namespace KESHP2P {

signalTask::signalTask(const clientCallbacks &callbacks, sessionManager &manager)
    : m_callbacks(callbacks), m_manager(manager)
{
    manager.signalSendMessage.connect(this, &signalTask::onOutgoingMessage);
}

void signalTask::queueIncoming(Json::Value message)
{
    m_manager.sessionThread().post(this, 0, KESHBase::wrapData(std::move(message)));
}

void signalTask::onMessage(KESHBase::message *msg)
{
    if (m_receiving && !msg->value<Json::Value>().isNull())
        m_manager.onIncomingMessage(msg->value<Json::Value>());
}

void signalTask::onOutgoingMessage(unsigned char type, const std::string &from, const std::string &to,
                                   const Json::Value &message)
{
    if (!m_sending)
        return;
    std::string text = message.toStyledString();
    _uint8Array bytes{reinterpret_cast<unsigned char *>(text.data()), static_cast<std::uint32_t>(text.size())};
    const P2PSignalHandler handler = m_callbacks.signalHandler;
    _KESHP2PClient *const record = m_callbacks.record;
    if (!handler || !record || handler(record, type, from, to, &bytes, 0) < 0)
        P2P_LOG(ERROR, "############Send P2P Signal Message From %s To %s Failed", from.c_str(), to.c_str());
}

} // namespace KESHP2P
