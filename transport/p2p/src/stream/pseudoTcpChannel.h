#pragma once

#include "base/thread.h"
#include "channel/transportChannelProxy.h"
#include "stream/pseudoTcp.h"

namespace KESHP2P {

class session;

enum streamEvent { STREAM_OPENED = 1, STREAM_READABLE = 2, STREAM_WRITABLE = 4, STREAM_CLOSED = 8 };
enum streamResult { RESULT_ERROR, RESULT_SUCCESS, RESULT_BLOCK };

// Runs a pseudo-TCP stream over a session's datagram channel. `read` and `write` may be called from any thread; events
// arrive on the event thread. Once started, it deletes itself there after the session has destroyed its channel.
class pseudoTcpChannel : public ipseudoTcpNotify, public KESHBase::messageHandler, public sigslot::hasSlots
{
public:
    pseudoTcpChannel(KESHBase::thread &eventThread, session &owner);

    // Called on the event thread, once the session has a transport.
    bool startStream();
    streamResult read(char *buffer, std::size_t length, std::size_t *readCount);
    streamResult write(const char *data, std::size_t length, std::size_t *written);

    sigslot::localSignal<pseudoTcpChannel *, int, int> signalEvent; // flags, error

private:
    enum { MSG_WK_CLOCK = 1, MSG_ST_EVENT, MSG_WK_RELEASE, MSG_SI_DESTROYCHANNEL, MSG_SI_DESTROY, MSG_WK_FLUSH };

    struct eventData
    {
        int flags, error;
    };

    ~pseudoTcpChannel() override;
    void onMessage(KESHBase::message *msg) override;
    void onWorkerMessage(std::uint32_t messageId);
    void deliverEvent(eventData event);

    void onChannelWritableState(transportChannel *, bool readableChanged);
    void onChannelRead(transportChannel *, connection *, const char *data, std::size_t length);
    void onChannelConnectionChanged(transportChannel *, const KESHBase::socketAddress &remote);
    void onChannelDestroyed(transportChannel *destroyed);

    // The rest is called with the lock held.
    void onStreamOpened(pseudoTcp *) override { postEvent(STREAM_OPENED); }
    void onStreamReadable(pseudoTcp *) override;
    void onStreamWritable(pseudoTcp *) override { postEvent(STREAM_WRITABLE); }
    void onStreamClosed(pseudoTcp *, int error) override { postEvent(STREAM_CLOSED, error); }
    writeResult tcpWritePacket(pseudoTcp *, const char *data, std::size_t length) override;
    writeResult sendToChannel(const char *data, std::size_t length);
    void flushOutbox();
    void postEvent(streamEvent flags, int error = 0);
    void scheduleClock();
    bool isRunning() const;
    streamResult failureResult() const;

    KESHBase::thread &m_eventThread;
    KESHBase::thread &m_workerThread;

    std::mutex m_lock; // guards the fields below
    session *m_session;
    transportChannelProxy *m_channel = nullptr;
    std::unique_ptr<pseudoTcp> m_tcp;
    bool m_readEventPending = false;
    bool m_connectPending = false;
    bool m_flushPending = false;
    std::int64_t m_clockDue = 0;       // 0 while no tick is queued
    std::vector<std::string> m_outbox; // segments made on other threads: only the worker may use the channel
};

} // namespace KESHP2P
