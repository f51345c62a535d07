#include "support/DeviceTree.h"
#include "support/Push.h"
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

using tour::Person;

const char tree[] = "treeView_SelectOrg";

// Two seconds, more with sanitizers. Requests time out after five at the earliest.
constexpr std::chrono::milliseconds limit = tour::timeout / 5;

struct Silence
{
    const char *service;
    std::vector<std::string> paths; // where its addresses begin
    const char *camera;             // which does without the service
    const char *branch;             // of the camera
};

const Silence silences[] = {
    {"video platform", {"user/login", "fusion/", "flow/", "ai/", "camera/", "event/", "dcs/"}, "WW24012201", "122"},
    {"second family", {"agent/", "api/assign", "api/vandrel"}, "WW24011301", "113"},
    {"recordings", {"timeline/"}, "WW24013101", "131"},
    {"gateway", {"gb/", "device/", "current/", "user/share", "notify/", "kolva/", "osd/", "xml/"}, "WW24012104", "121"},
    {"camera settings", {"pavro/", "lookup/"}, "WW24011204", "112"},
    {"organisation", {"api/v1/", "ms/v1/", "app/v1/", "v1/"}, "WW24012104", "121"}, // both are known already
};

const std::vector<std::string> everything{""};

const char firstCamera[] = "WW24011102";

void expectSoon(Person &person, const QString &expectation, const std::function<bool()> &holds,
                std::chrono::milliseconds within = limit)
{
    QElapsedTimer time;
    time.start();
    tour::waitLong(person, expectation, holds, 60);
    EXPECT_LT(time.elapsed(), within.count()) << qPrintable(expectation);
}

const QAbstractItemModel *model()
{
    return g_pMainWindow->findChild<QTreeView *>(tree)->model();
}

bool isPlayed(int window, const QString &camera)
{
    const PlayState state = VideoManager::Instance()->getVideoCtrlAdapter(window)->playState(VIDEO_MODE_LIVE);
    return state.deviceId == camera && state.controls.playStatus == PLAY_STATUS_PLAYING;
}

void watch(Person &person, const QString &camera)
{
    person.doubleClick(tour::row(person, tree, camera));
    expectSoon(person, camera + " is played",
               [=] { return isPlayed(VideoManager::Instance()->curVideoIndex(), camera); });
}

bool isShown(const char *window)
{
    const QWidgetList windows = QApplication::topLevelWidgets();
    return std::any_of(windows.begin(), windows.end(),
                       [=](const QWidget *shown) { return shown->isVisible() && shown->objectName() == window; });
}

void tilt(Person &person, const char *camera)
{
    constexpr int deviceRequest = 33;
    const auto count = [=] {
        return tour::service().relay().frames(camera, testbed::RelayFrame::Command, deviceRequest).size();
    };
    useToolbar(person, "pBtn_Ptz");
    const size_t before = count();
    person.click({"WgtPtz", QPoint(59, 20)});
    expectSoon(person, "the camera is tilted", [=] { return count() > before; });
    tour::closePopups(person);
}

void useTheClient(Person &person, const Silence &silence)
{
    const auto device = [=] { return DeviceMgr::Instance()->GetDevice(silence.camera); };
    tour::openBranches(person, tree, {silence.branch});
    expectSoon(person, QString("%1 is listed and online").arg(silence.camera),
               [=] { return device()->isOnline() && tour::findRow(model(), silence.camera).isValid(); });
    watch(person, silence.camera);
    if (isOwnFamily(device()->getType()))
        tilt(person, silence.camera);
    person.click(tour::row(person, tree, silence.branch)); // closes it
}

void goOnWithoutAService(Person &person)
{
    person.step("all services respond");
    tour::signInWithRelay(person);
    tour::openBranches(person, tree, {"130", "120", "110", "111"});
    watch(person, firstCamera);

    const tour::StallWatch stalls;
    for (const Silence &silence : silences) {
        person.step(silence.service);
        tour::service().silence(silence.paths);
        useTheClient(person, silence);
    }

    person.step("relay server");
    tour::service().silence({});
    for (const char *camera : {firstCamera, "WW24012201", "WW24011301", "WW24013101"})
        tour::service().relay().addFault(camera, {testbed::StreamFault::Stall, 600'000});
    person.click("wgt_Video1");
    useToolbar(person, "pBtn_Ptz");
    for (int click = 0; click < 3; ++click)
        person.click({"WgtPtz", QPoint(59, 20)});
    tour::closePopups(person);
    watch(person, "WW24011107");

    person.step("signing out");
    tour::service().silence(everything);
    person.moveTo("lab_Avatar");
    person.click("AccountLogout");
    person.click("pBtn_Confirm");
    expectSoon(person, "the sign-in window is shown", [] { return isShown("WgtLogin"); });

    person.step("signing in without the video platform");
    tour::service().silence(silences[0].paths);
    tour::submitSignIn(person, "13800000001", "246810");
    person.see("Orvane");
    expectSoon(
        person, "the cameras are back", [] { return isPlayed(0, firstCamera); }, 2 * limit);
    EXPECT_LT(stalls.longest(), limit.count());

    person.step("closing");
    tour::service().silence(everything);
    person.click("Orvane/pBtnClose");
    person.moveTo("pBtn_Confirm");
    tour::expectExit();
    std::thread([] {
        std::this_thread::sleep_for(limit);
        std::cout << "The program is still running." << std::endl;
        std::_Exit(EXIT_FAILURE);
    }).detach();
    person.click("pBtn_Confirm");
    person.waitUntil("the program has ended", [] { return false; });
}

} // namespace

static const tour::TestCase silentServices("SilentServices", goOnWithoutAService);
