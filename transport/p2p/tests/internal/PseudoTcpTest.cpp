/*
 * Drives two pseudo TCP streams against each other without sockets or real waiting. Packets that a
 * stream writes go into its end's queue under their arrival time, and run moves the clock on by
 * milliseconds, delivers what is due and fires timers. The link can lose, double, delay or refuse
 * packets. Tests set its properties, connect, and then send data through carries or feed in
 * hand-made segments.
 */
#include "stream/pseudoTcp.h"
#include "Peers.h"
#include "base/byteOrder.h"

#include <gtest/gtest.h>

using namespace KESHP2P;

namespace {

// Two streams on a simulated link and a simulated clock, which wraps a few seconds after the start.
class PseudoTcp : public testing::Test
{
protected:
    struct End : ipseudoTcpNotify
    {
        explicit End(PseudoTcp &owner) : test(owner) {}
        void onStreamOpened(pseudoTcp *) override {}
        void onStreamReadable(pseudoTcp *) override {}
        void onStreamWritable(pseudoTcp *) override {}
        void onStreamClosed(pseudoTcp *, int error) override { closeError = error; }
        // The test's clock has 64 bits, while the streams see the lower 32, which fall back to
        // zero at the wrap.
        std::uint32_t streamClock() const override { return static_cast<std::uint32_t>(test.clock); }

        writeResult tcpWritePacket(pseudoTcp *, const char *data, std::size_t length) override
        {
            // Packets that are too large are refused before they are counted, so largestSent holds
            // only sizes that the link took.
            if (length > test.largestPacket)
                return WRITE_TOO_LARGE;
            largestSent = std::max(largestSent, length);
            // With 5 percent loss, 0 to 4 drop the packet, 98 and 99 double it and the rest send
            // it once. Loss is tested first, so 100 percent lets nothing through. A lost packet
            // still reports success, as on a real network.
            const int dice = test.random() % 100;
            for (int copies = dice < test.lossPercent ? 0 : dice > 97 ? 2 : 1; copies > 0; --copies)
                outgoing.emplace(test.clock + (test.random() % 20 == 0 ? 9 : 5), std::string(data, length));
            return WRITE_OK;
        }

        PseudoTcp &test;
        std::unique_ptr<pseudoTcp> stream;
        // Sorted by arrival time. One copy in 20 takes 9 ms instead of 5, so later packets can
        // overtake it.
        std::multimap<std::int64_t, std::string> outgoing;
        std::size_t largestSent = 0;
        int closeError = 0;
    };

    void connect(std::uint32_t initialSequence = 0)
    {
        // This member is static, so it is set before the streams are made and put back afterwards,
        // or it would carry over into later tests.
        pseudoTcp::initialSequence = initialSequence;
        for (End *end : {&sender, &receiver}) {
            end->stream = std::make_unique<pseudoTcp>(*end, pseudoTcp::MODE_NO_NAGLE);
            end->stream->setMtuAdvice(1492);
        }
        pseudoTcp::initialSequence = 0;
        sender.stream->connect();
        run(5000);
        // A failure here returns from this helper only, not from the test that called it.
        ASSERT_EQ(receiver.stream->state(), pseudoTcp::TCP_ESTABLISHED);
    }

    void run(int milliseconds)
    {
        for (; milliseconds > 0; --milliseconds, ++clock) {
            for (const auto &[from, to] : {std::pair(&sender, &receiver), std::pair(&receiver, &sender)}) {
                // New packets take at least 5 ms, so none is sent and delivered in the same
                // millisecond.
                while (!from->outgoing.empty() && from->outgoing.begin()->first <= clock) {
                    const std::string packet = from->outgoing.extract(from->outgoing.begin()).mapped();
                    to->stream->notifyPacket(packet.data(), packet.size());
                }
                if (to->stream->nextClockDelay() <= 0)
                    to->stream->onClock();
            }
        }
    }

