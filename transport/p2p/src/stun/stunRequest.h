#pragma once

#include "base/thread.h"
#include "stun/stunMessage.h"

namespace KESHP2P {

class stunRequestManager;

// One outgoing STUN transaction, which retransmits itself until it is answered or times out.
class stunRequest : public KESHBase::messageHandler
{
public:
    explicit stunRequest(stunFraming framing = FRAMING_CLASSIC);

    const std::string &transactionId() const { return m_message.transactionId; }
    void onMessage(KESHBase::message *msg) override;

protected:
    virtual void prepare(stunMessage &) {}
    virtual void onResponse(const stunMessage &) {}
    virtual void onErrorResponse(const stunMessage &) {}
    virtual void onTimeout() {}
    // Milliseconds until the next transmission, or until the time-out once it has set m_timedOut.
    virtual int getNextDelay();

    bool m_timedOut = false;
    int m_sendCount = 0;
    std::int64_t m_lastSendTime = 0;

private:
    friend class stunRequestManager;
    enum { MSG_SEND = 1, MSG_SEND_ONCE = 2 };

    stunRequestManager *m_manager = nullptr;
    stunMessage m_message;
    bool m_prepared = false;
};

// The pending transactions of one owner. A request has left the table by the time one of its handlers runs, so the
// handler may clear the manager.
class stunRequestManager
{
public:
    explicit stunRequestManager(KESHBase::thread &thread) : m_thread(thread) {}

    void send(std::unique_ptr<stunRequest> request, int delayMs = 0);
    // Transmits at once and waits for no response.
    void sendOnce(stunRequest &request);
    std::unique_ptr<stunRequest> remove(const std::string &transactionId);
    void clear() { m_requests.clear(); }
    bool isPending(const std::string &transactionId) const;

    // True when the message answered a pending request.
    bool checkResponse(const stunMessage &response);
    bool checkResponse(const char *data, std::size_t length);

    sigslot::signal<const char *, std::size_t, stunRequest *> signalSendPacket;

private:
    friend class stunRequest;

    KESHBase::thread &m_thread;
    std::map<std::string, std::unique_ptr<stunRequest>> m_requests;
};

} // namespace KESHP2P
