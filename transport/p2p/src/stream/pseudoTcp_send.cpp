#include "stream/pseudoTcp.h"

#include "base/byteOrder.h"
#include "base/log.h"
#include "net/errors.h"

#include <algorithm>
#include <cstring>

namespace KESHP2P {

namespace {

const std::uint32_t mtuPlateaus[] = {65535, 32000, 17914, 8166, 4352, 2002, 1492, 1006, 508, 296};
const std::uint32_t packetOverhead = 116;
const std::uint32_t writableThreshold = pseudoTcp::sendBufferSize * 3 / 4;
const std::uint32_t minimumRtoMs = 150, maximumRtoMs = 20000, handshakeRtoMs = 500;
const int zeroWindowLimitMs = 15000, idleClockMs = 4000, closedClockMs = 60000;
const int duplicateAckThreshold = 3;

int timeDifference(std::uint32_t later, std::uint32_t earlier)
{
    return static_cast<std::int32_t>(later - earlier);
}

} // namespace

int pseudoTcp::sendData(const char *data, std::size_t length)
{
    if (mState != TCP_ESTABLISHED) {
        mError = KESHBase::ERROR_NOT_CONNECTED;
        return -1;
    }
    if (mSlen == sendBufferSize) {
        mWriteEnable = true;
        mError = KESHBase::ERROR_WOULD_BLOCK;
        return -1;
    }
    const std::uint32_t queued = queueData(data, length, false);
    attemptSend(ACK_NONE);
    return static_cast<int>(queued);
}

std::uint32_t pseudoTcp::queueData(const char *data, std::size_t length, bool isControl)
{
    const auto count = static_cast<std::uint32_t>(std::min<std::size_t>(length, sendBufferSize - mSlen));
    if (count == 0)
        return 0;
    if (!mRecords.empty() && mRecords.back().isControl == isControl && mRecords.back().transmissions == 0)
        mRecords.back().length += count;
    else
        mRecords.push_back({mSndUna + mSlen, count, isControl, 0});
    std::memcpy(mSendBuffer.data() + mSlen, data, count);
    mSlen += count;
    return count;
}

std::uint32_t pseudoTcp::sendableBytes() const
{
    // The first duplicate acknowledgements each let one more segment out (RFC 3042).
    const std::uint32_t window = std::min(mSndWnd, mCwnd + (mDupAcks < duplicateAckThreshold ? mDupAcks * mMss : 0));
    const std::uint32_t usable = inFlight() < window ? window - inFlight() : 0;
    const std::uint32_t available = std::min(mSlen - inFlight(), mMss);
    if (available <= usable)
        return available;
    return 4 * usable < window ? 0 : usable; // avoids a run of tiny segments
}

void pseudoTcp::attemptSend(ackRequest request)
{
    const std::uint32_t time = now();
    if (timeDifference(time, mLastSend) > static_cast<int>(mRto))
        mCwnd = mMss;

    for (;; request = ACK_NONE) {
        const std::uint32_t available = sendableBytes();
        if (available == 0) {
            if (request == ACK_IMMEDIATE || (request == ACK_DELAYED && mTAck != 0))
                sendAck();
            else if (request == ACK_DELAYED)
                mTAck = time;
            return;
        }
        if (mUseNagling && inFlight() > 0 && available < mMss)
            return;

        auto record = mRecords.end();
        while (record != mRecords.begin() && std::prev(record)->transmissions == 0)
            --record;
        splitRecord(record, available);
        if (!transmit(record, time)) {
            P2P_LOG(DEBUG, "transmit failed");
            return closedown(KESHBase::ERROR_CONNECTION_ABORTED);
        }
    }
}

void pseudoTcp::splitRecord(sendRecords::iterator record, std::uint32_t length)
{
    if (record->length <= length)
        return;
    mRecords.insert(std::next(record),
                    {record->seq + length, record->length - length, record->isControl, record->transmissions});
    record->length = length;
}

bool pseudoTcp::transmit(sendRecords::iterator record, std::uint32_t time)
{
    if (record->transmissions >= (mState == TCP_ESTABLISHED ? 15 : 30)) {
        P2P_LOG(DEBUG, "too many retransmits");
        return false;
    }
    std::uint32_t length;
    for (;;) {
        length = std::min(record->length, mMss);
        const auto result = sendSegment(record->seq, record->isControl ? FLAG_CTL : 0,
                                        {mSendBuffer.data() + (record->seq - mSndUna), length});
        if (result == ipseudoTcpNotify::WRITE_OK)
            break;
        if (result == ipseudoTcpNotify::WRITE_FAILED) {
            P2P_LOG(DEBUG, "packet failed");
            return false;
        }
        if (!reduceMss(length))
            return false;
    }
    if (length < record->length) {
        P2P_LOG(DEBUG, "mss reduced to %u ", mMss);
        splitRecord(record, length);
    }
    if (record->transmissions++ == 0)
        mSndNxt += record->length;
    if (mRtoBase == 0)
        mRtoBase = time;
    return true;
}

bool pseudoTcp::retransmitOrClose(std::uint32_t time)
{
    if (mRecords.empty() || transmit(mRecords.begin(), time))
        return true;
    closedown(KESHBase::ERROR_CONNECTION_ABORTED);
    return false;
}

bool pseudoTcp::reduceMss(std::uint32_t refusedLength)
{
    do {
        if (mMssLevel + 1 == std::size(mtuPlateaus)) {
            P2P_LOG(DEBUG, "MTU too small");
            return false;
        }
        mMss = mtuPlateaus[++mMssLevel] - packetOverhead;
        mCwnd = 2 * mMss;
    } while (mMss >= refusedLength);
    return true;
}

ipseudoTcpNotify::writeResult pseudoTcp::sendSegment(std::uint32_t seq, std::uint8_t flags, std::string_view data)
{
    using KESHBase::storeBigEndian32;
    const std::uint32_t time = now();
    char packet[0xFFFF];
    storeBigEndian32(packet, mConv);
    storeBigEndian32(packet + 4, seq);
    storeBigEndian32(packet + 8, mRcvNxt);
    packet[12] = 0;
    packet[13] = static_cast<char>(flags);
    KESHBase::storeBigEndian16(packet + 14, static_cast<std::uint16_t>(receiveWindow() >> mRwndScale));
    storeBigEndian32(packet + 16, time);
    storeBigEndian32(packet + 20, mTsRecent);
    std::copy(data.begin(), data.end(), packet + headerSize);
    mTsLastAck = mRcvNxt;

    const auto result = mNotify.tcpWritePacket(this, packet, headerSize + data.size());
    if (!data.empty()) {
        if (result != ipseudoTcpNotify::WRITE_OK)
            return result;
        mLastSend = time;
    }
    mTAck = 0;
    return ipseudoTcpNotify::WRITE_OK;
}

void pseudoTcp::setMtuAdvice(std::uint16_t mtu)
{
    mMtuAdvise = std::max<std::uint32_t>(mtu, *std::rbegin(mtuPlateaus));
    if (mState == TCP_ESTABLISHED)
        applyMtu();
}

void pseudoTcp::applyMtu()
{
    for (mMssLevel = 0; mtuPlateaus[mMssLevel] > mMtuAdvise;)
        ++mMssLevel;
    mMss = mMtuAdvise - packetOverhead;
    mSsthresh = std::max(mSsthresh, 2 * mMss);
    mCwnd = std::max(mCwnd, mMss);
}

// This and the next return false when the stream had to be closed.
bool pseudoTcp::processNewAck(const segment &received, std::uint32_t time)
{
    if (received.timeStampEcho != 0 && timeDifference(time, received.timeStampEcho) >= 0)
        updateRtt(time - received.timeStampEcho);
    mSndWnd = std::uint32_t(received.window) << mSwndScale;
    const std::uint32_t acked = received.ack - mSndUna;
    dropAcknowledged(acked);
    mRtoBase = inFlight() > 0 ? time : 0;

    if (mDupAcks < duplicateAckThreshold) {
        mDupAcks = 0;
        mCwnd += mCwnd < mSsthresh ? mMss : std::max(1u, mMss * mMss / mCwnd);
    } else if (compareSeq(mSndUna, mRecover) < 0) {
        // Only a part of what was in flight at the loss has arrived: the next segment is lost too.
        if (!retransmitOrClose(time))
            return false;
        mCwnd += mMss - std::min(acked, mCwnd);
    } else {
        mDupAcks = 0;
        mCwnd = std::min(mSsthresh, inFlight() + mMss);
    }

    if (mState == TCP_SYN_RECEIVED && !(received.flags & FLAG_CTL))
        establish(P2P_LOG_INFO);
    if (mWriteEnable && mSlen < writableThreshold) {
        mWriteEnable = false;
        mNotify.onStreamWritable(this);
    }
    return true;
}

bool pseudoTcp::processRepeatedAck(const segment &received, std::uint32_t time)
{
    mSndWnd = std::uint32_t(received.window) << mSwndScale;
    if (!received.data.empty())
        return true;
    if (inFlight() == 0) {
        mDupAcks = 0;
    } else if (++mDupAcks == duplicateAckThreshold) {
        if (!retransmitOrClose(time))
            return false;
        mRecover = mSndNxt;
        mSsthresh = std::max(inFlight() / 2, 2 * mMss);
        mCwnd = mSsthresh + duplicateAckThreshold * mMss;
    } else if (mDupAcks > duplicateAckThreshold) {
        mCwnd += mMss;
    }
    return true;
}

void pseudoTcp::updateRtt(std::uint32_t rtt)
{
    if (mSrtt == 0) {
        mSrtt = rtt;
        mRttvar = rtt / 2;
    } else {
        mRttvar = (std::max(rtt, mSrtt) - std::min(rtt, mSrtt) + 3 * mRttvar) / 4;
        mSrtt = (rtt + 7 * mSrtt) / 8;
    }
    mRto = std::clamp(mSrtt + std::max(1u, 4 * mRttvar), minimumRtoMs, maximumRtoMs);
}

void pseudoTcp::dropAcknowledged(std::uint32_t count)
{
    mSndUna += count;
    mSlen -= count;
    std::memmove(mSendBuffer.data(), mSendBuffer.data() + count, mSlen);
    while (count > 0) {
        splitRecord(mRecords.begin(), count);
        count -= mRecords.front().length;
        mRecords.pop_front();
    }
}

void pseudoTcp::onClock()
{
    if (mState == TCP_CLOSED)
        return;
    const std::uint32_t time = now();
    if (mRtoBase != 0 && timeDifference(mRtoBase + mRto, time) <= 0 && !mRecords.empty()) {
        if (!retransmitOrClose(time))
            return;
        mCwnd = mMss;
        mSsthresh = std::max(inFlight() / 2, 2 * mMss);
        mRto = std::min(2 * mRto, mState == TCP_ESTABLISHED ? maximumRtoMs : handshakeRtoMs);
        mRtoBase = time;
    }
    if (mSndWnd == 0 && timeDifference(mLastSend + mRto, time) <= 0) {
        if (timeDifference(time, mLastRecv) >= zeroWindowLimitMs)
            return closedown(KESHBase::ERROR_CONNECTION_ABORTED);
        // An old sequence number makes the peer answer at once, with its window.
        sendSegment(mSndNxt - 1, 0, {});
        mLastSend = time;
        mRto = std::min(2 * mRto, maximumRtoMs);
    }
    if (mTAck != 0 && timeDifference(mTAck + mAckDelay, time) <= 0)
        sendAck();
}

int pseudoTcp::nextClockDelay() const
{
    if (mState == TCP_CLOSED)
        return closedClockMs;
    const std::uint32_t time = now();
    int delay = idleClockMs;
    if (mTAck != 0)
        delay = std::min(delay, timeDifference(mTAck + mAckDelay, time));
    if (mRtoBase != 0)
        delay = std::min(delay, timeDifference(mRtoBase + mRto, time));
    if (mSndWnd == 0)
        delay = std::min(delay, timeDifference(mLastSend + mRto, time));
    return delay;
}

} // namespace KESHP2P
