#include "stream/pseudoTcpChannel.h"

#include "base/log.h"
#include "net/errors.h"
#include "signalling/session.h"
#include "signalling/sessionManager.h"

#include <utility>

namespace KESHP2P {

pseudoTcpChannel::pseudoTcpChannel(KESHBase::thread &eventThread, session &owner)
    : m_eventThread(eventThread), m_workerThread(owner.manager().streamThread()), m_session(&owner)
{
}

pseudoTcpChannel::~pseudoTcpChannel()
{
    m_lock.lock(); // the worker may still be leaving MSG_WK_RELEASE
    m_lock.unlock();
}

bool pseudoTcpChannel::startStream()
{
    transportChannelProxy *channel = m_channel || !m_session ? nullptr : m_session->createChannel();
    if (!channel)
        return false;
    {
        const std::lock_guard lock(m_lock);
        m_tcp = std::make_unique<pseudoTcp>(*this, m_session->streamMode());
        m_connectPending = m_session->isInitiator();
        m_channel = channel;
    }
    m_workerThread.invoke([&] {
        channel->setOption(0, 1); // never fragment, so that oversized segments are refused and shrink
        channel->signalDestroyed.connect(this, &pseudoTcpChannel::onChannelDestroyed);
        channel->signalStateChange.connect(this, &pseudoTcpChannel::onChannelWritableState);
        channel->signalReadPacket.connect(this, &pseudoTcpChannel::onChannelRead);
        channel->signalRouteChange.connect(this, &pseudoTcpChannel::onChannelConnectionChanged);
    });
    return true;
}

streamResult pseudoTcpChannel::read(char *buffer, std::size_t length, std::size_t *readCount)
{
    const std::lock_guard lock(m_lock);
    const int count = m_tcp ? m_tcp->recvData(buffer, length) : -1;
    if (count <= 0)
        return failureResult();
    if (readCount)
        *readCount = count;
    onStreamReadable(m_tcp.get()); // the reader goes on until the stream blocks
    return RESULT_SUCCESS;
}

streamResult pseudoTcpChannel::write(const char *data, std::size_t length, std::size_t *written)
{
    const std::lock_guard lock(m_lock);
    const int count = m_tcp ? m_tcp->sendData(data, length) : -1;
    P2P_LOG(DEBUG, "send returned: %d", count);
    if (count <= 0)
        return failureResult();
    if (written)
        *written = count;
    return RESULT_SUCCESS;
}

streamResult pseudoTcpChannel::failureResult() const
{
    return !m_tcp || KESHBase::isBlockingError(m_tcp->getError()) ? RESULT_BLOCK : RESULT_ERROR;
}

bool pseudoTcpChannel::isRunning() const
{
    if (!m_channel)
        P2P_LOG(WARNING, "null channel");
    else if (!m_tcp)
        P2P_LOG(WARNING, "null tcp");
    return m_channel && m_tcp;
}

void pseudoTcpChannel::onChannelWritableState(transportChannel *, bool readableChanged)
{
    const std::lock_guard lock(m_lock);
    if (!readableChanged && isRunning() && m_channel->writable() && std::exchange(m_connectPending, false)) {
        m_tcp->connect();
        scheduleClock();
    }
}

void pseudoTcpChannel::onChannelRead(transportChannel *, connection *, const char *data, std::size_t length)
{
    const std::lock_guard lock(m_lock);
    if (isRunning()) {
        m_tcp->notifyPacket(data, length);
        scheduleClock();
    }
}

void pseudoTcpChannel::onChannelConnectionChanged(transportChannel *, const KESHBase::socketAddress &remote)
{
    const std::lock_guard lock(m_lock);
    const auto probe =
        isRunning() ? m_workerThread.getSocketServer().createSocket(SOCK_DGRAM, remote.family()) : nullptr;
    if (!probe)
        return;
    std::uint16_t mtu = 0;
    if (probe->connect(remote) < 0) {
        P2P_LOG(ERROR, "socket::connect: %d", probe->getError());
    } else if (probe->estimateMTU(&mtu) < 0) {
        P2P_LOG(ERROR, "socket::estimateMTU: %d", probe->getError());
    } else {
        m_tcp->setMtuAdvice(mtu);
        scheduleClock();
    }
}

void pseudoTcpChannel::onChannelDestroyed(transportChannel *destroyed)
{
    // Before the lock is taken: disconnecting waits for a slot that is running, and the slots take the lock.
    destroyed->signalDestroyed.disconnect(this);
    destroyed->signalStateChange.disconnect(this);
    destroyed->signalReadPacket.disconnect(this);
    destroyed->signalRouteChange.disconnect(this);

    const std::lock_guard lock(m_lock);
    m_eventThread.clear(this, MSG_SI_DESTROYCHANNEL);
    m_workerThread.post(this, MSG_WK_RELEASE);
    m_session = nullptr;
    m_channel = nullptr;
    if (!m_tcp || m_tcp->state() != pseudoTcp::TCP_CLOSED)
        postEvent(STREAM_CLOSED);
    if (m_tcp) {
        m_tcp->close(true);
        scheduleClock();
    }
}

void pseudoTcpChannel::onStreamReadable(pseudoTcp *)
{
    if (!std::exchange(m_readEventPending, true))
        postEvent(STREAM_READABLE);
}

void pseudoTcpChannel::postEvent(streamEvent flags, int error)
{
    m_eventThread.post(this, MSG_ST_EVENT, KESHBase::wrapData(eventData{flags, error}));
}

ipseudoTcpNotify::writeResult pseudoTcpChannel::tcpWritePacket(pseudoTcp *, const char *data, std::size_t length)
{
    if (m_workerThread.isCurrent()) {
        flushOutbox(); // overtaking them would look like loss to the peer
        return sendToChannel(data, length);
    }
    // Should this write fail later, the retransmission meets the same failure on the worker thread.
    m_outbox.emplace_back(data, length);
    if (!std::exchange(m_flushPending, true))
        m_workerThread.post(this, MSG_WK_FLUSH);
    return WRITE_OK;
}

void pseudoTcpChannel::flushOutbox()
{
    for (const std::string &packet : m_outbox)
        sendToChannel(packet.data(), packet.size());
    m_outbox.clear();
}

ipseudoTcpNotify::writeResult pseudoTcpChannel::sendToChannel(const char *data, std::size_t length)
{
    if (m_channel->sendPacket(data, length) > 0)
        return WRITE_OK;
    const int error = m_channel->getError();
    if (KESHBase::isBlockingError(error)) {
        P2P_LOG(DEBUG, "blocking");
        return WRITE_OK; // like a lost segment
    }
    if (error == KESHBase::ERROR_MESSAGE_TOO_LARGE) {
        P2P_LOG(DEBUG, "EMSGSIZE");
        return WRITE_TOO_LARGE;
    }
    P2P_LOG(ERROR, "writePacket length %zu, %s", length, KESHBase::errorText(error).c_str());
    return WRITE_FAILED;
}

void pseudoTcpChannel::scheduleClock()
{
    if (m_tcp->isShutDown()) {
        m_tcp.reset();
        m_connectPending = false;
        if (m_channel)
            m_eventThread.post(this, MSG_SI_DESTROYCHANNEL);
        return;
    }
    // A tick that comes early does no harm, so a queued one is only replaced by an earlier one.
    const int delay = std::max(0, m_tcp->nextClockDelay());
    const std::int64_t due = KESHBase::nowMs() + delay;
    if (m_clockDue != 0 && m_clockDue <= due)
        return;
    if (std::exchange(m_clockDue, due) != 0)
        m_workerThread.clear(this, MSG_WK_CLOCK);
    m_workerThread.postDelayed(delay, this, MSG_WK_CLOCK);
}

void pseudoTcpChannel::onMessage(KESHBase::message *msg)
{
    switch (msg->messageId) {
    case MSG_ST_EVENT:
        return deliverEvent(msg->value<eventData>());
    case MSG_SI_DESTROYCHANNEL:
        P2P_LOG(INFO, "(MSG_SI_DESTROYCHANNEL)");
        return m_session->destroyChannel();
    case MSG_SI_DESTROY:
        P2P_LOG(INFO, "(MSG_SI_DESTROY)");
        delete this;
        return;
    default:
        return onWorkerMessage(msg->messageId);
    }
}

void pseudoTcpChannel::onWorkerMessage(std::uint32_t messageId)
{
    const std::lock_guard lock(m_lock);
    if (messageId == MSG_WK_RELEASE) {
        m_workerThread.clear(this);
        return m_eventThread.post(this, MSG_SI_DESTROY);
    }
    if (!m_tcp)
        return;
    if (messageId == MSG_WK_CLOCK) {
        P2P_LOG(DEBUG, "onMessage(MSG_WK_CLOCK)");
        m_clockDue = 0;
        m_tcp->onClock();
    } else {
        m_flushPending = false;
        flushOutbox();
    }
    scheduleClock();
}

void pseudoTcpChannel::deliverEvent(eventData event)
{
    if (event.flags & STREAM_READABLE) {
        const std::lock_guard lock(m_lock);
        m_readEventPending = false;
    }
    P2P_LOG(DEBUG, "onMessage(MSG_ST_EVENT, %d,%d)", event.flags, event.error);
    signalEvent.emit(this, event.flags, event.error);
}

} // namespace KESHP2P
