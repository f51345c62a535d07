#include "player/StreamSource.h"
#include "player/tests/PlayerTest.h"

#include <Brannock/PlayerConfig.h>

TEST_F(PlayerTest, PlaysTheMemoryCardPeerToPeerWithoutALinkPolicy)
{
    Qv_DEVICE_INFO camera = record(ownCamera, "p0");
    camera.detail.sourceMode = streamsource::memoryCardMode;
    camera.access.autoPolicy = 0;
    TestPlayer view(screen, camera);
    const qint64 start = keyFrameBefore(QDateTime::currentMSecsSinceEpoch() - 3600000);
    ASSERT_EQ(qv::SeekByUrl(view.controller, "", start, start + 600000), 0);
    ASSERT_TRUE(view.showsMovingPicture());
    EXPECT_NEAR(qv::GetCurrentPlaybackTime(view.controller), start, 30000);
    EXPECT_EQ(relay.peerViewerCount(ownCamera), 1);
}

TEST_F(PlayerTest, ShowsLiveViewPeerToPeerInTheAlternatingMode)
{
    setPlayerSetting("StreamMode", qv::TCPBUFFER_STREAM_ALTERNATING);
    Qv_DEVICE_INFO camera = record(ownCamera);
    camera.access.newP2p = 1;
    camera.access.cloudSource = 0;
    TestPlayer view(screen, camera);
    view.playLive();
    ASSERT_TRUE(view.showsMovingPicture());
    EXPECT_EQ(relay.peerViewerCount(ownCamera), 1);
}

TEST_F(PlayerTest, ShowsLiveViewThroughAnAccessPoint)
{
    Qv_DEVICE_INFO camera = record(ownCamera);
    camera.apMode = 1;
    setText(camera.lan.lanText5, "127.0.0.1");
    camera.lan.lanValue = relay.openAccessPoint(ownCamera, {});
    TestPlayer view(screen, camera);
    view.playLive();
    ASSERT_TRUE(view.showsMovingPicture());
    EXPECT_EQ(relay.connectionCount(ownCamera), 0);
}
