#pragma once

#include "ports/port.h"
#include "stun/stunRequest.h"

namespace KESHP2P {

// A local port paired with a remote candidate. It is readable while the peer pings it and writable while its own pings
// are answered; when both have timed out it deletes itself through a message. Used on the port's thread only.
class connection : public KESHBase::messageHandler, public sigslot::hasSlots
{
public:
    enum readStateType { READABLE, READ_TIMEOUT };
    enum writeStateType { WRITABLE, WRITE_PENDING, WRITE_TIMEOUT };

    connection(port &owner, std::size_t localCandidateIndex, const candidate &remote);
    ~connection() override;

    virtual int send(const char *data, std::size_t size) = 0;
    virtual int getError() const = 0;

    // Null once the port has announced its destruction.
    port *getPort() const { return m_port; }
    const candidate &localCandidate() const;
    const candidate &remoteCandidate() const { return m_remoteCandidate; }
    readStateType readState() const { return m_readState; }
    writeStateType writeState() const { return m_writeState; }
    std::uint32_t rtt() const { return m_rtt; }
    std::int64_t lastPingSent() const { return m_lastPingSent; }
    std::string toString() const;

    void ping(std::int64_t now);
    void receivedPing();
    void updateState(std::int64_t now);
    // Stops using the connection for sending; it lives on while the peer pings it.
    void prune();
    void destroy();

    void onReadPacket(const char *data, std::size_t size);
    void onMessage(KESHBase::message *) override { delete this; }

    sigslot::signal<connection *> signalStateChange;
    sigslot::signal<connection *> signalDestroyed;
    sigslot::signal<connection *, const char *, std::size_t> signalReadPacket;

protected:
    std::uint64_t m_bytesSent = 0;

private:
    friend class connectionRequest;
    enum { MSG_DELETE_CONNECTION = 1 };

    void setReadState(readStateType state);
    void setWriteState(writeStateType state);
    void resumePinging();
    void checkDead();
    void onConnectionRequestResponse(const stunMessage &response, std::uint32_t sample);
    void onSendStunPacket(const char *data, std::size_t size, stunRequest *);
    void onPortDestory(port *destroyed);

    bool m_pruned = false;
    bool m_destroyed = false;
    readStateType m_readState = READ_TIMEOUT;
    writeStateType m_writeState = WRITE_PENDING;
    port *m_port;
    KESHBase::thread &m_thread;
    const std::size_t m_localCandidateIndex;
    const candidate m_remoteCandidate;
    std::uint32_t m_rtt = 0;
    std::uint32_t m_rttSamples = 0;
    std::int64_t m_lastPingSent = 0;
    std::int64_t m_lastPingReceived = 0;
    std::uint64_t m_bytesReceived = 0;
    std::vector<std::int64_t> m_pingsSinceLastResponse;
    stunRequestManager m_requests;
};

// Sends through its port.
class proxyConnection : public connection
{
public:
    using connection::connection;
    int send(const char *data, std::size_t size) override;
    int getError() const override { return m_error; }

private:
    int m_error = 0;
};

} // namespace KESHP2P
