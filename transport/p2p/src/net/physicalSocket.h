#pragma once

#include "net/physicalSocketServer.h"

namespace KESHBase {

// A system socket that remembers its last error. On its own it is blocking and reports no events.
class physicalSocket : public asyncSocket
{
public:
    // Takes over `descriptor`, which is a connected socket, when one is given.
    explicit physicalSocket(physicalSocketServer &server, int descriptor = -1);
    ~physicalSocket() override;

    virtual bool create(int type, int family);

    socketAddress getLocalAddress() const override;
    socketAddress getRemoteAddress() const override;
    int bind(const socketAddress &address) override;
    int connect(const socketAddress &address) override;
    int send(const void *data, std::size_t length) override;
    int sendTo(const void *data, std::size_t length, const socketAddress &address) override;
    int recv(void *buffer, std::size_t size) override;
    int recvFrom(void *buffer, std::size_t size, socketAddress *sender) override;
    int listen(int backlog) override;
    std::unique_ptr<socket> accept(socketAddress *peer) override;
    int close() override;
    int getError() const override { return m_error; }
    void setError(int error) override { m_error = error; }
    socketState getState() const override { return m_state; }
    int estimateMTU(std::uint16_t *mtu) override;
    int setOption(int option, int value) override;

protected:
    virtual void enableEvents(unsigned events) { m_enabledEvents |= events; }

    physicalSocketServer &m_server;
    socketState m_state = SOCKET_CLOSED;
    int m_descriptor;
    unsigned m_enabledEvents = 0;

private:
    int noteResult(long result);
    int noteSendResult(long result);

    int m_error = 0;
};

// A non-blocking socket whose events the server delivers.
class socketDispatcher : public dispatcher, public physicalSocket
{
public:
    explicit socketDispatcher(physicalSocketServer &server, int descriptor = -1);
    ~socketDispatcher() override;

    bool create(int type, int family) override;
    int close() override;

    unsigned getRequestedEvents() const override { return m_enabledEvents; }
    void onPreEvent(unsigned events) override;
    void onEvent(unsigned events, int error) override;
    int getDescriptor() const override { return m_descriptor; }

private:
    void enableEvents(unsigned events) override;
    void watch();
};

} // namespace KESHBase
