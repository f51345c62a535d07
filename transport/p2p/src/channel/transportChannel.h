#pragma once

#include "base/sigslot.h"
#include "net/socketAddress.h"

#include <json/forwards.h>

#include <atomic>

namespace KESHP2P {

class connection;
class transport;

// A datagram path to one peer. It is used on the network thread; the two flags may be read from any.
class transportChannel : public sigslot::hasSlots
{
public:
    virtual ~transportChannel() = default;

    virtual int sendPacket(const char *data, std::size_t size) = 0;
    virtual int setOption(int option, int value) = 0;
    virtual int getError() const = 0;

    bool readable() const { return m_readable; }
    bool writable() const { return m_writable; }

    // True when the readable flag changed, false when the writable flag did.
    sigslot::signal<transportChannel *, bool> signalStateChange;
    sigslot::signal<transportChannel *, connection *, const char *, std::size_t> signalReadPacket;
    sigslot::signal<transportChannel *, const KESHBase::socketAddress &> signalRouteChange;
    sigslot::signal<transportChannel *> signalDestroyed;

protected:
    void setReadable(bool value)
    {
        if (m_readable.exchange(value) != value)
            signalStateChange.emit(this, true);
    }

    void setWritable(bool value)
    {
        if (m_writable.exchange(value) != value)
            signalStateChange.emit(this, false);
    }

private:
    std::atomic<bool> m_readable{false};
    std::atomic<bool> m_writable{false};
};

enum channelState { CHANNEL_STATE_WRITABLE = 1, CHANNEL_STATE_LOST = 3 };

// A channel as its transport sees it.
class transportChannelImpl : public transportChannel
{
public:
    virtual transport &getTransport() const = 0;
    virtual void connect() = 0;
    virtual void onRemoteCandidate(const Json::Value &element) = 0;

    sigslot::signal<bool, bool> signalLinkKind; // direct, local
    sigslot::signal<int> signalChannelState;
    sigslot::signal<int, const std::string &> signalRttReport; // milliseconds, the connection's description
    sigslot::signal<transportChannelImpl *, const Json::Value &> signalCandidatesReady;
};

} // namespace KESHP2P
