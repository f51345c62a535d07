/*
 * Pins down the bytes of STUN messages and of the tunnel's session protocol, and the handshake
 * that uses the latter. Expected messages are written out as literals, so a change of byte order,
 * padding or length shows at once. In the session tests a Carrier keeps the last signal sent, and
 * the test passes it by hand from one end to the other. The literals end in s because they contain
 * zero bytes, at which a plain C string would stop.
 */
#include "stun/stunMessage.h"
#include "tunnel/tunnelSession.h"

#include <gtest/gtest.h>

using namespace KESHP2P;
using namespace std::string_literals;

namespace {

struct Carrier : sessionCarrier
{
    bool sendSignal(const sessionSignal &signal) override
    {
        // Recorded even when sending fails, so a test can see what was attempted.
        sent = signal;
        return isWorking;
    }
    const std::string &ownChannelKey() const override { return key; }
    const std::string &peerChannelKey() const override { return key; }

    std::string key = "abcdefgh";
    sessionSignal sent{};
    bool isWorking = true;
};

} // namespace

TEST(StunMessage, ReadsOnlyKnownAttributesOfTheRightLength)
{
    // Type 0x0014 may have 5 bytes, with or without padding at the end of the message, but not
    // claim 9 when 5 are there. Type 0x0006 is refused with 5 bytes even when padded.
    const std::pair<std::string, bool> cases[] = {{"\x00\x06\x00\x04name"s, true},
                                                  {"\x00\x06\x00\x05names\0\0\0"s, false},
                                                  {"\x00\x14\x00\x05realm\0\0\0"s, true},
                                                  {"\x00\x14\x00\x05realm"s, true},
                                                  {"\x00\x14\x00\x09realm"s, false},
                                                  {"\x80\x28\x00\x04xxxx"s, false},
                                                  {"\x00\x19\x00\x04\x11\0\0\0"s, false},
                                                  {"\x00\x09\x00\x03\0\0\4\0"s, false},
                                                  {"\x00\x08\x00\x04xxxx"s, false},
                                                  {"\x00\x01\x00\x08\0\2\0\1wxyz"s, false},
                                                  {"\x00\x0C\x00\x0C\0\0\0\4\0\1\0\1wxyz"s, true},
                                                  {"\x00\x0C\x00\x04\0\0\0\4"s, false}};
    for (const auto &[attribute, isReadable] : cases) {
        // The length is written as a single byte, so the attributes here must stay short.
        const std::string bytes = "\x01\x13\x00"s + char(attribute.size()) + std::string(16, 'i') + attribute;
        byteBuffer buffer(bytes.data(), bytes.size());
        stunMessage message;
        message.framing = FRAMING_RFC5389;
        EXPECT_EQ(message.read(buffer), isReadable) << testing::PrintToString(attribute);
        // 0x0113 splits into the class bits 0x110 and the type 3. This holds for refused messages
        // too, so the header is read before the attributes.
        EXPECT_EQ(std::pair(message.type, message.classBits), (std::pair<std::uint16_t, std::uint16_t>(3, 0x110)));
    }
}

TEST(StunMessage, WritesXorAddressesAndPeerErrorCodes)
{
    stunMessage message;
    message.type = STUN_BINDING_ERROR_RESPONSE;
    message.addAttribute(
        stunAddressAttribute(STUN_ATTR_PEER_ADDRESS, stunAddressAttribute::applyXor({"192.0.2.1", 5000}, "")));
    stunErrorCodeAttribute error;
    error.setPeerCode(400);
    error.reason = "X";
    message.addAttribute(error);
    // The address is mixed with 0x2112A442: port 5000 is 0x1388 and becomes 0x329A. The code 400
    // is stored as the plain number 0x0190, not split into 4 and 0 as standard STUN does. The
    // length 0x15 is 21, from 12 and 9 bytes.
    EXPECT_EQ(message.toBytes(), "\x01\x11\x00\x15"s + std::string(16, '0') +
                                     "\0\x12\0\x08\0\1\x32\x9A\xE1\x12\xA6\x43"s + "\0\x09\0\5\0\0\1\x90X"s);
}

