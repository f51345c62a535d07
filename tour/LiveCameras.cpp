/*
 * Signs in, opens cameras from the device tree and checks that the expected pictures stay in their
 * windows through full screen, broken streams and a stall. The steps build on one another, since
 * later cameras take over windows that earlier ones filled.
 */
#include "support/DeviceTree.h"
#include "support/Wall.h"
#include "support/WholeClient.h"

#include <globals/GlobalObj.h>
#include <video/wall/VideoCover.h>

#include <Testbed/Relay.h>

// The whole client with its real players, on cameras of all four families.
namespace {

using testbed::StreamFault;
using tour::User;

const char tree[] = "treeView_SelectOrg";
// Maps a window to the camera expected in it.
const tour::Cameras cameras{{0, "WW24014001"}, {1, "WW24011304"}, {2, "WW24011101"}, {3, "WW24011107"}};

void waitForError(User &user, int window, int code)
{
    const VideoCover &cover = tour::coverOf(user, window);
    tour::waitLong(user, "the window says what is wrong",
                   [&] { return cover.isVisible() && cover.text() == GlobalObj::Instance()->GetPlayErrorText(code); });
}

void play(User &user, const QString &branch, const QStringList &cameras)
{
    tour::openBranches(user, tree, {branch});
    // The double clicks decide the order of the windows: the first three calls below fill window
    // 0, then 1, then 2 and 3.
    for (const QString &camera : cameras)
        user.doubleClick(tour::row(user, tree, camera));
    user.click(tour::row(user, tree, branch));
}

void watchCameras(User &user)
{
    tour::signIn(user);
    user.step("cameras of all four families play");
    // A wide panel leaves windows that are too high for the pictures.
    user.withWidget<QWidget>("m_pHomeMenuWidget", [](QWidget &panel) { panel.setMinimumWidth(600); });
    play(user, "140", {"WW24014001"});
    tour::openBranches(user, tree, {"110"});
    play(user, "113", {"WW24011304"});
    play(user, "111", {"WW24011101", "WW24011107"});
    tour::waitForCameras(user, cameras);

    user.step("full screen");
    user.click("pBtn_Zoom");
    user.moveTo("pBtn_ExitFullScreen");
    tour::waitForCameras(user, cameras);

    user.step("cameras send garbage and change their size");
    user.press(Qt::Key_Escape);
    user.moveTo(tree);
    tour::service().relay().addFault("WW24014001", {StreamFault::Garbage});
    tour::service().relay().addFault("WW24011101", {StreamFault::Resize});
    tour::waitForCameras(user, cameras);

    user.step("one camera is offline and another stalls");
    // The fault is in place before the camera is opened, so the stream meets it from its first
    // request.
    tour::service().addFault("live/WW24011204.flv", {testbed::Fault::Stall, 60000});
    play(user, "112", {"WW24011204"});
    // This selects window 1 for the next camera, so the offline error is expected there and the
    // stall in window 3.
    user.click("wgt_Video1");
    play(user, "111", {"WW24011106"});
    waitForError(user, 1, PLAY_ERROR_OFFLINE);
    waitForError(user, 3, PLAY_ERROR_ENGINE_BASE + 60007);

    user.step("the stalled camera comes back by itself");
    // Window 1 is left out because it holds the offline camera.
    tour::waitForCameras(user, {{0, cameras[0]}, {2, cameras[2]}, {3, "WW24011204"}});
}

} // namespace

static const tour::TestCase liveCameras("LiveCameras", watchCameras);
