#include "ports/udpPort.h"

#include "base/log.h"
#include "net/errors.h"
#include "ports/connection.h"

namespace KESHP2P {

udpPort::udpPort(KESHBase::thread &thread, const KESHBase::network &network, const socketAddress &localAddress,
                 const char *type)
    : port(thread, type, network), m_socket(createPacketSocket(PROTO_UDP, localAddress.family()))
{
    if (m_socket) {
        m_socket->signalReadPacket.connect(this, &udpPort::onPacket);
        if (m_socket->bind(localAddress) < 0)
            P2P_LOG(ERROR, "bind %s", KESHBase::errorText(m_socket->getError()).c_str());
    }
}

udpPort::~udpPort()
{
    m_socket.reset();
}

void udpPort::prepareAddress()
{
    // An unbound socket has the address zero, for which the peer would end the whole negotiation.
    if (const socketAddress address = localAddress(); address.hasIP())
        addAddress(address, protocolToString(PROTO_UDP), true);
    else
        signalAddressError.emit(this);
}

connection *udpPort::createConnection(const candidate &remote, candidateOrigin)
{
    return remote.protocol == protocolToString(PROTO_UDP) ? addConnection(new proxyConnection(*this, 0, remote))
                                                          : nullptr;
}

int udpPort::sendTo(const char *data, std::size_t size, const socketAddress &address, bool)
{
    const int sent = m_socket ? m_socket->sendTo(data, size, address) : -1;
    if (sent < 0)
        m_error = m_socket ? m_socket->getError() : KESHBase::ERROR_NOT_CONNECTED;
    return sent;
}

void udpPort::onPacket(const char *data, std::size_t size, const socketAddress &source, KESHBase::asyncPacketSocket *)
{
    dispatchPacket(data, size, source);
}

} // namespace KESHP2P
