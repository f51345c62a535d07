/*
 * Checks the live panel on fake players: which sound setting the next camera starts with, a name
 * that arrives late, and the end of the view at sign-out. Playback runs on its own, so its results
 * are awaited with ASSERT_EVENTUALLY.
 */
#include "pages/alarms/livepanel/DlgVideoPlay.h"
#include "video/adapters/VideoCtrlSingleAdapter.h"
#include "video/tests/WallTest.h"

#include <QLabel>
#include <QPushButton>
#include <QSlider>

namespace {

class LivePanel : public WallTest
{
protected:
    PlayControlState controls() const { return panel.adapter().playState(VIDEO_MODE_LIVE).controls; }
    void toggleSound() { panel.findChild<QPushButton *>("pBtn_Vol")->click(); }

    DlgVideoPlay panel{nullptr, -1};
};

TEST_F(LivePanel, TheNextCameraIsUnmutedAtTheSlidersVolume)
{
    panel.startPlay("a");
    toggleSound();
    panel.findChild<QSlider *>("sld_Vol")->setValue(10);
    // The first toggle turned the sound on, so this one mutes it again and leaves 10 on the
    // slider.
    toggleSound();

    panel.stopPlay();
    panel.startPlay("b");
    EXPECT_TRUE(controls().mute);
    toggleSound();
    EXPECT_FALSE(controls().mute);
    EXPECT_EQ(controls().volume, 10);
}

TEST_F(LivePanel, StaysAudibleAfterTheSoundWasTurnedOnWithTheSliderAt0)
{
    panel.startPlay("a");
    toggleSound();
    EXPECT_FALSE(controls().mute);

    panel.stopPlay();
    panel.startPlay("b");
    EXPECT_FALSE(controls().mute);
    EXPECT_EQ(controls().volume, panel.findChild<QSlider *>("sld_Vol")->value());
}

TEST_F(LivePanel, ShowsANameThatIsOnlyKnownAfterTheLookUp)
{
    // Holds the look-up, so that playback starts while the name is unknown; the empty hangAt()
    // below lets it go on.
    players->hangAt("refresh");
    panel.startPlay("unloaded");
    FakePlayers::addDevice("unloaded", 0, "Gate");
    players->hangAt({});
    ASSERT_EVENTUALLY(panel.findChild<QLabel *>("m_pLabelText")->text() == "Gate");
}

TEST_F(LivePanel, ASignOutEndsTheLiveView)
{
    panel.startPlay("a");
    panel.show();
    ASSERT_EVENTUALLY(controls().playStatus == PLAY_STATUS_PLAYING);
    emit QvCore::Instance()->signalLogout();
    EXPECT_TRUE(panel.isHidden());
    ASSERT_EVENTUALLY(!players->calls("stop").isEmpty());
}

} // namespace
