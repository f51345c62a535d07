/*
 * Checks the wire formats byte by byte: the message schema, framing, the builders of requests and
 * signalling, face reports, timeline replies and the tolerant JSON access. Expected bytes are
 * written as hex text or as lists of big-endian numbers, independent of the code under test.
 * Malformed input is tried beside the good cases, mainly lengths that are too small, too large or
 * cut off.
 */
#include "common/Json.h"
#include "common/Strings.h"
#include "protocol/Builders.h"
#include "protocol/FaceData.h"
#include "protocol/FrameReader.h"
#include "protocol/Framing.h"
#include "protocol/TimelineReply.h"

#include <RelayMessage.pb.h>

#include <gmock/gmock.h>

using namespace KESH;
using namespace testing;

namespace {

// Spaces may stand between bytes but not between the two digits of one.
std::string bytes(const std::string &hex)
{
    std::string result;
    for (std::size_t i = 0; i < hex.size(); i += hex[i] == ' ' ? 1 : 2) {
        if (hex[i] != ' ')
            result += static_cast<char>(std::stoi(hex.substr(i, 2), nullptr, 16));
    }
    return result;
}

std::string words(std::initializer_list<std::pair<std::uint64_t, int>> values)
{
    std::string result;
    for (const auto &[value, width] : values)
        AppendBigEndian(result, value, width);
    return result;
}

} // namespace

// Written by hand from the field numbers, so that the schema is not checked against itself.
TEST(Schema, EveryMessageRoundTripsThroughAFrame)
{
    // In "0805 3202 0800" the first pair is field 1 with type 5. 0x32 is field 6 with a length,
    // here 2, and the last pair is its field 1 with the value 0. Zeros and empty texts have to
    // survive because the schema tells them from missing fields.
    const char *const messages[] = {
        "0801 1213 0a00 1200 1a00 2200 2a00 3200 3802 4a01 31 5a00", // request
        "0802 1a0b 0800 1800 2a00 3000 b80101",                      // response
        "0803 2202 0a00",                                            // start
        "0804 2a13 0802 1000 1801 2028 2801 3064 3807 4201 78 5005", // media package
        "0805 3202 0800",                                            // ping
        "0806 3a02 0800",                                            // pong
        "0807 420b 0800 1021 1a0163 5009 7007",                      // server command
        "0808 4a04 0801 1002",                                       // rtmp command
        "0809 520b 0826 78ffffffff0f 820100",                        // client command
        "080a 5a02 0864",                                            // camera command
        "080b 620a 0803 1001 1a00 2200 2a00",                        // signalling
        "0809 6a10 0a00 1200 1a08 0810 1204 0a00 1200 2a00",         // device log with action and info
        "080f 8201 0e 0808 120a 0801 1206 0a016b 120176",            // message command
    };
    for (const char *hex : messages) {
        RelayMessage message;
        ASSERT_TRUE(DecodeStrict(bytes(hex), message)) << hex;
        EXPECT_EQ(*MakeFrame(message.SerializePartialAsString()), words({{bytes(hex).size(), 4}}) + bytes(hex)) << hex;
    }
}

TEST(Schema, TheStrictDecoderRefusesIncompleteMessages)
{
    const char *const messages[] = {
        "",                                      // no type
        "0800",                                  // type 0
        "0810",                                  // type 16
        "0805 3200",                             // ping without value
        "0805 3202 08",                          // cut off
        "080b 620a 0807 1001 1a00 2200 2a00",    // signal type 7
        "080b 6206 0801 1001 2a00",              // signalling without its ends
        "080f 8201 04 0808 1200",                // item without type
        "080f 8201 0a 0808 1206 0801 1202 0a00", // property without value
        "0809 6a06 0a00 1200 1a00",              // action without code
    };
    RelayMessage message;
    for (const char *hex : messages)
        EXPECT_FALSE(DecodeStrict(bytes(hex), message)) << hex;

    // The same message is used again, so decoding has to replace its contents. The unknown type 16
    // falls back to the default, a response without its required fields is accepted, and flag_14
    // is true when unset.
    DecodeLenient(bytes("0810 1a04 0800 3802"), message);
    EXPECT_EQ(message.type(), RELAY_REQUEST);
    EXPECT_EQ(message.response().head_len(), 2u);
    EXPECT_TRUE(message.request().flag_14());
}

