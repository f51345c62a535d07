/*
 * Plays cameras in a testbed window through a VideoCtrlAdapter and checks what becomes of a view
 * when the service, the relay or the camera changes. A test loads the camera's record, starts it
 * with plays() and alters the testbed through the inherited service object. Results arrive in the
 * background, so the tests poll state() with waitFor. Between two starts they stop the preview,
 * since plays() would also accept a PLAYING status left by the former view.
 */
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
        // Done here and not left to the destructors, so that the screen and the adapter still
        // exist during the wait of up to 30 seconds.
        adapter.shutDown();
        CommandQueue::joinClosed(std::chrono::seconds(30));
    }

    void SetUp() override
    {
        // SDL's dummy driver needs no sound device. The variable has to be set before SDL opens
        // its audio, so before the first preview.
        qputenv("SDL_AUDIODRIVER", "dummy");
        adapter.setPlayWindows(VIDEO_MODE_LIVE, {screen.createWindow(0, 0, 640, 360), 0});
    }

    PlayState state() { return adapter.playState(VIDEO_MODE_LIVE); }

    bool plays(const QString &id)
    {
        // PLAYING alone ends the wait early; a start that fails shows up as false after the time
        // limit.
        adapter.startPreview(id);
        return waitFor([&] { return state().controls.playStatus == PLAY_STATUS_PLAYING; });
    }

    // Declared before the adapter and therefore destroyed after it, so the window outlives its
    // user.
    testbed::Screen screen;
    VideoCtrlAdapter adapter{0};
};

} // namespace

TEST_F(OwnLiveView, OffersOnlyTheQualitiesThatTheCameraHas)
{
    const QString with4k = "WW24011101", without4k = "WW24011102";
    service.changeCamera(without4k.toStdString(), R"({"attributes":{"501":{"desc":[0,0,0,0,0,0,0,0,0,0,0,0]}}})");
    const QList<VIDEO_QUALITY> usual{VIDEO_QUALITY_SD, VIDEO_QUALITY_HD};
    // The first element names the pair type and the braced one takes it over. List equality also
    // compares the order: SD, HD, then UC.
    for (const auto &[id, expected] : {std::pair(with4k, usual + QList{VIDEO_QUALITY_UC}), {without4k, usual}}) {
        SCOPED_TRACE(id.toStdString());
        ASSERT_TRUE(data->RequestCameraInfoBySerialNos(id, "branch", 0));
        ASSERT_TRUE(plays(id));
        EXPECT_TRUE(waitFor([&] { return state().qualities == expected; }));
        adapter.stopPreview();
    }
}

TEST_F(OwnLiveView, StartsAgainWithWhatIsKnownUnlessThatIsOutdated)
{
    using testbed::StreamFault;
    const QString camera = "WW24011101";
    const char *const details = "v1/sg/get/deviceInfo", *const relays = "lookup/getRelayIPList";
    ASSERT_TRUE(data->RequestCameraInfoBySerialNos(camera, "branch", 0));
    ASSERT_TRUE(plays(camera));
    EXPECT_EQ(requestCount(relays), 1);
    adapter.stopPreview();

    // The relay lookup is silenced too, so this start has to manage with what the first one
    // learned.
    service.silence({"v1/", "pavro/", "lookup/", "device/", "user/"});
    EXPECT_TRUE(plays(camera)) << "without a response";
    adapter.stopPreview();
    service.silence({});

    service.relay().addFault(camera.toStdString(), {StreamFault::Refuse, 2011});
    EXPECT_TRUE(plays(camera)) << "the relay no longer has the camera";
    adapter.stopPreview();

    // The former connections must be gone first, so that the next view meets the new fault on a
    // connection of its own.
    EXPECT_TRUE(waitFor([&] { return service.relay().connectionCount(camera.toStdString()) == 0; }));
    const int lookups = requestCount(relays);
    service.relay().addFault(camera.toStdString(), {StreamFault::NoMedia});
    EXPECT_TRUE(plays(camera)) << "the relay accepts the view, but has no video";
    EXPECT_GT(requestCount(relays), lookups);
    adapter.stopPreview();

    service.relay().addFault(camera.toStdString(), {StreamFault::Refuse, 2001});
    // Two obstacles in a row: the relay refuses the view, and the lookup that should help then
    // rejects the token.
    service.addFault(relays, {Fault::WrongToken});
    EXPECT_TRUE(plays(camera)) << "the token has ended";
    adapter.stopPreview();

    // The count of 100 keeps the fault in place through repeated requests, so the remembered
    // details must not keep the view going.
    service.addFault(details, {Fault::Code, 34102, 100}); // the camera is no longer shared with this user
    adapter.startPreview(camera);
    EXPECT_TRUE(waitFor([&] { return state().controls.playStatus == PLAY_STATUS_FAILED; }));
    adapter.stopPreview();
    EXPECT_TRUE(waitFor([&] { return service.relay().viewerCount(camera.toStdString()) == 0; }));
}

TEST_F(OwnLiveView, EndsWhenTheCameraHasGoneOfflineSinceTheLastTime)
{
    const QString camera = "WW24011101";
    ASSERT_TRUE(data->RequestCameraInfoBySerialNos(camera, "branch", 0));
    ASSERT_TRUE(plays(camera));
    adapter.stopPreview();
    service.changeCamera(camera.toStdString(), R"({"isOffline": true})");
    adapter.startPreview(camera);
    EXPECT_TRUE(waitFor([&] { return state().errorCode == PLAY_ERROR_OFFLINE; }));
}

TEST_F(OwnLiveView, StopsWhenTheCameraIsRemoved)
{
    const QString camera = "WW24011101";
    ASSERT_TRUE(data->RequestCameraInfoBySerialNos(camera, "branch", 0));
    ASSERT_TRUE(plays(camera));
    ASSERT_TRUE(data->RequestSgRemoveDevice(camera, nullptr));
    // No stopPreview here: the removal alone has to end the view, both at the relay and in the
    // adapter.
    EXPECT_TRUE(waitFor([&] {
        return service.relay().viewerCount(camera.toStdString()) == 0 &&
               state().controls.playStatus != PLAY_STATUS_PLAYING;
    }));
}
