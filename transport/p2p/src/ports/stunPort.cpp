#include "ports/stunPort.h"

#include "base/clock.h"
#include "base/log.h"
#include "net/errors.h"

namespace KESHP2P {

// Each request schedules the next one.
class stunPortBindingRequest : public stunRequest
{
public:
    explicit stunPortBindingRequest(stunPort &owner) : m_port(owner) {}

private:
    static constexpr int bindingRefreshMs = 10000, retryDelayMs = 50, retryLimitMs = 50000;

    void prepare(stunMessage &request) override { request.type = STUN_BINDING_REQUEST; }

    void onResponse(const stunMessage &response) override
    {
        const socketAddress *mapped = response.getAddress(STUN_ATTR_MAPPED_ADDRESS);
        if (!mapped)
            P2P_LOG(ERROR, "Binding response missing mapped address.");
        else if (mapped->ip().isNone())
            P2P_LOG(ERROR, "Binding address has bad family");
        else
            m_port.addAddress(*mapped, protocolToString(PROTO_UDP), true);
        m_port.requestBinding(bindingRefreshMs);
    }

    void onErrorResponse(const stunMessage &response) override
    {
        if (const stunErrorCodeAttribute *error = response.getErrorCode()) {
            P2P_LOG(ERROR, "Binding error response: class=%d number=%d reason=%s", error->errorClass, error->number,
                    error->reason.c_str());
        } else {
            P2P_LOG(ERROR, "Bad allocate response error code");
        }
        fail(bindingRefreshMs);
    }

    void onTimeout() override
    {
        P2P_LOG(ERROR, "Binding request timed out from %s (%s)", m_port.localAddress().toString().c_str(),
                m_port.getNetwork().name.c_str());
        fail(retryDelayMs);
    }

    void fail(int nextDelayMs)
    {
        m_port.signalAddressError.emit(&m_port);
        if (KESHBase::nowMs() - m_startTime <= retryLimitMs)
            m_port.requestBinding(nextDelayMs);
    }

    stunPort &m_port;
    const std::int64_t m_startTime = KESHBase::nowMs();
};

stunPort::stunPort(KESHBase::thread &thread, const KESHBase::network &network, const socketAddress &localAddress,
                   const socketAddress &serverAddress)
    : udpPort(thread, network, localAddress, STUN_PORT_TYPE), m_serverAddress(serverAddress), m_requests(thread)
{
    m_requests.signalSendPacket.connect(this, &stunPort::onSendPacket);
}

stunPort::~stunPort()
{
    m_requests.clear();
}

void stunPort::requestBinding(int delayMs)
{
    m_requests.send(std::make_unique<stunPortBindingRequest>(*this), delayMs);
}

void stunPort::onPacket(const char *data, std::size_t size, const socketAddress &source, KESHBase::asyncPacketSocket *)
{
    if (!m_requests.checkResponse(data, size))
        dispatchPacket(data, size, source);
}

void stunPort::onSendPacket(const char *data, std::size_t size, stunRequest *)
{
    if (sendTo(data, size, m_serverAddress, false) < 0)
        P2P_LOG(ERROR, "sendto %s", KESHBase::errorText(getError()).c_str());
}

} // namespace KESHP2P