TEST(Schema, UnknownFieldsAreNotWrittenAgain)
{
    RelayMessage message;
    // Unknown are field 2 inside the ping (1001) and field 14 beside it (7001). Dropping the first
    // also shrinks the inner length from 4 to 2.
    ASSERT_TRUE(DecodeStrict(bytes("0805 3204 0800 1001 7001"), message));
    EXPECT_EQ(message.SerializeAsString(), bytes("0805 3202 0800"));
}

TEST(FrameReader, DeliversEachFrameOnceHoweverTheBytesArrive)
{
    const std::string large(256, 'x');
    for (const std::size_t head : {2, 4}) {
        const std::string stream = *MakeFrame("first", head) + *MakeFrame("", head) + *MakeFrame(large, head);
        for (const std::size_t piece : {1, 3, 1000}) {
            FrameReader reader(head);
            std::vector<std::string> bodies;
            for (std::size_t offset = 0; offset < stream.size();) {
                // No more is copied than the reader still misses, so it never sees bytes of the
                // next frame. Near the end copy() returns fewer.
                const std::size_t count = stream.copy(reader.place(), std::min(piece, reader.missing()), offset);
                offset += count;
                if (reader.commit(count) == FrameReader::FrameComplete)
                    bodies.emplace_back(reader.body());
            }
            // The empty frame is skipped without a report, and the reader goes on with the next.
            EXPECT_THAT(bodies, ElementsAre("first", large));
        }
    }
    // 256 needs the second byte of the length, so it shows the byte order that "first" would not.
    EXPECT_EQ(MakeFrame(large, 2)->substr(0, 2), bytes("0100"));
    EXPECT_TRUE(MakeFrame(std::string(65535, 'x'), 2));
    // 65535 is the largest length that two bytes can hold.
    EXPECT_FALSE(MakeFrame(std::string(65536, 'x'), 2));
}

TEST(Builders, TheConnectRequestFollowsTheCreationFlags)
{
    ConnectParams params;
    params.dstdeviceid = "camera";
    params.productkey = "product";
    params.extrarequest = std::string(520, 'e');
    params.username = params.devicename = std::string(259, 'n');
    // The combined flags show which one wins: the explicit types 7 and 10 beat preconnect and
    // websocket, and websocket beats preconnect. The camera is named just in types 2 and 7.
    const std::tuple<std::uint32_t, unsigned, bool> cases[] = {{0, 2, true},
                                                               {FLAG_WEBSOCKET | FLAG_PRECONNECT, 6, false},
                                                               {FLAG_REQUEST_TYPE_7 | FLAG_PRECONNECT, 7, true},
                                                               {FLAG_PRECONNECT | FLAG_OWN_DEVICE, 8, false},
                                                               {FLAG_OWN_DEVICE, 1, false},
                                                               {FLAG_REQUEST_TYPE_10 | FLAG_WEBSOCKET, 10, false}};
    for (const auto &[flags, type, namesCamera] : cases) {
        RelayMessage message;
        ASSERT_TRUE(DecodeStrict(SetRelayMessageRequestCmd(params, flags), message));
        const Request &request = message.request();
        EXPECT_EQ(request.request_type(), type);
        EXPECT_EQ(request.has_dst_device_id(), namesCamera) << type;
        EXPECT_EQ(request.has_product_key(), (flags & FLAG_WEBSOCKET) != 0) << type;
        // Exactly one of the two fields is present in each request.
        EXPECT_NE(request.has_reserved_text(), request.has_product_key()) << type;
    }
}

TEST(Builders, SignallingNamesBothEnds)
{
    ConnectParams params;
    params.deviceid = "a";
    OutgoingMessage message;
    message.kind = OutgoingMessage::P2P;
    message.dstid = "b";
    message.data = "c";
    message.commandId = 3;
    message.channelno = 0;
    message.requestId = "r";
    // Field 3 is the receiver "b", field 4 the sender "a" and field 5 the text. Channel 0 is
    // written as 3800, and the log at the end repeats the request id and the sender.
    EXPECT_EQ(SerializeXmppMsg(params, message),
              bytes("080b 620f 0803 1001 1a0162 220161 2a0163 3800 6a06 0a0172 120161"));
    message.commandId = 7;
    // 7 is no signal type, and the result is an empty string rather than a message that the strict
    // decoder would refuse.
    EXPECT_EQ(SerializeXmppMsg(params, message), "");
}

