/*
 * Checks which message, packet or image comes out next, and when one is refused, withdrawn or too
 * old. Times are passed in as plain numbers, so an age can be set to the exact millisecond. The
 * packet tests build on 32 bytes of a packet's or block's size not being available for data.
 */
#include "common/CLiveThumbInfo.h"
#include "common/MsgListManager.h"
#include "common/PacketQueue.h"

#include <gtest/gtest.h>

using namespace KESH;

namespace {

class MessageList : public testing::Test
{
protected:
    MessageList()
    {
        list.SetSerializer([](const OutgoingMessage &message) { return message.data; });
    }

    MsgListManager::RecordPtr add(const std::string &data, OutgoingMessage::Kind kind = OutgoingMessage::Relayed)
    {
        OutgoingMessage message;
        message.kind = kind;
        message.data = data;
        return list.AddMsg(message, kind != OutgoingMessage::P2P, 1000);
    }

    // With nothing to offer, `taken.bytes` has to come back empty, or the former message would
    // seem to be offered again.
    std::string take(Millis now = 1000)
    {
        list.BeforeSendXmppMsg(taken, now);
        return taken.bytes;
    }

    MsgListManager list;
    MsgListManager::Taken taken;
};

} // namespace

TEST_F(MessageList, OffersAMessageUntilItIsSentOrItsAdderGivesUp)
{
    const auto first = add("first"), second = add("second"), third = add("third");
    EXPECT_EQ(take(), "first");
    list.ReleaseMsg(taken, false);
    EXPECT_EQ(take(), "first");
    list.ReleaseMsg(taken, true);
    EXPECT_TRUE(list.IsMsgDone(first));

    // Nobody has taken the second message, so it can be withdrawn at once. The third is out with
    // the sender: its withdrawal fails, but the unsuccessful release then drops it instead of
    // offering it again.
    EXPECT_TRUE(list.ReleaseRecord(second));
    EXPECT_EQ(take(), "third");
    EXPECT_FALSE(list.ReleaseRecord(third)) << "the sender holds it";
    EXPECT_TRUE(list.ReleaseMsg(taken, false));
    EXPECT_EQ(take(), "");
}

TEST_F(MessageList, DropsSignallingOlderThanTenSeconds)
{
    add("just in time", OutgoingMessage::P2P);
    add("too old", OutgoingMessage::P2P);
    add("never too old");
    // All were added at 1000, so at 11000 they are 10000 old and still good; 11001 is one too
    // late.
    EXPECT_EQ(take(11000), "just in time");
    EXPECT_TRUE(list.ReleaseMsg(taken, true));
    EXPECT_EQ(take(11001), "never too old");
}

TEST_F(MessageList, AMessageThatCannotBeSerialisedDoesNotBlockTheNext)
{
    const auto broken = add("");
    add("next");
    EXPECT_EQ(list.BeforeSendXmppMsg(taken), -1);
    EXPECT_FALSE(list.WaitUntilDone(broken, 1000000, [] { return false; }));
    EXPECT_EQ(take(), "next");
}

TEST(PacketQueue, KeepsTheNewestPackets)
{
    PacketQueue queue;
    queue.Init(10242, 15);
    queue.Init(10240, 0);
    EXPECT_FALSE(queue.AllocPacket("x", 0, 0));

    queue.Init(10240, 15);
    // 10240 less 32 leaves 10208 bytes, so 10209 are refused. Of the 100 packets after it, the
    // last 15 stay: 85 to 99.
    EXPECT_FALSE(queue.Push(queue.AllocPacket(std::string(10209, 'x'), 0, 0)));
    for (unsigned i = 0; i < 100; ++i)
        ASSERT_TRUE(queue.Push(queue.AllocPacket(std::string(i % 2 ? 10208 : 3001, i), i, 0)));
    for (unsigned i = 85; i < 100; ++i) {
        Packet packet = queue.Pop();
        EXPECT_EQ(packet.tags[0], i);
        EXPECT_EQ(packet.data, std::string(i % 2 ? 10208 : 3001, i));
        queue.FreePacket(packet);
    }
    EXPECT_FALSE(queue.Pop());
}

TEST(BlockPool, ReusesABlockOnlyWhenAllItsPacketsAreBack)
{
    BlockPool pool(1000, 2);
    Packet held = pool.AllocPacket("held");
    for (int i = 0; i < 100; ++i) {
        Packet packet = pool.AllocPacket(std::string(400, 'x'));
        ASSERT_TRUE(packet);
        pool.ReleasePacket(packet);
        // The second release must not count, or a block could be reused while `held` is still in
        // it.
        pool.ReleasePacket(packet);
    }
    EXPECT_EQ(held.data, "held");
    EXPECT_EQ(pool.blockCount(), 2u);

    const std::string whole(968, 'x');
    // 968 and 32 fill a block of 1000. `held` alone keeps the other block from being reused, until
    // it is released.
    EXPECT_TRUE(pool.AllocPacket(whole));
    EXPECT_FALSE(pool.AllocPacket(whole)) << "the block limit";
    pool.ReleasePacket(held);
    EXPECT_TRUE(pool.AllocPacket(whole));
}

TEST(CLiveThumbInfo, HandsAFreshImageOutOnce)
{
    CLiveThumbInfo cache;
    cache.SetLiveThumbnail("fresh", 1000);
    // Set at 1000, an image is 29999 old here and still good; at 30000 it has expired.
    EXPECT_EQ(cache.GetBufferedThumbnail(nullptr, 30999), "fresh");
    EXPECT_EQ(cache.GetBufferedThumbnail(nullptr, 30999), "");
    cache.SetLiveThumbnail("stale", 1000);
    EXPECT_EQ(cache.GetBufferedThumbnail(nullptr, 31000), "");
    EXPECT_EQ(cache.GetLiveThumbnail(), "") << "an expired image is freed";
    cache.SetLiveThumbnail("late");
    cache.Disable();
    EXPECT_EQ(cache.GetLiveThumbnail(1000000), "");
}
