/*
 * Saves a period of a playback from the memory card through a real adapter and checks the files
 * that result. The fixture registers itself as a listener, and its counters are what the test
 * waits for. The test first completes a short save, then breaks off a long one and compares the
 * folder before and after. The second part needs the file of the first, which it copies to serve
 * as an earlier result.
 */
#include "core/tests/SessionTest.h"

#include <video/ProxyCheckDownloadStatus.h>
#include <video/VideoManager.h>
#include <video/adapters/CommandQueue.h>
#include <video/adapters/VideoCtrlAdapter.h>
#include <video/downloads/AbstractRecordDownController.h>

#include <TestScreen/Screen.h>

#include <QApplication>
#include <QDir>
#include <QProcess>
#include <QPushButton>
#include <QTimer>

namespace {

VideoCtrlAdapter &playbackAdapter()
{
    VideoManager::Instance()->initAdapters();
    return *VideoManager::Instance()->getVideoCtrlAdapter(0);
}

// Clicks `button` if the operator is asked.
bool mayLeavePlayback(const char *button)
{
    // The timer fires inside the event loop of the question, if there is one. If none is asked,
    // this object is destroyed before the timer can fire, which cancels the click that would
    // otherwise find no dialog.
    QObject context;
    QTimer::singleShot(0, &context,
                       [button] { QApplication::activeModalWidget()->findChild<QPushButton *>(button)->click(); });
    return ProxyCheckDownloadStatus::checkDownloadStatus();
}

class CardSave : public SessionTest, public VideoPlayerListener
{
protected:
    CardSave()
    {
        qputenv("SDL_AUDIODRIVER", "dummy");
        adapter.setPlayWindows(VIDEO_MODE_PLAYBACK, {screen.createWindow(0, 0, 640, 360), 0});
        adapter.addListener(this);
    }

    // Not in the destructor: reports may still arrive.
    void TearDown() override
    {
        // The listener stays registered during the shutdown and is removed before its members are
        // destroyed.
        adapter.shutDown();
        adapter.removeListener(this);
        CommandQueue::joinClosed(std::chrono::seconds(30));
    }

    void updateDownloadProgress(int value, int) override { percent = value; }
    void openDownloadFile(QString, int) override { ++savedFiles; }
    void updateDownloadVideoStatus(bool, QvStatus status, int) override { failures += status != 0; }

    bool plays(VIEW_TIMELINE_TYPE_E source)
    {
        const PlayControlState state = adapter.playState(VIDEO_MODE_PLAYBACK).controls;
        return state.timelineType == source && state.playStatus == PLAY_STATUS_PLAYING;
    }

    testbed::Screen screen;
    // Atomic, since a report need not arrive on the thread that runs the test.
    std::atomic<int> percent{0}, savedFiles{0}, failures{0};
    VideoCtrlAdapter &adapter = playbackAdapter();
};

TEST_F(CardSave, SavesAPeriodAndLeavesNoPartialFile)
{
    const QString camera = "WW24011101";
    const QDateTime noon(QDate::currentDate().addDays(-1), QTime(12, 20));
    const qint64 start = noon.toMSecsSinceEpoch();
    const QString folder = QDir::homePath() + "/saved";
    ASSERT_TRUE(data->RequestCameraInfoBySerialNos(camera, "branch", 0));
    device(camera)->setType(0);
    adapter.startPlayback(camera, noon, true);
    ASSERT_TRUE(waitFor([&] { return plays(VIEW_TIMELINE_CLOUD); }));
    adapter.switchTimelineType(VIEW_TIMELINE_SD_CARD);
    ASSERT_TRUE(waitFor([&] { return !plays(VIEW_TIMELINE_CLOUD); }));
    ASSERT_TRUE(waitFor([&] { return plays(VIEW_TIMELINE_SD_CARD); }));

    adapter.startDownload(start, start + 4000, folder, camera);
    // Waits for either outcome, so that a failed save is noticed at once and not after the
    // timeout.
    ASSERT_TRUE(waitFor([&] { return savedFiles + failures > 0; }));
    ASSERT_EQ(failures, 0);
    EXPECT_GT(percent, 0);
    const QString file = QDir(folder).entryInfoList(QDir::Files).value(0).filePath();
    // Decodes the whole file and discards the picture; -xerror turns a decoding error into an exit
    // code other than 0.
    EXPECT_EQ(QProcess::execute("ffmpeg", {"-xerror", "-v", "error", "-i", file, "-f", "null", "-"}), 0);

    // What an earlier save of the same period has left must outlast one that fails.
    const QString earlier = AbstractRecordDownController::taskNameOf(camera, start, start + 3600 * 1000) + ".mp4";
    ASSERT_TRUE(QFile::copy(file, folder + '/' + earlier));
    // An hour, against the 4 seconds above, so that the save is still running when the playback is
    // left.
    adapter.startDownload(start, start + 3600 * 1000, folder, camera);
    ASSERT_TRUE(waitFor([&] { return adapter.playState(VIDEO_MODE_PLAYBACK).controls.downloading != 0; }));
    EXPECT_FALSE(mayLeavePlayback("pBtn_Cancel"));
    EXPECT_TRUE(mayLeavePlayback("pBtn_Confirm"));
    adapter.stopPlayback();
    ASSERT_TRUE(waitFor([&] { return failures == 1; }));
    // The short save and the copy; a partial file of the broken save would be the third.
    EXPECT_EQ(QDir(folder).entryList(QDir::Files).size(), 2);
    EXPECT_EQ(QFileInfo(folder + '/' + earlier).size(), QFileInfo(file).size());
}

} // namespace