TEST(FaceData, AReportHasItsFieldsInOrder)
{
    const char *json = R"({"timeStamp":9,"data":{"picInfo":{"picWidth":1,"picHeight":2,"picID":65539,"picScore":4,
        "picAngle":5},"struRect":{"picX":-6,"picY":7,"picW":8,"picH":"x"},
        "faceFeature":{"age":10,"gender":11,"clarity":12,"score":13}}})";
    const FaceReport report = MakeFaceReport(json, "jpg").value();
    // The leading 0x54 = 84 counts the sections up to the picture's, without itself. The picture
    // number 65539 is cut to 16 bits and becomes 3, -6 is written as two's complement, and the
    // height given as text becomes 0.
    EXPECT_EQ(report.blob, bytes("00000054 2710 0004 00000000 2711 0004 00000000 2712 0002 0000 2713 002e"
                                 "0001 0002 00000003 000d 0005 0003 fffffffa 00000007 00000008 00000000"
                                 "0000000000000009 000a 000b 000c 0004 2714 0008 0000000000000000 2774 00000003") +
                               "jpg");
    EXPECT_EQ(report.properties, "personAge:10|personGender:11|startTime:0|quality:13|ipcamTime:9");
    // Without a picture its section is left out: 4 + 84 = 88 bytes. Data that is no object leaves
    // the fields at 0.
    EXPECT_EQ(MakeFaceReport(R"({"data":[1]})", "")->blob.size(), 88u);

    // The picture follows its own 6-byte head, 88 + 6 = 94, and has to fill the rest of the blob
    // exactly, so one byte too many is refused as well.
    EXPECT_EQ(GetFaceDataOffset(report.blob), 94);
    for (const std::string &bad :
         {report.blob + "x", report.blob.substr(0, 94), report.blob.substr(0, 10), bytes("fffffff8") + report.blob})
        EXPECT_EQ(GetFaceDataOffset(bad), -1);
}

TEST(TimelineReply, EndsAtTheLastCompleteRecord)
{
    const auto head = [](std::uint64_t count) { return words({{100, 4}, {0, 8}, {count, 4}, {1, 4}}); };
    // The size of 24 does not count its own 4 bytes, so a record takes 28. The longer one has 4
    // extra bytes that the parser must step over by the announced size.
    const std::string record = words({{24, 4}, {7, 8}, {1000, 8}, {2000, 8}});
    const std::string longer = words({{28, 4}, {8, 8}, {3000, 8}, {4000, 8}, {0, 4}});
    // The count is an upper limit: 0 ignores the record behind it, and 0xFFFFFFFF yields the one
    // that is there. A record that is cut off or whose size is below 24 or beyond the payload ends
    // the list.
    const std::pair<std::string, std::size_t> cases[] = {{head(0) + record, 0},
                                                         {head(3) + record + longer + record, 3},
                                                         {head(0xFFFFFFFF) + record, 1},
                                                         {head(2) + record + record.substr(0, 27), 1},
                                                         {head(2) + words({{0xFFFFFFFC, 4}}) + record, 0},
                                                         {head(2) + words({{0, 4}}) + record, 0}};
    for (const auto &[payload, count] : cases) {
        const TimelineReply reply = ParseTimelineReply(payload, false).value();
        ASSERT_EQ(reply.entries.size(), count);
        EXPECT_EQ(reply.hasMore, 1);
        if (count > 0) {
            // Each case with entries has the 2000 record as its last complete one.
            EXPECT_EQ(reply.entries.back().end, 2000);
        }
    }
    // The head takes 20 bytes, and with one less there is no reply at all.
    EXPECT_FALSE(ParseTimelineReply(head(0).substr(0, 19), false));
}

TEST(Json, TreatsWrongTypesAndDeepNestingAsMissing)
{
    // Nesting this deep must fail like any bad input instead of exhausting the stack.
    EXPECT_FALSE(ParseJsonObject(std::string(5000, '[')));
    EXPECT_FALSE(ParseJsonObject("[1]"));
    const Json::Value json = ParseJsonObject(R"({"a":"1","b":[1],"c":5000000000})").value();
    // A number as text, a number beyond 32 bits and a member of an array all read as 0 or null.
    EXPECT_FALSE(IntMember(json, "a") || IntMember(json, "c") || StringMember(Member(json, "b"), "x"));
    EXPECT_EQ(Int64Member(json, "c"), 5000000000);
}
