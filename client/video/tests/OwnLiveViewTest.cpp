#include "core/tests/SessionTest.h"

#include <video/adapters/CommandQueue.h>
#include <video/adapters/VideoCtrlAdapter.h>

#include <TestScreen/Screen.h>

namespace {

// A window with the real player, on the testbed's cameras of the own family.
class OwnLiveView : public SessionTest
{
protected:
    void TearDown() override
    {
        adapter.shutDown();
        CommandQueue::joinClosed(std::chrono::seconds(30));
    }

    testbed::Screen screen;
    VideoCtrlAdapter adapter{0};
};

} // namespace

TEST_F(OwnLiveView, OffersOnlyTheQualitiesThatTheCameraHas)
{
    const QString with4k = "WW24011101", without4k = "WW24011102";
    service.changeCamera(without4k.toStdString(), R"({"attributes":{"501":{"desc":[0,0,0,0,0,0,0,0,0,0,0,0]}}})");
    const QList<VIDEO_QUALITY> usual{VIDEO_QUALITY_SD, VIDEO_QUALITY_HD};
    qputenv("SDL_AUDIODRIVER", "dummy");
    adapter.setPlayWindows(VIDEO_MODE_LIVE, {screen.createWindow(0, 0, 640, 360), 0});
    for (const auto &[id, expected] : {std::pair(with4k, usual + QList{VIDEO_QUALITY_UC}), {without4k, usual}}) {
        SCOPED_TRACE(id.toStdString());
        ASSERT_TRUE(data->RequestCameraInfoBySerialNos(id, "branch", 0));
        adapter.startPreview(id);
        const auto state = [&] { return adapter.playState(VIDEO_MODE_LIVE); };
        ASSERT_TRUE(waitFor([&] { return state().controls.playStatus == PLAY_STATUS_PLAYING; }));
        EXPECT_TRUE(waitFor([&] { return state().qualities == expected; }));
        adapter.stopPreview();
    }
}
