#include "support/DeviceTree.h"
#include "support/Wall.h"
#include "support/WholeClient.h"

#include <globals/GlobalObj.h>
#include <video/wall/VideoCover.h>

#include <Testbed/Relay.h>

// The whole client with its real players, on cameras of all four families.
namespace {

using testbed::StreamFault;
using tour::Person;

const char tree[] = "treeView_SelectOrg";
const tour::Cameras cameras{{0, "WW24014001"}, {1, "WW24011304"}, {2, "WW24011101"}, {3, "WW24011107"}};

void waitForError(Person &person, int window, int code)
{
    const VideoCover &cover = tour::coverOf(person, window);
    tour::waitLong(person, "the window says what is wrong", [&] {
        return cover.isVisible() && cover.text() == GlobalObj::GetInstance()->GetPlayErrorText(code);
    });
}

void play(Person &person, const QString &branch, const QStringList &cameras)
{
    tour::openBranches(person, tree, {branch});
    for (const QString &camera : cameras)
        person.doubleClick(tour::row(person, tree, camera));
    person.click(tour::row(person, tree, branch));
}

void watchCameras(Person &person)
{
    tour::signIn(person);
    person.step("cameras of all four families play");
    // A wide panel leaves windows that are too high for the pictures.
    person.ask<QWidget>("m_pHomeMenuWidget", [](QWidget &panel) { panel.setMinimumWidth(600); });
    play(person, "140", {"WW24014001"});
    tour::openBranches(person, tree, {"110"});
    play(person, "113", {"WW24011304"});
    play(person, "111", {"WW24011101", "WW24011107"});
    tour::waitForCameras(person, cameras);

    person.step("full screen");
    person.click("pBtn_Zoom");
    person.moveTo("pBtn_ExitFullScreen");
    tour::waitForCameras(person, cameras);

    person.step("cameras send garbage and change their size");
    person.press(Qt::Key_Escape);
    person.moveTo(tree);
    tour::service().relay().addFault("WW24014001", {StreamFault::Garbage});
    tour::service().relay().addFault("WW24011101", {StreamFault::Resize});
    tour::waitForCameras(person, cameras);

    person.step("one camera is offline and another stalls");
    tour::service().addFault("live/WW24011204.flv", {testbed::Fault::Stall, 60000});
    play(person, "112", {"WW24011204"});
    person.click("wgt_Video1");
    play(person, "111", {"WW24011106"});
    waitForError(person, 1, PLAY_ERROR_OFFLINE);
    waitForError(person, 3, PLAY_ERROR_ENGINE_BASE + 60007);

    person.step("the stalled camera comes back by itself");
    tour::waitForCameras(person, {{0, cameras[0]}, {2, cameras[2]}, {3, "WW24011204"}});
}

} // namespace

static const tour::TestCase liveCameras("LiveCameras", watchCameras);
