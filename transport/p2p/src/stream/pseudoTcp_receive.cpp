#include "stream/pseudoTcp.h"

#include "net/errors.h"

#include <algorithm>
#include <cstring>
#include <utility>

namespace KESHP2P {

int pseudoTcp::recvData(char *buffer, std::size_t length)
{
    if (mState != TCP_ESTABLISHED) {
        mError = KESHBase::ERROR_NOT_CONNECTED;
        return -1;
    }
    if (mRlen == 0) {
        if (!std::exchange(mReadEnable, true))
            sendAck();
        mError = KESHBase::ERROR_WOULD_BLOCK;
        return -1;
    }

    const bool wasFull = receiveWindow() == 0;
    const auto count = static_cast<std::uint32_t>(std::min<std::size_t>(length, mRlen));
    const std::uint32_t used =
        mRlen + (mOutOfOrder.empty() ? 0 : mOutOfOrder.back().seq + mOutOfOrder.back().length - mRcvNxt);
    std::memcpy(buffer, mReceiveBuffer.data(), count);
    std::memmove(mReceiveBuffer.data(), mReceiveBuffer.data() + count, used - count);
    mRlen -= count;
    if (wasFull && count > 0)
        attemptSend(ACK_IMMEDIATE);
    return static_cast<int>(count);
}

// Returns whether there is new data for the reader.
bool pseudoTcp::processData(const segment &received, ackRequest &request)
{
    std::string_view data = received.data;
    std::uint32_t offset = received.seq - mRcvNxt;
    if (compareSeq(received.seq, mRcvNxt) < 0) {
        data.remove_prefix(std::min<std::size_t>(mRcvNxt - received.seq, data.size()));
        offset = 0;
    }
    if (data.empty() || offset >= receiveWindow())
        return false;
    const auto length = static_cast<std::uint32_t>(std::min<std::size_t>(data.size(), receiveWindow() - offset));

    if ((received.flags & FLAG_CTL) || isShutDown()) {
        if (offset == 0) {
            mRcvNxt += length;
            mOutOfOrder.clear(); // their places in the buffer no longer match; the peer sends them again
        }
        return false;
    }

    std::memcpy(mReceiveBuffer.data() + mRlen + offset, data.data(), length);
    if (offset != 0) {
        rememberOutOfOrder({mRcvNxt + offset, length});
        return false;
    }
    mRlen += length;
    mRcvNxt += length;
    for (; !mOutOfOrder.empty() && compareSeq(mOutOfOrder.front().seq, mRcvNxt) <= 0; mOutOfOrder.pop_front()) {
        const std::uint32_t end = mOutOfOrder.front().seq + mOutOfOrder.front().length;
        if (compareSeq(end, mRcvNxt) > 0) {
            mRlen += end - mRcvNxt;
            mRcvNxt = end;
            request = ACK_IMMEDIATE;
        }
    }
    return true;
}

// Merges the range with those that it touches, so that duplicates do not pile up.
void pseudoTcp::rememberOutOfOrder(receivedRange range)
{
    std::uint32_t start = range.seq - mRcvNxt, end = start + range.length;
    auto next = mOutOfOrder.begin();
    while (next != mOutOfOrder.end() && next->seq - mRcvNxt <= end) {
        const std::uint32_t otherStart = next->seq - mRcvNxt, otherEnd = otherStart + next->length;
        if (otherEnd < start) {
            ++next;
            continue;
        }
        start = std::min(start, otherStart);
        end = std::max(end, otherEnd);
        next = mOutOfOrder.erase(next);
    }
    mOutOfOrder.insert(next, {mRcvNxt + start, end - start});
}

} // namespace KESHP2P
