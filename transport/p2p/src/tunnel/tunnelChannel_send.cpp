#include "tunnel/tunnelChannel.h"

#include "base/clock.h"
#include "base/log.h"
#include "stream/pseudoTcpChannel.h"

namespace KESHP2P {

namespace {

const int signalTimeoutMs = 5000;
// The writable event that wakes a sender cannot arrive while the sender is the channel's own thread.
const int sendPollIntervalMs = 20;
// Data is only queued into an empty buffer, so the room above one piece is left for signals.
const std::size_t sendBufferLimit = 65536;
const int resultLinkForbidden = -2, resultSessionClosed = -3;

} // namespace

int tunnelChannel::sendData(tunnelSession &sender, std::string_view data, bool encrypted, int timeoutMs)
{
    sendLock lock(m_sendLock);
    if (!canSend())
        return -1;
    const int result = sendUseDataImpl(lock, sender, data, encrypted, KESHBase::nowMs() + timeoutMs);
    if (result == -1)
        failSending();
    return result;
}

bool tunnelChannel::sendSignal(const sessionSignal &signal)
{
    sendLock lock(m_sendLock);
    if (!canSend())
        return false;
    if (!sendDataImpl(lock, nullptr, KESHBase::nowMs() + signalTimeoutMs, sendBufferLimit)) {
        failSending();
        return false;
    }
    if (!canSend() || m_sendBuffer.size() > sendBufferLimit)
        return false;
    m_sendBuffer += signal.toBytes();
    sendDataImpl(lock, nullptr, 0);
    return true;
}

int tunnelChannel::sendUseDataImpl(sendLock &lock, tunnelSession &sender, std::string_view data, bool encrypted,
                                   std::int64_t deadline)
{
    if (sender.limitMode() == SESSION_ONLY_DIRECT && m_linkType == CHANNAL_TYPE_RETURN)
        return resultLinkForbidden;
    std::size_t taken = 0;
    while (!m_closed && sender.isEstablished()) {
        if (!sendDataImpl(lock, &sender, deadline))
            return -1;
        if (taken == data.size() || !m_sendBuffer.empty())
            return static_cast<int>(taken);
        const int piece = sender.appendPiece(m_sendBuffer, data.substr(taken), encrypted && taken == 0);
        if (piece < 0 && taken == 0)
            return resultSessionClosed;
        if (piece < 0)
            break;
        taken += piece;
    }
    // The last piece must not stay behind when the loop ends: it would block other sessions until their next send.
    if (!sendDataImpl(lock, nullptr, 0))
        return -1;
    if (taken < data.size())
        P2P_LOG(ERROR, "p2psession(%u) send data timeout.", sender.id());
    return static_cast<int>(taken);
}

// Writes the send buffer to the stream and waits until at most `remainder` bytes are left, the deadline passes or the
// sender closes. Fails only when the stream does.
bool tunnelChannel::sendDataImpl(sendLock &lock, const tunnelSession *sender, std::int64_t deadline,
                                 std::size_t remainder)
{
    while (!m_closed && m_stream && m_sendBuffer.size() > remainder) {
        std::size_t written = 0;
        const streamResult result = m_stream->write(m_sendBuffer.data(), m_sendBuffer.size(), &written);
        if (result == RESULT_ERROR) {
            P2P_LOG(ERROR, "data send error,need close p2p channel[%s]", m_id.c_str());
            return false;
        }
        m_sendBuffer.erase(0, written);
        // After a partial write, write again: only a refused write makes the stream report when it has room.
        if (result == RESULT_SUCCESS)
            continue;
        const std::int64_t left = deadline - KESHBase::nowMs();
        if (left <= 0 || (sender && !sender->isEstablished()))
            break;
        m_sendProgress.wait_for(lock, std::chrono::milliseconds(std::min<std::int64_t>(left, sendPollIntervalMs)));
    }
    return true;
}

void tunnelChannel::failSending()
{
    if (m_closed.exchange(true))
        return;
    P2P_LOG(ERROR, "channel(%s) send data error", m_id.c_str());
    post(MSG_STREAM_FAILED);
}

} // namespace KESHP2P
