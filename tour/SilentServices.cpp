/*
 * Checks that the client stays usable while a service is silent, during a session as well as at
 * the start. The long test signs in, silences one service at a time and plays a camera each time,
 * then stalls streams, signs out and in again and closes the program. A StallWatch bounds the
 * longest hold-up from the sign-in until just before closing. The other test signs in while the
 * discovery is silent, then lets it fail and recover.
 */
#include "support/DeviceTree.h"
#include "support/Push.h"
#include "support/Silences.h"
#include "support/StallWatch.h"
#include "support/Toolbar.h"
#include "support/Wall.h"
#include "support/WholeClient.h"

#include <app/mainwindow/Orvane.h>
#include <records/DeviceMgr.h>
#include <video/VideoManager.h>
#include <video/adapters/VideoCtrlAdapter.h>

#include <QApplication>
#include <QElapsedTimer>
#include <QTreeView>

#include <cstdlib>
#include <iostream>
#include <thread>

// Each service in turn accepts requests and never responds. What doesn't need it goes on as usual.
namespace {

using tour::expectSoon;
using tour::isShown;
using tour::limit;
using tour::Silence;
using tour::User;

const char tree[] = "treeView_SelectOrg";

const std::vector<std::string> everything{""};

const char firstCamera[] = "WW24011102";
const char discovery[] = "service/platform/global/address";

// The main window and its tree must exist, so this can be used after signing in.
const QAbstractItemModel *model()
{
    return g_pMainWindow->findChild<QTreeView *>(tree)->model();
}

// The device id is compared too, as the window may still be playing another camera.
bool isPlayed(int window, const QString &camera)
{
    const PlayState state = VideoManager::Instance()->getVideoCtrlAdapter(window)->playState(VIDEO_MODE_LIVE);
    return state.deviceId == camera && state.controls.playStatus == PLAY_STATUS_PLAYING;
}

void watch(User &user, const QString &camera)
{
    user.doubleClick(tour::row(user, tree, camera));
    // The current window is read anew at each check, so a change caused by the double click is
    // followed.
    expectSoon(user, camera + " is played",
               [=] { return isPlayed(VideoManager::Instance()->curVideoIndex(), camera); });
}

void tilt(User &user, const char *camera)
{
    constexpr int deviceRequest = 33;
    const auto count = [=] {
        return tour::service().relay().frames(camera, testbed::RelayFrame::Command, deviceRequest).size();
    };
    useToolbar(user, "pBtn_Ptz");
    // Earlier commands to this camera are counted as well, so the number is taken before the click
    // and has to grow.
    const size_t before = count();
    user.click({"WgtPtz", QPoint(59, 20)});
    expectSoon(user, "the camera is tilted", [=] { return count() > before; });
    tour::closePopups(user);
}

void useTheClient(User &user, const Silence &silence)
{
    const auto device = [=] { return DeviceMgr::Instance()->GetDevice(silence.camera); };
    tour::openBranches(user, tree, {silence.branch});
    expectSoon(user, QString("%1 is listed and online").arg(silence.camera),
               [=] { return device()->isOnline() && tour::findRow(model(), silence.camera).isValid(); });
    watch(user, silence.camera);
    if (isOwnFamily(device()->getType()))
        tilt(user, silence.camera);
    user.click(tour::row(user, tree, silence.branch)); // closes it
}

void goOnWithoutAService(User &user)
{
    user.step("all services respond");
    tour::signInWithRelay(user);
    tour::openBranches(user, tree, {"130", "120", "110", "111"});
    watch(user, firstCamera);

    // Created after signing in, so that the start isn't measured.
    const tour::StallWatch stalls;
    for (const Silence &silence : tour::silences) {
        user.step(silence.service);
        tour::service().silence(silence.paths);
        useTheClient(user, silence);
    }

    user.step("relay server");
    tour::service().silence({});
    // The other services respond again by now. The camera that is watched below isn't among these
    // four and has to play regardless.
    for (const char *camera : {firstCamera, "WW24012201", "WW24011301", "WW24013101"})
        tour::service().relay().addFault(camera, {testbed::StreamFault::Stall, 600'000});
    user.click("wgt_Video1");
    useToolbar(user, "pBtn_Ptz");
    // Clicks on without waiting for a command to arrive, unlike tilt().
    for (int click = 0; click < 3; ++click)
        user.click({"WgtPtz", QPoint(59, 20)});
    tour::closePopups(user);
    watch(user, "WW24011107");

    user.step("signing out");
    tour::service().silence(everything);
    user.moveTo("lab_Avatar");
    user.click("AccountLogout");
    user.click("pBtn_Confirm");
    expectSoon(user, "the sign-in window is shown", [] { return isShown("WgtLogin"); });

    user.step("signing in without the video platform");
    tour::service().silence(tour::silences[0].paths);
    tour::submitSignIn(user, "13800000001", "246810");
    user.waitFor("Orvane");
    expectSoon(
        user, "the cameras are back", [] { return isPlayed(0, firstCamera); }, 2 * limit);
    EXPECT_LT(stalls.longest(), limit.count());

    user.step("closing");
    tour::service().silence(everything);
    user.click("Orvane/pBtnClose");
    user.moveTo("pBtn_Confirm");
    tour::expectExit();
    // Ends a client that hangs on closing. std::endl flushes the message, which _Exit() wouldn't
    // do, and _Exit() runs no destructors that could hang in turn. The thread starts before the
    // click, as the process may be gone right after it.
    std::thread([] {
        std::this_thread::sleep_for(tour::timeout / 2); // far less than a request may take
        std::cout << "The program is still running." << std::endl;
        std::_Exit(EXIT_FAILURE);
    }).detach();
    user.click("pBtn_Confirm");
    // The condition can't come true: the wait ends with the process.
    user.waitUntil("the program has ended", [] { return false; });
}

void signInDuringTheSearch(User &user)
{
    user.step("signing in while the client looks for the services");
    tour::signIn(user);

    user.step("the search fails, and the next one finds the services");
    constexpr int failures = 4; // and the request that waits now
    // Set before the silence is lifted, so that the next searches run into it.
    tour::service().addFault(discovery, {testbed::Fault::CutOff, 0, failures});
    tour::service().silence({});
    // That makes six requests: the one that waited, four that are cut off and the one that
    // succeeds.
    tour::waitLong(user, "the services are found",
                   [] { return tour::service().requests(discovery).size() == failures + 2; });
    tour::openBranches(user, tree, {"110", "111"});
    user.doubleClick(tour::row(user, tree, firstCamera));
    tour::waitLong(user, "the camera is played", [] { return isPlayed(0, firstCamera); });
}

void silenceTheDiscovery()
{
    tour::service().silence({discovery});
}

} // namespace

static const tour::TestCase silentServices("SilentServices", goOnWithoutAService);
static const tour::TestCase silentDiscovery("SilentDiscovery", signInDuringTheSearch, silenceTheDiscovery);
