#pragma once

#include "base/clock.h"

#include <array>
#include <atomic>
#include <list>
#include <string_view>

namespace KESHP2P {

class pseudoTcp;

// Receives a stream's output. Every call is made from within one of the stream's operations.
class ipseudoTcpNotify
{
public:
    enum writeResult { WRITE_OK, WRITE_TOO_LARGE, WRITE_FAILED };

    virtual ~ipseudoTcpNotify() = default;
    virtual void onStreamOpened(pseudoTcp *) = 0;
    virtual void onStreamReadable(pseudoTcp *) = 0;
    virtual void onStreamWritable(pseudoTcp *) = 0;
    virtual void onStreamClosed(pseudoTcp *, int error) = 0;
    virtual writeResult tcpWritePacket(pseudoTcp *, const char *data, std::size_t length) = 0;
    // Milliseconds; the value wraps.
    virtual std::uint32_t streamClock() const { return static_cast<std::uint32_t>(KESHBase::nowMs()); }
};

// In the circular sequence space: -1 when a lies before b, 0 when equal, 1 when after, 2 when exactly opposite.
int compareSeq(std::uint32_t a, std::uint32_t b);

// A reliable byte stream over datagrams, with TCP's windows and NewReno congestion control. It is passive and has no
// lock: its owner feeds it datagrams, calls `onClock` after `nextClockDelay`, and serialises all calls.
//
// Segment header, big-endian: conversation (4), sequence (4), acknowledgement (4), reserved (1), flags (1),
// window (2), time stamp (4), time stamp echo (4).
class pseudoTcp
{
public:
    enum tcpState { TCP_LISTEN, TCP_SYN_SENT, TCP_SYN_RECEIVED, TCP_ESTABLISHED, TCP_CLOSED };
    enum { MODE_NO_NAGLE = 0x01, MODE_NO_DELAYED_ACK = 0x10 };
    enum : std::uint8_t { FLAG_CTL = 2, FLAG_RST = 4 };
    static constexpr std::uint32_t headerSize = 24, receiveBufferSize = 122880, sendBufferSize = 92160;

    // Where both sequence spaces of new streams start. Peers expect 0; tests move it to reach the wrap-around.
    static inline std::atomic<std::uint32_t> initialSequence{0};

    pseudoTcp(ipseudoTcpNotify &notify, int mode);

    tcpState state() const { return mState; }
    int getError() const { return mError; }
    bool isShutDown() const { return mShutdown != SHUTDOWN_NONE; }

    void connect();
    // Sends nothing: the peer finds out through its own time-outs.
    void close(bool force);
    // Both return the number of bytes, or -1 with `getError` set.
    int sendData(const char *data, std::size_t length);
    int recvData(char *buffer, std::size_t length);

    bool notifyPacket(const char *data, std::size_t length);
    void setMtuAdvice(std::uint16_t mtu);
    void onClock();
    // May be negative when `onClock` is overdue.
    int nextClockDelay() const;

private:
    enum shutdownMode { SHUTDOWN_NONE = 0, SHUTDOWN_FORCEFUL = 2 };
    enum ackRequest { ACK_NONE, ACK_DELAYED, ACK_IMMEDIATE };

    struct segment
    {
        std::uint32_t conv, seq, ack;
        std::uint8_t flags;
        std::uint16_t window;
        std::uint32_t timeStamp, timeStampEcho;
        std::string_view data;
    };

    struct sendRecord
    {
        std::uint32_t seq, length;
        bool isControl;
        std::uint8_t transmissions;
    };
    using sendRecords = std::list<sendRecord>;

    struct receivedRange
    {
        std::uint32_t seq, length;
    };

    std::uint32_t now() const;
    void setNoDelayMode(int mode);
    bool process(const segment &received);
    bool processControl(std::string_view control);
    void parseOptions(std::string_view options);
    void applyOption(std::uint8_t kind, std::string_view value);
    void queueConnect();
    void establish(unsigned char logLevel);
    void closedown(int error);

    // In pseudoTcp_send.cpp.
    std::uint32_t inFlight() const { return mSndNxt - mSndUna; }
    std::uint32_t queueData(const char *data, std::size_t length, bool isControl);
    void attemptSend(ackRequest request);
    std::uint32_t sendableBytes() const;
    void splitRecord(sendRecords::iterator record, std::uint32_t length);
    bool transmit(sendRecords::iterator record, std::uint32_t time);
    bool retransmitOrClose(std::uint32_t time);
    bool reduceMss(std::uint32_t refusedLength);
    ipseudoTcpNotify::writeResult sendSegment(std::uint32_t seq, std::uint8_t flags, std::string_view data);
    void sendAck() { sendSegment(mSndNxt, 0, {}); }
    void applyMtu();
    bool processNewAck(const segment &received, std::uint32_t time);
    bool processRepeatedAck(const segment &received, std::uint32_t time);
    void updateRtt(std::uint32_t rtt);
    void dropAcknowledged(std::uint32_t count);

    // In pseudoTcp_receive.cpp.
    std::uint32_t receiveWindow() const { return receiveBufferSize - mRlen; }
    bool processData(const segment &received, ackRequest &request);
    void rememberOutOfOrder(receivedRange range);

    ipseudoTcpNotify &mNotify;
    tcpState mState = TCP_LISTEN;
    shutdownMode mShutdown = SHUTDOWN_NONE;
    int mError = 0;
    bool mUseNagling = true;
    std::uint32_t mAckDelay = 100;
    bool mReadEnable = true;   // a readable notification may be given
    bool mWriteEnable = false; // a writable notification is owed
    static constexpr std::uint32_t mConv = 0;
    static constexpr std::uint8_t mRwndScale = 1;
    std::uint8_t mSwndScale = 0;

    // Bytes that arrived out of order already lie at their final place in the buffer.
    std::uint32_t mRcvNxt = initialSequence, mRlen = 0;
    std::list<receivedRange> mOutOfOrder; // ascending, without overlaps
    std::array<char, receiveBufferSize> mReceiveBuffer;

    // The buffer starts at mSndUna, and the records partition it.
    std::uint32_t mSndNxt = mRcvNxt, mSndUna = mRcvNxt, mSndWnd = 1, mSlen = 0;
    sendRecords mRecords;
    std::array<char, sendBufferSize> mSendBuffer;

    std::uint32_t mMss = 180, mMssLevel = 0, mMtuAdvise = 65535;
    std::uint32_t mCwnd = 360, mSsthresh = receiveBufferSize, mRecover = 0;
    std::uint8_t mDupAcks = 0;

    // mRtoBase and mTAck are 0 while their timer is not running.
    std::uint32_t mRto = 500, mSrtt = 0, mRttvar = 0, mRtoBase = 0, mTAck = 0;
    std::uint32_t mTsRecent = 0, mTsLastAck = mRcvNxt;
    std::uint32_t mLastSend = now(), mLastRecv = mLastSend;
};

} // namespace KESHP2P
