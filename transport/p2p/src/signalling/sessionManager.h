#pragma once

#include "allocator/portAllocator.h"
#include "signalling/session.h"

namespace KESHP2P {

class sessionClient
{
public:
    virtual void onCreateChannel(session *created, bool incoming) = 0;
    virtual void onDestroyChannel(session *destroyed) = 0;
    virtual ~sessionClient() = default;
};

// The signalling sessions of one client: routes messages to them and collects what they send. Used on the session
// thread; every session must be destroyed while both threads still run.
class sessionManager : public sigslot::hasSlots
{
public:
    sessionManager(portAllocator &allocator, KESHBase::thread &sessionThread, KESHBase::thread *streamThread)
        : m_portAllocator(allocator)
        , m_sessionThread(sessionThread)
        , m_streamThread(streamThread ? *streamThread : sessionThread)
    {
    }

    portAllocator &allocator() const { return m_portAllocator; }
    KESHBase::thread &sessionThread() const { return m_sessionThread; }
    KESHBase::thread &streamThread() const { return m_streamThread; }

    // A time-out below 1 means 20 seconds.
    session *createSession(const std::string &localId, const std::string &remoteId, const std::string &transId,
                           bool incoming, int timeoutMs);
    void destroySession(const std::string &transId);
    void onIncomingMessage(const Json::Value &message);

    sessionClient *client = nullptr;
    int streamMode = 0; // for new sessions; see pseudoTcp
    sigslot::localSignal<unsigned char, const std::string &, const std::string &, const Json::Value &>
        signalSendMessage;

private:
    void onSessionMessage(unsigned char type, const std::string &from, const std::string &to,
                          const Json::Value &message);

    portAllocator &m_portAllocator;
    KESHBase::thread &m_sessionThread;
    KESHBase::thread &m_streamThread;
    std::map<std::string, std::unique_ptr<session>> m_sessions;
};

} // namespace KESHP2P
