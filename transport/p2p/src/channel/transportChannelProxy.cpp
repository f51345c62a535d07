/*
 * Stands in for a channel whose implementation may come later. Until `setImplementation` is
 * called, options are queued and sends fail with `ERROR_WOULD_BLOCK`; afterwards calls go to the
 * implementation and its signals are emitted again as the proxy's own.
 */
#include "channel/transportChannelProxy.h"

#include "net/errors.h"
#include "signalling/transport.h"

#include <utility>

namespace KESHP2P {

transportChannelProxy::~transportChannelProxy()
{
    if (m_impl) {
        // Comes before the transport ends the channel, so that no signal from it reaches a proxy
        // under destruction.
        disconnectImplementation();
        m_impl->getTransport().destroyChannel();
    }
}

void transportChannelProxy::disconnectImplementation()
{
    m_impl->signalStateChange.disconnect(this);
    m_impl->signalReadPacket.disconnect(this);
    m_impl->signalRouteChange.disconnect(this);
}

// `impl` must not be null. A replaced implementation is disconnected but not destroyed.
void transportChannelProxy::setImplementation(transportChannelImpl *impl)
{
    if (m_impl)
        disconnectImplementation();
    m_impl = impl;
    m_impl->signalStateChange.connect(this, &transportChannelProxy::onStateChange);
    m_impl->signalReadPacket.connect(this, &transportChannelProxy::onReadPacket);
    m_impl->signalRouteChange.connect(this, &transportChannelProxy::onRouteChange);
    // Replayed in the order they were set, so the last value of a repeated option wins.
    for (const auto &[option, value] : std::exchange(m_pendingOptions, {}))
        m_impl->setOption(option, value);
}

int transportChannelProxy::sendPacket(const char *data, std::size_t size)
{
    return m_impl ? m_impl->sendPacket(data, size) : -1;
}

int transportChannelProxy::setOption(int option, int value)
{
    if (m_impl)
        return m_impl->setOption(option, value);
    m_pendingOptions.emplace_back(option, value);
    return 0;
}

int transportChannelProxy::getError() const
{
    return m_impl ? m_impl->getError() : KESHBase::ERROR_WOULD_BLOCK;
}

void transportChannelProxy::onStateChange(transportChannel *channel, bool readableChanged)
{
    if (readableChanged)
        setReadable(channel->readable());
    else
        setWritable(channel->writable());
}

void transportChannelProxy::onReadPacket(transportChannel *, connection *from, const char *data, std::size_t size)
{
    // Passes the proxy as the channel, so receivers do not see the implementation.
    signalReadPacket.emit(this, from, data, size);
}

void transportChannelProxy::onRouteChange(transportChannel *, const KESHBase::socketAddress &remote)
{
    signalRouteChange.emit(this, remote);
}

} // namespace KESHP2P
