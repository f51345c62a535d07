#pragma once

#include "ports/udpPort.h"
#include "stun/stunRequest.h"

namespace KESHP2P {

// A server-reflexive port: it offers the address that a STUN server sees, and keeps asking so that the NAT keeps it.
class stunPort : public udpPort
{
public:
    stunPort(KESHBase::thread &thread, const KESHBase::network &network, const socketAddress &localAddress,
             const socketAddress &serverAddress);
    ~stunPort() override;

    void prepareAddress() override { requestBinding(0); }

private:
    friend class stunPortBindingRequest;

    void requestBinding(int delayMs);
    void onPacket(const char *data, std::size_t size, const socketAddress &source,
                  KESHBase::asyncPacketSocket *) override;
    void onSendPacket(const char *data, std::size_t size, stunRequest *);

    const socketAddress m_serverAddress;
    stunRequestManager m_requests;
};

} // namespace KESHP2P
