#include "net/asyncPacketSocket.h"

namespace KESHBase {

asyncPacketSocket::asyncPacketSocket(std::unique_ptr<asyncSocket> wrapped) : m_socket(std::move(wrapped)) {}

asyncPacketSocket::~asyncPacketSocket()
{
    m_socket.reset();
}

asyncUDPSocket::asyncUDPSocket(std::unique_ptr<asyncSocket> wrapped) : asyncPacketSocket(std::move(wrapped))
{
    m_socket->signalReadEvent.connect(this, &asyncUDPSocket::onReadEvent);
}

void asyncUDPSocket::onReadEvent(asyncSocket *)
{
    socketAddress sender;
    const int length = m_socket->recvFrom(m_buffer.get(), bufferSize, &sender);
    if (length >= 0)
        signalReadPacket.emit(m_buffer.get(), static_cast<std::size_t>(length), sender, this);
}

} // namespace KESHBase
