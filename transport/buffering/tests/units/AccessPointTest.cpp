/*
 * Checks how the access point link reacts to odd datagrams from a camera, which is played by a UDP
 * socket on the loopback address. Each case runs a new link: the camera answers with the datagram
 * under test and then a valid pong, and the first link status tells whether the pong was still
 * reached.
 */
#include "accesspoint/ApModeManager.h"
#include "common/Json.h"

#include <IceServers/UdpLoop.h>

#include <gmock/gmock.h>

#include <optional>

using namespace KESH;

namespace {

// Empty key texts give a key and an IV of zeros.
std::string encrypted(const std::string &text)
{
    return AesCbcEncrypt({}, {}, text).value();
}

// Whether the link comes up when the camera sends this datagram ahead of its pong.
bool linkSurvives(const std::string &datagram)
{
    int port = 0;
    testbed::UdpLoop camera;
    {
        // The handler reads the port by reference, so the lock covers both the opening and the
        // assignment.
        const auto lock = camera.lock();
        port = camera.open(0, [&](std::string_view, const sockaddr_in &client) {
            camera.send(port, client, datagram);
            camera.send(port, client, encrypted(R"({"response": 2})"));
        });
    }
    std::optional<int> firstState;
    MsgListManager messages;
    ApModeManager link;
    link.SetMsgListManager(&messages);
    link.SetMsgCallback([&](ApModeManager::MessageKind kind, const Json::Value &message) {
        EXPECT_EQ(kind, ApModeManager::LinkStatus);
        // Only the first report counts, as stopping the link from within its callback may cause
        // more.
        if (!firstState)
            firstState = IntMember(message, "data");
        link.Stop();
    });
    // Runs the link until the callback stops it, so the state can be read right afterwards.
    link.startAPModeProc({"client", "camera", "", "", "", "127.0.0.1", port});
    return firstState == 1;
}

} // namespace

TEST(AccessPoint, IgnoresGarbageButReconnectsAfterAnIncompleteOrUndecryptableResponse)
{
    // A known response whose member has the wrong type is passed over like text that is no JSON
    // object, whereas a missing member, as in the next list, ends the attempt.
    for (const char *text : {"no JSON", "[1]", R"({"response": 9})", R"({"response": "4"})",
                             R"({"response": 4, "p2pmsg": {}})", R"({"response": 3, "cmdtype": "1", "p2pmsg": "{}"})"})
        EXPECT_TRUE(linkSurvives(encrypted(text))) << text;
    for (const char *text : {R"({"response": 3, "p2pmsg": "{}"})", R"({"response": 3, "cmdtype": 1})",
                             R"({"response": 4})", R"({"response": 5})"})
        EXPECT_FALSE(linkSurvives(encrypted(text))) << text;
    // These 17 bytes are no multiple of the 16-byte AES block, so decryption fails before there is
    // any JSON to look at.
    EXPECT_FALSE(linkSurvives("not a whole block"));
}
