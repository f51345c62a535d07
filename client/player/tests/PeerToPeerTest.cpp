/*
 * Covers the links that do not go through the relay: peer to peer, alone or after a start over the
 * relay, and the access point of a camera. Each test edits a camera record or a player setting to
 * choose the link, plays, and then reads from the relay which kind of viewer it counts. A picture
 * alone would not tell the links apart, so the tests check both.
 */
#include "player/StreamUrls.h"
#include "player/tests/PlayerTest.h"
#include "streams/ZdrTcpbufferSession.h"

#include <Brannock/PlayerConfig.h>
#include <Testbed/Microphone.h>

namespace {

constexpr int audioPackage = 1;
// The relay comes first, so the picture starts there and the session moves to a peer link
// afterwards.
constexpr char relayThenPeerPolicy[] = R"({"option": {"candidates": [
    {"type": "relay", "retryTimes": 0, "RTTThreshold": -1}, {"type": "P2PLocal"}, {"type": "P2P"}]}})";

} // namespace

TEST_F(PlayerTest, LiveViewIsHandedOverToPeerToPeerAndBackWithoutARetry)
{
    Qv_DEVICE_INFO camera = record(ownCamera);
    camera.detail.livePolicy = relayThenPeerPolicy;
    TestPlayer view(screen, camera);
    view.playLive();
    ASSERT_TRUE(view.reaches(ZDR_STATE_FIRST_FRAME));
    const SessionPtr session = sessions.GetSession(&camera);
    // Both links may exist for a moment during the change. Waiting for a single viewer makes sure
    // that the old one has gone.
    ASSERT_TRUE(waitFor([&] { return session->linkType() == "P2P" && relay.viewerCount(ownCamera) == 1; }));
    EXPECT_EQ(relay.peerViewerCount(ownCamera), 1);
    EXPECT_TRUE(view.showsMovingPicture());

    testbed::feedMicrophone(testbed::tone(48000));
    ASSERT_EQ(qv::StartAudioTalk(&camera, view.player), 0);
    EXPECT_FALSE(relay.waitForFrames(ownCamera, RelayFrame::Package, audioPackage).empty());
    EXPECT_EQ(qv::EndAudioTalk(&camera), 0);

    // The camera loses its peer link and is deaf to a new one, so the relay is what remains.
    relay.addFault(ownCamera, {StreamFault::PeerDeaf});
    relay.addFault(ownCamera, {StreamFault::PeerCut});
    ASSERT_TRUE(waitFor([&] { return session->linkType() == "relay"; }));
    const qint64 switched = qv::GetCurrentPlaybackTime(view.controller);
    // Three more seconds of camera time show that the relay really delivers, not just that the
    // link has another name.
    ASSERT_TRUE(waitFor([&] { return qv::GetCurrentPlaybackTime(view.controller) > switched + 3000; }));
    EXPECT_TRUE(view.showsMovingPicture());
    // Neither change may be visible to the caller as a new start or a retry.
    EXPECT_EQ(view.reports(ZDR_STATE_PREPARED).size(), 1u);
    EXPECT_TRUE(view.reports(ZDR_STATE_RETRYING).empty());
    EXPECT_LT(view.millisecondsToDestroy(), 3000);
}

TEST_F(PlayerTest, APlayerThatWaitsForAPeerCanBeDestroyedPromptly)
{
    relay.addFault(ownCamera, {StreamFault::PeerDeaf});
    Qv_DEVICE_INFO camera = record(ownCamera, "p0");
    camera.detail.timelineType = VIEW_TIMELINE_SD_CARD;
    camera.abilities.hasSdPlaybackPolicy = false;
    TestPlayer view(screen, camera);
    const qint64 start = QDateTime::currentMSecsSinceEpoch() - 3600000;
    qv::SeekByUrl(view.controller, "", start, start + 600000);
    // Once a signal was sent the player is waiting for the peer, which is the moment to destroy
    // it.
    ASSERT_FALSE(relay.waitForFrames(ownCamera, RelayFrame::Signal).empty());
    EXPECT_LT(view.millisecondsToDestroy(), 3000);
}

