/*
 * Checks the receiving and sending parts of a peer connection without any network. Bytes are fed
 * to the session parser in pieces, packages go into the media buffer and are read back as records,
 * and queued messages are taken out as finished frames. The helpers build packages and frames,
 * some with sizes that do not match their data.
 */
#include "p2p/P2PMediaBuffer.h"
#include "p2p/P2PMessage.h"
#include "p2p/SessionParser.h"
#include "protocol/Framing.h"

#include <RelayMessage.pb.h>

#include <gmock/gmock.h>

#include <cstring>

using namespace KESH;
using namespace testing;

namespace {

MediaPackage package(unsigned type, unsigned time = 0, bool isKey = false)
{
    MediaPackage body;
    body.set_package_type(type);
    body.set_start_time(time);
    body.set_key_frame(isKey);
    return body;
}

// The announced size is set apart from the data, so a test can make them disagree. Partial
// serialisation is needed because required fields may be unset.
std::string frame(unsigned type, std::uint32_t announcedSize, const std::string &data = {})
{
    RelayMessage message;
    message.set_type(RELAY_MEDIA_PACKAGE);
    *message.mutable_media_package() = package(type);
    message.mutable_media_package()->set_data_size(announcedSize);
    message.mutable_media_package()->set_data(data);
    return *MakeFrame(message.SerializePartialAsString());
}

// The type and time of each record.
std::vector<std::pair<int, unsigned>> read(P2PMediaBuffer &buffer)
{
    std::vector<unsigned char> bytes(MEDIA_BUFFER_SIZE);
    std::vector<std::pair<int, unsigned>> records;
    _TCPRelayHeader header;
    // A record is a 16-byte header followed by its payload, without padding. Headers can therefore
    // be unaligned and are copied out rather than cast.
    for (int at = 0, size = buffer.ReadData(bytes.data(), MEDIA_BUFFER_SIZE); at < size; at += 16 + header.data_size) {
        std::memcpy(&header, &bytes[at], sizeof header);
        records.emplace_back(header.package_type, header.start_time);
    }
    return records;
}

} // namespace

TEST(SessionParser, DeliversEachPayloadOnceHoweverTheBytesAreSplit)
{
    // It starts like a video package; taken for one, it would swallow the next frame as its payload.
    const std::string garbage = *MakeFrame(frame(2, 9).substr(defaultHeadLength) + "\xFF");
    // Type 4 carries its payload inside the frame, types 1 and 2 have it behind the frame. The
    // fourth piece is dropped for holding fewer bytes than announced, and its 900 does not count
    // against the capacity of 100.
    const std::string bytes = frame(4, 6, "config") + frame(2, 5) + "video" + frame(4, 900, "too short") + garbage +
                              frame(1, 0) + frame(1, 5) + "audio";
    // Trying each split covers cuts inside a length, a message and a payload.
    for (std::size_t split = 0; split <= bytes.size(); ++split) {
        std::vector<std::string> payloads;
        SessionParser parser(100, [&](const RelayMessage &, std::string_view data) { payloads.emplace_back(data); });
        EXPECT_TRUE(parser.feed(bytes.substr(0, split)) && parser.feed(bytes.substr(split)));
        EXPECT_THAT(payloads, ElementsAre("config", "video", "", "audio")) << "split at " << split;
    }
}

TEST(SessionParser, GivesUpOnSizesBeyondItsCapacity)
{
    // The first length would wrap around in 32 bits once the 4 bytes of the head are added. The
    // last announces a payload as large as the whole capacity, which is already too much.
    for (const std::string &bytes : {std::string("\xFF\xFF\xFF\xFD.."), frame(2, 0xFFFFFFF0) + "video", frame(2, 100)})
        EXPECT_FALSE(SessionParser(100, [](auto &, auto) { ADD_FAILURE(); }).feed(bytes));
}

TEST(P2PMediaBuffer, StartsAtTheConfigurationAndKeepsLiveTimesIncreasing)
{
    for (const auto &[playbackTime, lastTime] : {std::pair(0, 6040u), std::pair(1, 10u)}) {
        P2PMediaBuffer buffer;
        buffer.start(playbackTime, {});
        // The first key frame is dropped because no configuration came before it. Each later key
        // frame gets a record of type 6 in front, so six packages give seven records.
        for (const MediaPackage &each : {package(2, 1, true), package(201), package(4), package(2, 5000, true),
                                         package(2, 5040), package(2, 10, true)})
            buffer.OnMediaPackageData(each, "data");
        // In live mode the step back to 10 becomes 5040 + 1000 = 6040, while playback keeps the
        // 10.
        EXPECT_THAT(read(buffer), ElementsAre(Pair(201, 0), Pair(4, 0), Pair(6, 0), Pair(2, 5000), Pair(2, 5040),
                                              Pair(6, 0), Pair(2, lastTime)));
    }
}

TEST(P2PMediaBuffer, IsEmptiedByAPackageThatDoesNotFit)
{
    for (const int excess : {0, 1}) {
        P2PMediaBuffer buffer;
        buffer.start(0, {});
        buffer.OnMediaPackageData(package(4), {});
        // Three headers are subtracted, for the configuration, the inserted type 6 record and this
        // package. With no excess the buffer is exactly full; one more byte empties it.
        buffer.OnMediaPackageData(package(2, 0, true), std::string(MEDIA_BUFFER_SIZE - 3 * 16 + excess, 'v'));
        unsigned char small[16];
        // A read into too small an array returns 0 and consumes nothing, as the next read still
        // finds the records.
        EXPECT_EQ(buffer.ReadData(small, sizeof small), 0);
        EXPECT_THAT(read(buffer), SizeIs(excess ? 0 : 3));
    }
}

TEST(P2PMessage, FramesAQueuedMessageAsAClientCommand)
{
    P2PMessage messages;
    MsgListManager::Taken taken;
    OutgoingMessage queued;
    queued.data = "hello";
    queued.requestId = "request";
    // A request is sent as command 33 and anything else as 34. A channel of -1 leaves the field
    // out, but 0 is a real channel and is written.
    for (const auto &[isRequest, channel, command] : {std::tuple(true, -1, 33u), std::tuple(false, 0, 34u)}) {
        queued.isRequest = isRequest;
        queued.channelno = channel;
        messages.list().AddMsg(queued, false);
        ASSERT_EQ(messages.list().BeforeSendXmppMsg(taken), 1);
        RelayMessage sent;
        ASSERT_TRUE(DecodeStrict(taken.bytes.substr(defaultHeadLength), sent));
        EXPECT_EQ(sent.client_cmd().cmd(), command);
        EXPECT_EQ(sent.client_cmd().content(), "hello");
        EXPECT_EQ(sent.client_cmd().has_channel_no(), channel == 0);
        EXPECT_FALSE(sent.has_device_log());
        // Removes the message, so that the next round takes its own.
        messages.list().ReleaseMsg(taken, true);
    }
    // The content alone reaches the limit, so with its envelope the frame is too large.
    queued.data.resize(largestSentFrame);
    messages.list().AddMsg(queued, false);
    EXPECT_EQ(messages.list().BeforeSendXmppMsg(taken), -1);
}
