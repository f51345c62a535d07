#pragma once

#include "net/socket.h"

namespace KESHBase {

// A socket that reports whole packets.
class asyncPacketSocket : public sigslot::hasSlots
{
public:
    explicit asyncPacketSocket(std::unique_ptr<asyncSocket> wrapped);
    virtual ~asyncPacketSocket();

    socketAddress getLocalAddress() const { return m_socket->getLocalAddress(); }
    socketAddress getRemoteAddress() const { return m_socket->getRemoteAddress(); }
    int bind(const socketAddress &address) { return m_socket->bind(address); }
    int connect(const socketAddress &address) { return m_socket->connect(address); }
    int send(const void *data, std::size_t length) { return m_socket->send(data, length); }
    virtual int sendTo(const void *data, std::size_t length, const socketAddress &to)
    {
        return m_socket->sendTo(data, length, to);
    }
    int close() { return m_socket->close(); }
    int setOption(int option, int value) { return m_socket->setOption(option, value); }
    int getError() const { return m_socket->getError(); }
    void setError(int error) { m_socket->setError(error); }

    sigslot::signal<const char *, std::size_t, const socketAddress &, asyncPacketSocket *> signalReadPacket;

protected:
    std::unique_ptr<asyncSocket> m_socket;
};

class asyncUDPSocket : public asyncPacketSocket
{
public:
    explicit asyncUDPSocket(std::unique_ptr<asyncSocket> wrapped);

private:
    void onReadEvent(asyncSocket *);

    static constexpr std::size_t bufferSize = 65536;
    const std::unique_ptr<char[]> m_buffer{new char[bufferSize]};
};

} // namespace KESHBase
