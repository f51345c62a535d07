#pragma once

#include "ports/port.h"

namespace KESHP2P {

// A host port: it offers the address of its own UDP socket.
class udpPort : public port
{
public:
    udpPort(KESHBase::thread &thread, const KESHBase::network &network, const socketAddress &localAddress,
            const char *type = LOCAL_PORT_TYPE);
    ~udpPort() override;

    void prepareAddress() override;
    connection *createConnection(const candidate &remote, candidateOrigin) override;
    int sendTo(const char *data, std::size_t size, const socketAddress &address, bool) override;
    int setOption(int option, int value) override { return m_socket ? m_socket->setOption(option, value) : -1; }
    int getError() const override { return m_error; }

protected:
    virtual void onPacket(const char *data, std::size_t size, const socketAddress &source,
                          KESHBase::asyncPacketSocket *);
    socketAddress localAddress() const { return m_socket ? m_socket->getLocalAddress() : socketAddress(); }

private:
    int m_error = 0;
    std::unique_ptr<KESHBase::asyncPacketSocket> m_socket; // null when the system had none to give
};

} // namespace KESHP2P
