/*
 * Tests the download of a recorded range to MP4 files: which ranges are refused, how a failed
 * download is started again and what an abandoned one leaves on disk. The fixture is itself the
 * callback of each download and only counts errors and keeps the last progress, which the tests
 * poll.
 */
#include "player/ZdrMp4Download.h"
#include "streams/GbSubscription.h"
#include "streams/tests/CameraTest.h"

#include <QDir>
#include <QTemporaryDir>

namespace {

class Mp4Download : public CameraTest, public ZdrMp4DownloadCallback
{
protected:
    void OnDownloadError(int, const std::string &) override { ++errors; }
    void OnDownloadCompleted(int, const std::vector<std::string> &) override {}
    void OnDownloadProgress(int percent) override { progress = percent; }
    void OnDownloadState(int) override {}

    std::shared_ptr<ZdrMp4Download> create(qint64 length)
    {
        const qint64 start = QDateTime::currentMSecsSinceEpoch() - 5 * 3600000;
        return ZdrMp4Download::Create(
            {camera.deviceId, camera.detail.cloudId, token, path, "clip", start, start + length, 0, {}}, this);
    }

    const Qv_DEVICE_INFO camera = record(ownCamera);
    const std::string token = service.openSession();
    // Has to stay above path, which is initialised from it.
    const QTemporaryDir folder;
    const std::string path = folder.path().toStdString();
    std::atomic<int> errors{0}, progress{0};
};

} // namespace

TEST_F(Mp4Download, RefusesARangeThatIsEmptyOrLongerThanHalfAnHour)
{
    // 1800001 is one millisecond too long; exactly 1800000 is accepted, as the last test shows.
    for (const qint64 length : {0, -1, 1800001})
        EXPECT_EQ(create(length)->Start(), -1) << length;
    EXPECT_EQ(errors, 0);
    EXPECT_EQ(requestCount("device/region/list"), 0);
}

TEST_F(Mp4Download, StartsAgainWhenItsTokenHasEndedSinceAFailure)
{
    service.addFault("timeline/raw/list", {Fault::Code, 38004});
    const auto download = create(60000);
    ASSERT_EQ(download->Start(), 0);
    ASSERT_TRUE(waitFor([&] { return errors == 1; }));

    GBDeviceExt ended;
    ended.subscribeId = firstUser.toStdString();
    ended.subscribeToken = token;
    // The failed download still holds this token, so its second start can only succeed with a new
    // one.
    gbstream::stop(ended); // ends any token
    ASSERT_FALSE(service.isSignedIn(ended.subscribeId, token));
    ASSERT_EQ(download->Start(), 0);
    EXPECT_TRUE(waitFor([&] { return progress > 0; }));
    EXPECT_EQ(errors, 1);
}

TEST_F(Mp4Download, AnAbandonedTaskIsListedUntilItIsCleaned)
{
    // Slows the files down, so that the task is still unfinished when it is dropped.
    service.addFault("timeline/file/download", {Fault::Slow, 200, 1000});
    for (const bool isWholeFolder : {false, true}) {
        // The value of the pass before would end the wait below at once.
        progress = 0;
        auto download = create(1800000);
        ASSERT_EQ(download->Start(), 0);
        ASSERT_TRUE(waitFor([&] { return progress > 0; }));
        download.reset();

        const std::vector<ZdrMp4DownloadTask> tasks = ZdrMp4Download::GetUnfinishedTasks(path);
        ASSERT_EQ(tasks.size(), 1u);
        EXPECT_EQ(tasks[0].deviceId, ownCamera);
        EXPECT_EQ(isWholeFolder ? ZdrMp4Download::CleanUnfinishedTasks(path) : ZdrMp4Download::CleanTask(tasks[0]), 0);
        // Hidden files count too, so that no task record stays behind.
        EXPECT_TRUE(QDir(folder.path()).isEmpty(QDir::Files | QDir::Hidden));
    }
}
