/*
 * Downloads recorded ranges to an MP4 file and checks both the callbacks and the file. A test
 * opens a camera with a timeline source, starts a save and waits on atomic counters that the
 * download callbacks change. The finished file is then decoded by ffmpeg and its frames are
 * counted by ffprobe, while the relay and the service tell which connections and requests were
 * made.
 */
#include "player/ZdrPlayerController.h"
#include "player/tests/PlayerTest.h"

#include <QProcess>

namespace {

constexpr qint64 hour = 3600 * 1000;

// Saves through a player of the facade. FFmpeg's own programs judge the file.
class Save : public PlayerTest
{
protected:
    // The player goes first, while the camera record, the counters its callbacks write to and the
    // screen of the base class still exist.
    ~Save() override { qv::DestroyPlayer(player, &camera); }

    void open(const char *serial, VIEW_TIMELINE_TYPE_E source)
    {
        camera = record(serial, "p0");
        camera.detail.timelineType = source;
        player = qv::CreatePlayer(screen.createWindow(0, 0, 640, 360), &camera, 0);
        controller = qv::GetPlayerController(player);
        qv::SetDownloadCallback(
            controller,
            [](int value, bool finished, void *self) {
                static_cast<Save *>(self)->progress = value;
                // Adds 1 for a finished download and 0 for mere progress.
                static_cast<Save *>(self)->completions += finished;
            },
            this);
        qv::SetDownloadResultCallback(controller, [](int, void *self) { ++static_cast<Save *>(self)->failures; });
    }

    bool save(qint64 from, qint64 to) { return qv::StartPlayBackDownload(controller, qPrintable(file), from, to); }
    bool completes() const
    {
        // Waits for either outcome, so a failed download ends the wait at once instead of using up
        // the timeout.
        return waitFor([&] { return completions + failures > 0; }) && failures == 0;
    }

    // The sizes of the video frames, all of which must decode without a complaint.
    std::vector<int> frameSizes() const
    {
        // With -xerror ffmpeg exits at the first error, so a damaged file gives an exit code other
        // than 0.
        EXPECT_EQ(QProcess::execute("ffmpeg", {"-nostdin", "-v", "error", "-xerror", "-i", file, "-f", "null", "-"}),
                  0);
        QProcess probe;
        probe.start("ffprobe", {"-v", "error", "-select_streams", "v", "-show_entries", "frame=pkt_size", "-of",
                                "default=nw=1:nk=1", file});
        EXPECT_TRUE(probe.waitForFinished());
        EXPECT_EQ(probe.readAllStandardError().toStdString(), "");
        std::vector<int> sizes;
        // One line holds one size. Empty output still splits into one empty line, which yields a
        // single size of 0, not an empty list.
        for (const QByteArray &line : probe.readAllStandardOutput().trimmed().split('\n'))
            sizes.push_back(line.toInt());
        return sizes;
    }

    const QString file = QDir::homePath() + "/saved.mp4";
    // Starting on a key frame keeps the expected counts simple: no earlier frames are needed to
    // decode the first one, so 10 seconds hold 10 times the frame rate.
    const qint64 start = keyFrameBefore(QDateTime::currentMSecsSinceEpoch() - 5 * hour);
    Qv_DEVICE_INFO camera;
    ZdrPlayerUse *player = nullptr;
    ZdrPlayerController *controller = nullptr;
    std::atomic<int> progress{0}, completions{0}, failures{0};
};

} // namespace

TEST_F(Save, ARangeOfTheMemoryCardIncludingAVeryLargeFrame)
{
    open(ownCamera, VIEW_TIMELINE_SD_CARD);
    // Set before the download connects, so that the enlarged frame is the first of the file, where
    // sizes.front() looks for it.
    relay.addFault(ownCamera, {StreamFault::Inflate, 400000});
    ASSERT_TRUE(save(start, start + 10000));
    ASSERT_TRUE(completes());
    EXPECT_NEAR(progress, 10000, 300);
    const std::vector<int> sizes = frameSizes();
    EXPECT_NEAR(sizes.size(), 10 * footage::framesPerSecond, 2);
    EXPECT_GT(sizes.front(), 400000);

    EXPECT_TRUE(waitFor([&] { return relay.connectionCount(ownCamera) == 0; }));
    // A completed download leaves nothing to stop, hence false, and the attempt must not report a
    // second completion.
    EXPECT_FALSE(qv::StopPlayBackDownload(controller));
    EXPECT_EQ(completions, 1);
}

