#include "stream/pseudoTcp.h"

#include "base/byteOrder.h"
#include "base/log.h"
#include "net/errors.h"

#include <algorithm>
#include <utility>

namespace KESHP2P {

namespace {

const char controlConnect = 0;
enum : std::uint8_t { OPTION_END, OPTION_NO_OPERATION, OPTION_MAXIMUM_SEGMENT_SIZE, OPTION_WINDOW_SCALE };
const std::uint8_t maximumWindowScale = 14;

} // namespace

int compareSeq(std::uint32_t a, std::uint32_t b)
{
    const std::uint32_t ahead = a - b, half = 1u << 31;
    return ahead == 0 ? 0 : ahead < half ? 1 : ahead == half ? 2 : -1;
}

pseudoTcp::pseudoTcp(ipseudoTcpNotify &notify, int mode) : mNotify(notify)
{
    setNoDelayMode(mode);
}

// Never 0, which marks a timer that is not running.
std::uint32_t pseudoTcp::now() const
{
    return std::max(mNotify.streamClock(), 1u);
}

void pseudoTcp::setNoDelayMode(int mode)
{
    mUseNagling = !(mode & MODE_NO_NAGLE);
    if (mode & MODE_NO_DELAYED_ACK)
        mAckDelay = 0;
    P2P_LOG(INFO, "use delay mode: mUseNagling(%d),mAckDelay %u", mUseNagling, mAckDelay);
}

void pseudoTcp::connect()
{
    if (mState != TCP_LISTEN) {
        mError = KESHBase::ERROR_INVALID_ARGUMENT;
        return;
    }
    mState = TCP_SYN_SENT;
    P2P_LOG(INFO, "state: TCP_SYN_SENT");
    queueConnect();
    attemptSend(ACK_NONE);
}

void pseudoTcp::queueConnect()
{
    const char connectMessage[] = {controlConnect, OPTION_WINDOW_SCALE, 1, mRwndScale};
    mSndWnd = sizeof connectMessage;
    queueData(connectMessage, sizeof connectMessage, true);
}

void pseudoTcp::establish(unsigned char logLevel)
{
    mState = TCP_ESTABLISHED;
    P2P_LOG_AT(logLevel, "state: TCP_ESTABLISHED");
    applyMtu();
    mNotify.onStreamOpened(this);
}

void pseudoTcp::close(bool force)
{
    P2P_LOG(DEBUG, "pseudo tcp close(%s)", force ? "true" : "false");
    mShutdown = SHUTDOWN_FORCEFUL;
}

void pseudoTcp::closedown(int error)
{
    mSlen = 0;
    mError = error;
    P2P_LOG(INFO, "state: TCP_CLOSED");
    mState = TCP_CLOSED;
    mNotify.onStreamClosed(this, error);
}

bool pseudoTcp::notifyPacket(const char *data, std::size_t length)
{
    using KESHBase::loadBigEndian32;
    if (length > 0xFFFF) {
        P2P_LOG(WARNING, "packet too large");
        return false;
    }
    return length >= headerSize &&
           process({loadBigEndian32(data), loadBigEndian32(data + 4), loadBigEndian32(data + 8), std::uint8_t(data[13]),
                    KESHBase::loadBigEndian16(data + 14), loadBigEndian32(data + 16), loadBigEndian32(data + 20),
                    std::string_view(data + headerSize, length - headerSize)});
}

bool pseudoTcp::process(const segment &received)
{
    if (received.conv != mConv) {
        P2P_LOG(ERROR, "wrong conversation");
        return false;
    }
    const std::uint32_t time = mLastRecv = now();
    if (mState == TCP_CLOSED) {
        P2P_LOG(ERROR, "closed");
        return false;
    }
    if (received.flags & FLAG_RST) {
        closedown(KESHBase::ERROR_CONNECTION_RESET);
        return false;
    }
    if ((received.flags & FLAG_CTL) && !processControl(received.data))
        return false;

    if (mTsLastAck - received.seq < received.data.size())
        mTsRecent = received.timeStamp;
    if (compareSeq(received.ack, mSndUna) > 0 && compareSeq(received.ack, mSndNxt) <= 0) {
        if (!processNewAck(received, time))
            return false;
    } else if (received.ack == mSndUna && !processRepeatedAck(received, time)) {
        return false;
    }

    ackRequest request = ACK_NONE;
    if (received.seq != mRcvNxt)
        request = ACK_IMMEDIATE;
    else if (!received.data.empty())
        request = mAckDelay == 0 ? ACK_IMMEDIATE : ACK_DELAYED;
    const bool hasNewData = processData(received, request);
    attemptSend(request);
    if (hasNewData && std::exchange(mReadEnable, false))
        mNotify.onStreamReadable(this);
    return true;
}

bool pseudoTcp::processControl(std::string_view control)
{
    if (control.empty()) {
        P2P_LOG(ERROR, "missing control code");
        return false;
    }
    if (control[0] != controlConnect) {
        P2P_LOG(WARNING, "Unknown control code:%c", control[0]);
        return false;
    }
    parseOptions(control.substr(1));
    if (mState == TCP_LISTEN) {
        mState = TCP_SYN_RECEIVED;
        P2P_LOG(ERROR, "state: TCP_SYN_RECEIVED");
        queueConnect();
    } else if (mState == TCP_SYN_SENT) {
        establish(P2P_LOG_ERROR);
    }
    return true;
}

void pseudoTcp::parseOptions(std::string_view options)
{
    const auto takeByte = [&]() -> std::uint8_t {
        if (options.empty())
            return 0;
        const char byte = options.front();
        options.remove_prefix(1);
        return byte;
    };
    bool hasWindowScale = false;
    for (std::uint8_t kind; (kind = takeByte()) != OPTION_END;) {
        if (kind == OPTION_NO_OPERATION)
            continue;
        const std::size_t length = takeByte();
        if (length > options.size()) {
            P2P_LOG(ERROR, "Invalid option length received.");
            return;
        }
        applyOption(kind, options.substr(0, length));
        options.remove_prefix(length);
        hasWindowScale |= kind == OPTION_WINDOW_SCALE;
    }
    if (!hasWindowScale) {
        P2P_LOG(WARNING, "peer doesn't support window scaling");
        mSwndScale = 0;
    }
}

void pseudoTcp::applyOption(std::uint8_t kind, std::string_view value)
{
    if (kind == OPTION_MAXIMUM_SEGMENT_SIZE)
        P2P_LOG(WARNING, "peer specified MSS option which is not supported.");
    else if (kind == OPTION_WINDOW_SCALE && value.size() != 1)
        P2P_LOG(WARNING, "Invalid window scale option received.");
    else if (kind == OPTION_WINDOW_SCALE)
        mSwndScale = std::min<std::uint8_t>(value[0], maximumWindowScale);
}

} // namespace KESHP2P