TEST(SessionWire, HasTheAgreedByteOrder)
{
    const std::string signal = sessionSignal{SESSION_SYNWITHACK, 0x01020304, {{2, "\1"}}}.toBytes();
    // Signals carry the id with its lowest byte first but the attribute length with its highest
    // first. Data messages below put the id's highest byte first.
    EXPECT_EQ(signal, "QTRV\1\1\4\3\2\1\0\3\2\1\1"s);
    std::string data;
    sessionData{0x01020304, true, "xy"}.appendTo(data);
    EXPECT_EQ(data, "\1\2\3\4\1\0\0\0\0\2xy"s);
    for (const std::string &message : {signal, data}) {
        // Any shorter beginning, even an empty one, counts as incomplete. Bytes that follow a
        // whole message are not included in its size.
        for (std::size_t size = 0; size < message.size(); ++size)
            EXPECT_EQ(completeMessageSize(message.substr(0, size)), 0u);
        EXPECT_EQ(completeMessageSize(message + "more"), message.size());
    }
    sessionSignal parsed{};
    // The first attribute ends before its length byte, and the second promises 2 bytes but has
    // one.
    EXPECT_FALSE(handleSessionSignal("QTRV\0\1\1\0\0\0\0\1\3"s, parsed));
    EXPECT_FALSE(handleSessionSignal("QTRV\0\1\1\0\0\0\0\3\3\2x"s, parsed));
}

TEST(SessionWire, AvoidsIdsThatAreInvalidOrLookLikeASignal)
{
    // A data message starts with its id, so 0x51545256 would make it begin with "QTRV" like a
    // signal. The last id is the same four bytes reversed.
    for (const std::uint32_t id : {0u, 0x51545256u, 0x56525451u})
        EXPECT_FALSE(isUsableSessionId(id)) << id;
}

TEST(TunnelSession, EncryptsOnlyWhenBothSidesAgree)
{
    for (const bool offersAes : {true, false}) {
        Carrier carrier;
        tunnelSession opener(carrier, 7, SESSION_ONLY_DIRECT), answerer(carrier, 7, SESSION_NO_LIMIT);
        opener.sendSyn();
        // A copy, since the carrier overwrites its record with the next signal. The calls below
        // copy for the same reason: handling a signal may send another.
        sessionSignal syn = carrier.sent;
        if (!offersAes)
            syn.attributes[0].value = "\2\3";
        syn.attributes.push_back({sessionAttribute::LIMIT_MODE, ""});
        EXPECT_EQ(answerer.handleSignalMsg(syn), SESSION_UNKNOW);
        EXPECT_EQ(opener.handleSignalMsg(sessionSignal(carrier.sent)), SESSION_CREATE_OK);
        EXPECT_EQ(answerer.handleSignalMsg(sessionSignal(carrier.sent)), SESSION_NEW);
        // The answerer was created without a limit, so this mode came from the opener.
        EXPECT_EQ(answerer.limitMode(), SESSION_ONLY_DIRECT);

        std::string bytes;
        // An encrypted piece takes 128 bytes and grows to 144 with padding. Without a common
        // algorithm the data goes out whole and readable, although encryption was asked for.
        EXPECT_EQ(opener.appendPiece(bytes, std::string(300, 'x'), true), offersAes ? 128 : 300);
        EXPECT_EQ(parseSessionData(bytes).payload.size(), offersAes ? 144u : 300u);
        EXPECT_EQ(bytes.find("xxxxxxxx") == std::string::npos, offersAes);
        // A piece is normally 20480 bytes, but up to 1024 more still go along, so that no small
        // remainder is left over.
        EXPECT_EQ(opener.appendPiece(bytes, std::string(21504, 'x'), false), 21504);
        EXPECT_EQ(opener.appendPiece(bytes, std::string(21505, 'x'), false), 20480);
    }
}

TEST(TunnelSession, FailsWhenItsAnswerCannotBeSent)
{
    Carrier carrier;
    tunnelSession opener(carrier, 7, SESSION_NO_LIMIT);
    opener.sendSyn();
    carrier.isWorking = false;
    // The opener has its answer, but its own reply cannot be sent, so the session must not count
    // as created.
    EXPECT_EQ(opener.handleSignalMsg({SESSION_SYNWITHACK, 7}), SESSION_CREATE_FAILED);
    opener.stopSession();
    // Stopping still tries to send a reset, even after the failure.
    EXPECT_EQ(carrier.sent.type, SESSION_RESET);
}