TEST_F(PlayerTest, PlaysTheMemoryCardPeerToPeerWithoutALinkPolicy)
{
    Qv_DEVICE_INFO camera = record(ownCamera, "p0");
    camera.detail.timelineType = VIEW_TIMELINE_SD_CARD;
    camera.abilities.hasSdPlaybackPolicy = false;
    TestPlayer view(screen, camera);
    // Playback can begin only at a key frame, so the wanted time is moved to one.
    const qint64 start = keyFrameBefore(QDateTime::currentMSecsSinceEpoch() - 3600000);
    ASSERT_TRUE(qv::SeekByUrl(view.controller, "", start, start + 600000));
    ASSERT_TRUE(view.showsMovingPicture());
    EXPECT_NEAR(qv::GetCurrentPlaybackTime(view.controller), start, 30000);
    EXPECT_EQ(relay.peerViewerCount(ownCamera), 1);
}

TEST_F(PlayerTest, ShowsLiveViewPeerToPeerInTheAlternatingMode)
{
    setPlayerSetting("StreamMode", qv::TCPBUFFER_STREAM_ALTERNATING);
    Qv_DEVICE_INFO camera = record(ownCamera);
    camera.abilities.newP2p = true;
    camera.abilities.cloudSource = false;
    TestPlayer view(screen, camera);
    view.playLive();
    ASSERT_TRUE(view.showsMovingPicture());
    EXPECT_EQ(relay.peerViewerCount(ownCamera), 1);
}

TEST_F(PlayerTest, ARetryTakesTheOtherLinkInTheAlternatingMode)
{
    setPlayerSetting("StreamMode", qv::TCPBUFFER_STREAM_ALTERNATING);
    // Silences the first connection, so that the retry is the one to take the other link.
    relay.addFault(ownCamera, {StreamFault::NoMedia});
    Qv_DEVICE_INFO camera = record(ownCamera);
    camera.abilities.newP2p = true;
    TestPlayer view(screen, camera);
    view.playLive();
    ASSERT_TRUE(view.reaches(ZDR_STATE_RETRYING));
    // The report names the link that the retry is about to use.
    EXPECT_EQ(view.reports(ZDR_STATE_RETRYING)[0].status, KESH::CHANNEL_MODE_P2P_DYNAMIC);
    EXPECT_EQ(view.reports(ZDR_STATE_RETRYING)[0].code, 1);
    ASSERT_TRUE(view.showsMovingPicture());
    EXPECT_EQ(relay.peerViewerCount(ownCamera), 1);
}

TEST_F(PlayerTest, ShowsLiveViewAndTakesCommandsThroughAnAccessPoint)
{
    Qv_DEVICE_INFO camera = record(ownCamera);
    camera.apMode = true;
    // The record is used without its cloud details; address and port below are what lead to the
    // camera.
    camera.detailValid = false;
    setText(camera.lan.address, "127.0.0.1");
    camera.lan.port = relay.openAccessPoint(ownCamera, {});
    TestPlayer view(screen, camera);
    view.playLive();
    ASSERT_TRUE(view.showsMovingPicture());

    testbed::feedMicrophone(testbed::tone(8000));
    ASSERT_EQ(qv::StartAudioTalk(&camera, view.player), 0);
    EXPECT_FALSE(relay.waitForFrames(ownCamera, RelayFrame::Package, audioPackage).empty());
    // Kept before the command, so that the comparison shows that it reached the camera.
    const auto settings = service.storedCamera(ownCamera);
    EXPECT_TRUE(qv::setDeviceVideoClarity(&camera, 1));
    EXPECT_TRUE(waitFor([&] { return service.storedCamera(ownCamera) != settings; }));
    // No connection through the relay, so picture, sound and command all went directly.
    EXPECT_EQ(relay.connectionCount(ownCamera), 0);
    EXPECT_LT(view.millisecondsToDestroy(), 3000);
}
