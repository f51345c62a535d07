#pragma once

#include "base/thread.h"
#include "channel/transportChannel.h"
#include "ports/candidate.h"

#include <json/value.h>

namespace KESHP2P {

class sessionManager;

// The bridge between a signalling session (session thread) and its datagram channel (stream thread). It also reads and
// writes candidates as JSON. Its signals are emitted on the session thread, except signalLinkKind.
class transport : public KESHBase::messageHandler, public sigslot::hasSlots
{
public:
    explicit transport(sessionManager &manager);

    // Both wait for the stream thread.
    transportChannelImpl *getChannel();
    void destroyChannel();
    void connectChannel();
    bool hasChannel();
    bool writable() const { return m_writable; }

    // Stops at the first candidate that is refused. `message` and `element` must be well-formed.
    bool onRemoteCandidates(const Json::Value &message);
    bool parseCandidate(const Json::Value &element, candidate &parsed);
    static bool writeCandidates(const std::vector<candidate> &candidates, Json::Value &out);

    void onMessage(KESHBase::message *msg) override;

    sigslot::localSignal<transport *> signalWritableState;
    sigslot::localSignal<transport *> signalConnecting;
    sigslot::signal<bool, bool> signalLinkKind;
    sigslot::localSignal<int> signalChannelState;
    sigslot::localSignal<transport *, const std::vector<Json::Value> &> signalSendCandidates;
    sigslot::localSignal<transport *, const std::string &> signalCandidateError;

protected:
    virtual transportChannelImpl *createTransportChannel() = 0;
    virtual void destroyTransportChannel(transportChannelImpl *channel) = 0;

    sessionManager &m_manager;

private:
    enum {
        MSG_CREATE_CHANNEL = 1,
        MSG_DESTROY_CHANNEL = 2,
        MSG_CONNECT_CHANNELS = 3,
        MSG_REMOTE_CANDIDATE = 5,
        MSG_WRITABLE_STATE = 7,
        MSG_SEND_CANDIDATES = 8,
        MSG_CONNECTING = 9,
        MSG_CHANNEL_LOST = 10,
        MSG_CHANNEL_WRITABLE = 11
    };

    std::string checkAddress(const socketAddress &address, int portNumber) const;
    bool isChannelWritable();
    void sendPendingCandidates();

    // On the stream thread.
    void createChannelW();
    void destroyChannelW();
    void connectChannelW();
    void onChannelStateChange(transportChannel *, bool readableChanged);
    void onChannelCandidatesReady(transportChannelImpl *, const Json::Value &candidates);
    void onChannelLinkKind(bool direct, bool local) { signalLinkKind.emit(direct, local); }
    void onChannelState(int state);

    const bool m_allowLoopback;
    bool m_destroying = false;
    bool m_writable = false;
    bool m_connectRequested = false; // stream thread

    std::mutex m_lock; // guards the two below; m_channel changes on the stream thread only
    transportChannelImpl *m_channel = nullptr;
    std::vector<Json::Value> m_pendingLocal;
};

class p2pTransport : public transport
{
public:
    using transport::transport;
    ~p2pTransport() override;

private:
    transportChannelImpl *createTransportChannel() override;
    void destroyTransportChannel(transportChannelImpl *channel) override;
};

} // namespace KESHP2P