TEST_F(Save, ARangeOfTheMemoryCardPeerToPeer)
{
    open(ownCamera, VIEW_TIMELINE_SD_CARD);
    camera.abilities.hasSdPlaybackPolicy = true;
    camera.detail.sdPlaybackPolicy = camera.detail.livePolicy = R"({"option": {"candidates": [{"type": "P2P"}]}})";
    // open() has already made the player with the earlier record, so the changed policies are
    // handed over explicitly.
    controller->setDeviceInfo(&camera);
    ASSERT_TRUE(save(start, start + 3000));
    ASSERT_TRUE(completes());
    EXPECT_NEAR(frameSizes().size(), 3 * footage::framesPerSecond, 2);
    EXPECT_TRUE(relay.frames(ownCamera, RelayFrame::Command, 1).at(0).isPeerToPeer);
}

TEST_F(Save, ACloudRangeAcrossTwoRegions)
{
    // Whole days since the epoch, less two, plus 300 seconds: 00:05 UTC on the day before
    // yesterday. The saved range reaches 20 seconds to either side, 40 seconds in all.
    const qint64 move = (QDateTime::currentMSecsSinceEpoch() / (24 * hour) - 2) * 24 * hour + 300'000;
    open(ownCamera, VIEW_TIMELINE_CLOUD);
    ASSERT_TRUE(save(move - 20000, move + 20000));
    ASSERT_TRUE(completes());
    // Each region begins with the key frame before its start.
    const int frames = int(frameSizes().size());
    EXPECT_GE(frames, 40 * footage::framesPerSecond - 2);
    // Two regions may each add up to one group of pictures ahead of their start.
    EXPECT_LE(frames, 40 * footage::framesPerSecond + 2 * footage::framesPerGop);
    EXPECT_EQ(relay.connectionCount(ownCamera), 0);
}

TEST_F(Save, ARangeOfANationalStandardCamera)
{
    open(nationalCamera, VIEW_TIMELINE_CLOUD);
    ASSERT_TRUE(save(start, start + 3000));
    ASSERT_TRUE(completes());
    EXPECT_GE(int(frameSizes().size()), 3 * footage::framesPerSecond - 2);
    // The stop request may follow the completion, so the counts are polled until they agree.
    EXPECT_TRUE(waitFor([&] { return requestCount("gb/device/media/stop") == requestCount("gb/device/media/play"); }));
}

TEST_F(Save, CanBeStoppedReplacedAndAbandonedWhileTheWindowPlays)
{
    open(ownCamera, VIEW_TIMELINE_SD_CARD);
    qv::PreparePlayerEx(controller, "", start, start + hour);
    ASSERT_TRUE(save(start, start + hour));
    // Progress is in milliseconds: more than one second has been saved, so the stopped file must
    // hold at least one second of frames.
    ASSERT_TRUE(waitFor([&] { return progress > 1000; }));
    EXPECT_TRUE(qv::StopPlayBackDownload(controller));
    EXPECT_GE(int(frameSizes().size()), footage::framesPerSecond);
    // The viewer that remains is the playback in the window, which the stopped download must not
    // disturb.
    EXPECT_TRUE(waitFor([&] { return relay.viewerCount(ownCamera) == 1; }));

    ASSERT_TRUE(save(start, start + hour));
    // The second save replaces the first, which is still running. As the last check shows, neither
    // replacing nor destroying counts as a completion or a failure.
    ASSERT_TRUE(save(start, start + hour));
    qv::DestroyPlayer(std::exchange(player, nullptr), &camera);
    EXPECT_TRUE(waitFor([&] { return relay.connectionCount(ownCamera) == 0; }));
    EXPECT_EQ(completions + failures, 0);
}

TEST_F(Save, ReportsEveryFailureOnce)
{
    open(ownCamera, VIEW_TIMELINE_SD_CARD);
    service.addFault("pavro/service/device/deviceListApp", {Fault::Code, 3006});
    // A refusal at the start is told by the return value alone; the failure counter first rises
    // with the stream error below.
    EXPECT_FALSE(save(start, start + hour));
    EXPECT_FALSE(qv::StopPlayBackDownload(controller));

    ASSERT_TRUE(save(start, start + hour));
    ASSERT_TRUE(waitFor([&] { return progress > 0; }));
    relay.addFault(ownCamera, {StreamFault::Error, 404});
    ASSERT_TRUE(waitFor([&] { return failures == 1; }));

    // /dev/null is no folder, so this file cannot be created. The start still succeeds and the
    // failure comes through the callback.
    ASSERT_TRUE(qv::StartPlayBackDownload(controller, "/dev/null/saved.mp4", start, start + hour));
    ASSERT_TRUE(waitFor([&] { return failures == 2; }));
    qv::StopPlayBackDownload(controller);
    EXPECT_EQ(failures, 2);
    EXPECT_EQ(completions, 0);
}
