#pragma once

#include "channel/transportChannel.h"

namespace KESHP2P {

// A stable front for the transport's channel. Destroying it destroys that channel.
class transportChannelProxy : public transportChannel
{
public:
    ~transportChannelProxy() override;

    void setImplementation(transportChannelImpl *impl);
    transportChannelImpl *implementation() const { return m_impl; }

    int sendPacket(const char *data, std::size_t size) override;
    int setOption(int option, int value) override;
    int getError() const override;

private:
    void disconnectImplementation();
    void onStateChange(transportChannel *channel, bool readableChanged);
    void onReadPacket(transportChannel *, connection *from, const char *data, std::size_t size);
    void onRouteChange(transportChannel *, const KESHBase::socketAddress &remote);

    transportChannelImpl *m_impl = nullptr;
    std::vector<std::pair<int, int>> m_pendingOptions;
};

} // namespace KESHP2P
