#include "signalling/sessionManager.h"

#include "base/log.h"

namespace KESHP2P {

session *sessionManager::createSession(const std::string &localId, const std::string &remoteId,
                                       const std::string &transId, bool incoming, int timeoutMs)
{
    const int defaultTimeoutMs = 20000;
    destroySession(transId);
    auto *created = new session(*this, localId, remoteId, transId, timeoutMs > 0 ? timeoutMs : defaultTimeoutMs);
    m_sessions[transId].reset(created);
    created->signalSendMessage.connect(this, &sessionManager::onSessionMessage);
    if (client)
        client->onCreateChannel(created, incoming);
    return created;
}

void sessionManager::destroySession(const std::string &transId)
{
    auto entry = m_sessions.extract(transId);
    if (!entry)
        return;
    if (client)
        client->onDestroyChannel(entry.mapped().get());
    // Deleted later: a callback that stops the client may be running inside one of this session's signals.
    entry.mapped()->close();
    m_sessionThread.dispose(std::move(entry.mapped()));
}

void sessionManager::onSessionMessage(unsigned char type, const std::string &from, const std::string &to,
                                      const Json::Value &message)
{
    signalSendMessage.emit(type, from, to, message);
}

void sessionManager::onIncomingMessage(const Json::Value &message)
{
    P2P_LOG(ERROR, "incoming message Handler: %s", toLogText(message).c_str());
    const bool isReadable = isWellFormed(message);
    const auto text = [&](const char *name) { return isReadable ? message[name].asString() : ""; };
    const std::string to = text("dstId"), from = text("srcId"), transId = text("transId");
    if (to.empty() || from.empty() || transId.empty()) {
        P2P_LOG(ERROR, "incoming message illegality!!");
        return;
    }

    const int type = message["type"].asInt();
    if (const auto found = m_sessions.find(transId); found != m_sessions.end()) {
        // Other types are error notices, which come from the service and not from the peer.
        session &known = *found->second;
        const bool claimsToBePeer = type >= SIGNAL_INITIATE && type <= SIGNAL_TERMINATE;
        if (claimsToBePeer && (from != known.remoteId() || to != known.localId()))
            P2P_LOG(ERROR, "incoming message illegality!!");
        else
            known.onSignalMessage(message);
    } else if (type == SIGNAL_INITIATE) {
        createSession(to, from, transId, true, message["timeout"].asInt())->onSignalMessage(message);
    } else if (type == SIGNAL_ACCEPT) {
        Json::Value reject = makeSignalMessage(SIGNAL_REJECT, to, from, transId);
        reject["error"] = "p2p signal message error";
        signalSendMessage.emit(THROUGH_NAT_INFO, to, from, reject);
    }
}

} // namespace KESHP2P