    // The reader starts late, so that the window closes and must open again.
    bool carries(const std::string &data)
    {
        std::string received;
        char buffer[5000];
        for (std::size_t sent = 0, step = 0; received.size() < data.size() && !sender.closeError && step < 1000000;
             ++step) {
            // The stream may take only part of the data or report an error when it is full, which
            // counts as nothing sent.
            sent += std::max(0, sender.stream->sendData(data.data() + sent, data.size() - sent));
            // Reading starts after about 5 simulated seconds, at 5 ms a step.
            for (int count; step > 1000 && (count = receiver.stream->recvData(buffer, sizeof buffer)) > 0;)
                received.append(buffer, count);
            run(5);
        }
        return received == data;
    }

    // The wrap comes after 8 seconds, of which connecting uses 5.
    std::int64_t clock = (std::int64_t(1) << 32) - 8000;
    std::minstd_rand random;
    int lossPercent = 0;
    std::size_t largestPacket = 1500;
    End sender{*this}, receiver{*this};
};

} // namespace

TEST_F(PseudoTcp, Carries10MegabytesOverABadLinkAcrossTheWrap)
{
    lossPercent = 5;
    // Sequence numbers start 5 million before their own wrap, so they pass it about halfway
    // through the 10 million bytes.
    connect(0u - 5'000'000);
    EXPECT_TRUE(carries(noise(10'000'000)));
    EXPECT_EQ(sender.largestSent, 1400u);
}

TEST_F(PseudoTcp, StepsDownToASegmentSizeThatFits)
{
    largestPacket = 1200;
    connect();
    EXPECT_TRUE(carries(noise(300000)));
    EXPECT_EQ(sender.largestSent, 890 + pseudoTcp::headerSize);
}

TEST_F(PseudoTcp, IgnoresDataOutsideItsWindow)
{
    connect();
    // Offsets count from sequence number 4. They lie around half the number range, where a signed
    // comparison changes sign, at the end of the receive buffer, and 200 bytes back, where 100
    // bytes are wholly old.
    for (const std::uint32_t offset : {(1u << 31) - 10, 1u << 31, pseudoTcp::receiveBufferSize, 0u - 200}) {
        std::string segment = std::string(pseudoTcp::headerSize, 0) + std::string(100, 'x');
        KESHBase::storeBigEndian32(&segment[4], 4 + offset);
        receiver.stream->notifyPacket(segment.data(), segment.size());
    }
    EXPECT_TRUE(carries(noise(300000)));
}

TEST_F(PseudoTcp, ClosesOnAResetAndOnASilentPeer)
{
    connect();
    std::string reset(pseudoTcp::headerSize, 0);
    reset[13] = pseudoTcp::FLAG_RST;
    // One byte short of a header, the reset must be ignored. The complete one then closes the
    // stream.
    receiver.stream->notifyPacket(reset.data(), reset.size() - 1);
    EXPECT_EQ(receiver.closeError, 0);
    receiver.stream->notifyPacket(reset.data(), reset.size());
    EXPECT_EQ(receiver.closeError, 108);

    // The stream takes no more than its buffer holds. With no answers it is still trying after 100
    // seconds and has given up by 200.
    EXPECT_EQ(sender.stream->sendData(noise(100000).data(), 100000), 92160);
    run(100000);
    EXPECT_EQ(sender.closeError, 0);
    run(100000);
    EXPECT_EQ(sender.closeError, 106);
}

TEST_F(PseudoTcp, GivesUpOnAClosedWindowAfter15SecondsOfSilence)
{
    connect();
    // Nobody reads at the receiver, so its window fills up and closes while data is still waiting.
    for (int part = 0; part < 2; ++part) {
        sender.stream->sendData(noise(90000).data(), 90000);
        run(1000);
    }
    // From now on nothing gets through either way. The stream must last 12 seconds and be closed
    // by 24, much sooner than with a silent peer whose window is open.
    lossPercent = 100;
    run(12000);
    EXPECT_EQ(sender.closeError, 0);
    run(12000);
    EXPECT_EQ(sender.closeError, 106);
}
