#pragma once

#include "base/sigslot.h"
#include "net/socketAddress.h"

#include <memory>

namespace KESHBase {

enum socketState { SOCKET_CLOSED, SOCKET_CONNECTING, SOCKET_CONNECTED };

// Results are those of the system calls; after a failure `getError` gives a number of net/errors.h.
class socket
{
public:
    virtual ~socket() = default;

    virtual socketAddress getLocalAddress() const = 0;
    virtual socketAddress getRemoteAddress() const = 0;
    virtual int bind(const socketAddress &address) = 0;
    virtual int connect(const socketAddress &address) = 0;
    virtual int send(const void *data, std::size_t length) = 0;
    virtual int sendTo(const void *data, std::size_t length, const socketAddress &address) = 0;
    virtual int recv(void *buffer, std::size_t size) = 0;
    virtual int recvFrom(void *buffer, std::size_t size, socketAddress *sender) = 0;
    virtual int listen(int backlog) = 0;
    virtual std::unique_ptr<socket> accept(socketAddress *peer) = 0;
    virtual int close() = 0;
    virtual int getError() const = 0;
    virtual void setError(int error) = 0;
    virtual socketState getState() const = 0;
    virtual int estimateMTU(std::uint16_t *mtu) = 0;
    // The only option is path MTU discovery: the value 1 forbids fragmentation.
    virtual int setOption(int option, int value) = 0;
};

// A non-blocking socket. Each event fires once and is armed again by the matching operation.
class asyncSocket : public socket, public sigslot::hasSlots
{
public:
    sigslot::signal<asyncSocket *> signalReadEvent;
    sigslot::signal<asyncSocket *> signalWriteEvent;
    sigslot::signal<asyncSocket *> signalConnectEvent;
    sigslot::signal<asyncSocket *, int> signalCloseEvent;
    sigslot::signal<asyncSocket *, int> signalErrorEvent;
};

class socketFactory
{
public:
    virtual ~socketFactory() = default;

    // Both give null when the system has no socket to give.
    virtual std::unique_ptr<socket> createSocket(int type, int family) = 0;
    virtual std::unique_ptr<asyncSocket> createAsyncSocket(int type, int family) = 0;
};

const int kForever = -1;

// What a message queue waits in. Only `wakeUp` may be called from another thread.
class socketServer : public socketFactory
{
public:
    // Delivers socket events until it is woken or the time is up. False when waiting itself failed.
    virtual bool wait(int ms, bool serveSockets) = 0;
    virtual void wakeUp() = 0;
    // Ends the `wait` from which the caller was called, if any. Unlike `wakeUp` it costs no system call.
    virtual void interrupt() = 0;
};

} // namespace KESHBase
