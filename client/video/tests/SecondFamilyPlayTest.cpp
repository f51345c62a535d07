#include "core/tests/SessionTest.h"

#include <records/JxPermissionsManager.h>
#include <video/adapters/CommandQueue.h>
#include <video/adapters/VideoCtrlAdapter.h>

#include <PlatformOs/Folders.h>
#include <TestScreen/Screen.h>

#include <QImage>

namespace {

// A window with the real player, on the testbed's cameras of families 2 and 3.
class SecondFamilyPlay : public SessionTest
{
protected:
    SecondFamilyPlay()
    {
        JxPermissionsManager::GetInstance()->userId = 501;
        qputenv("SDL_AUDIODRIVER", "dummy");
        for (const int mode : {VIDEO_MODE_LIVE, VIDEO_MODE_PLAYBACK})
            adapter.setPlayWindows(mode, {0, window});
    }

    ~SecondFamilyPlay() override
    {
        adapter.shutDown();
        CommandQueue::joinClosed(std::chrono::seconds(30));
    }

    testing::AssertionResult reaches(int mode, PLAY_STATUS_E status)
    {
        if (waitFor([&] { return adapter.playState(mode).controls.playStatus == status; }))
            return testing::AssertionSuccess();
        const PlayState state = adapter.playState(mode);
        return testing::AssertionFailure() << "status " << state.controls.playStatus << ", code " << state.errorCode;
    }

    bool showsMovingPicture()
    {
        QSet<int> frames{-1};
        return waitFor([&] { return (frames << screen.frameNumber(window)).size() > 5; });
    }

    void playsPausesAndResumes(const QDateTime &time)
    {
        ASSERT_TRUE(reaches(VIDEO_MODE_PLAYBACK, PLAY_STATUS_PLAYING));
        EXPECT_TRUE(showsMovingPicture());
        adapter.pausePlayback();
        ASSERT_TRUE(reaches(VIDEO_MODE_PLAYBACK, PLAY_STATUS_PAUSED));
        adapter.resumePlayback();
        ASSERT_TRUE(reaches(VIDEO_MODE_PLAYBACK, PLAY_STATUS_PLAYING));
        EXPECT_TRUE(showsMovingPicture());
        EXPECT_LT(std::abs(adapter.currentPlaybackTime() - time.toMSecsSinceEpoch()), 60'000);
    }

    testbed::Screen screen;
    const uintptr_t window = screen.createWindow(0, 0, 640, 360);
    VideoCtrlAdapter adapter{0};
    const QDateTime yesterdayNoon{QDate::currentDate().addDays(-1), QTime(12, 20)};
};

} // namespace

TEST_F(SecondFamilyPlay, ShowsOneLiveCameraAfterAnother)
{
    for (const auto &[id, family] : {std::pair{"WW24011107", 3}, {"WW24014004", 3}, {"WW24011304", 2}}) {
        SCOPED_TRACE(id);
        ASSERT_TRUE(data->RequestCameraInfoBySerialNos(id, "branch", family));
        adapter.attachDevice(id);
        adapter.startPreview(id);
        ASSERT_TRUE(reaches(VIDEO_MODE_LIVE, PLAY_STATUS_PLAYING));
        adapter.setVolume(50, VIDEO_MODE_LIVE);
        EXPECT_TRUE(showsMovingPicture());

        const QString file = QString::fromStdString(os::writableFolder() + "/" + id + ".jpg");
        adapter.screenShot(file, VIDEO_MODE_LIVE);
        EXPECT_TRUE(waitFor([&] { return QImage(file).size() == QSize(640, 360); }));
    }
    EXPECT_EQ(requestCount("iot/zeddon/raw"), 1);
}

TEST_F(SecondFamilyPlay, PlaysCloudRecordings)
{
    for (const auto &[id, family] : {std::pair{"WW24014004", 3}, {"WW24011304", 2}}) {
        SCOPED_TRACE(id);
        ASSERT_TRUE(data->RequestCameraInfoBySerialNos(id, "branch", family));
        adapter.startPlayback(id, yesterdayNoon, true);
        playsPausesAndResumes(yesterdayNoon);
    }
}

TEST_F(SecondFamilyPlay, PlaysTheMemoryCard)
{
    ASSERT_TRUE(data->RequestCameraInfoBySerialNos("WW24011107", "branch", 3));
    adapter.startPlayback("WW24011107", yesterdayNoon, true);
    ASSERT_TRUE(reaches(VIDEO_MODE_PLAYBACK, PLAY_STATUS_PLAYING));
    adapter.switchTimelineType(VIEW_TIMELINE_SD_CARD);
    ASSERT_TRUE(waitFor([&] { return requestCount("card/WW24011107.flv") > 0; }));
    adapter.seekPlayback(yesterdayNoon.addSecs(3600));
    ASSERT_TRUE(waitFor([&] { return requestCount("card/WW24011107.flv") > 1; }));
    playsPausesAndResumes(yesterdayNoon.addSecs(3600));

    adapter.stopPlayback();
    EXPECT_TRUE(waitFor([&] { return requestCount("dcs/device/closeTFLiveTransfer") > 0; }));
}
