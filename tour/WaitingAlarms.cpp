/*
 * Pushes alarms into the running client and checks how its two pop-ups, one for device alarms and
 * one for AI alarms, count them, close them and share the screen with dialogs, menus and full
 * screen. A case signs in, pushes its alarms and then acts on one pop-up at a time. expectCounts
 * compares both counters together, so it also shows that the other pop-up was left alone. The case
 * about the desktop reads and writes window properties through xcb instead, so it needs an X
 * server.
 */
#include "support/AlarmPopups.h"
#include "support/Desktop.h"
#include "support/Push.h"
#include "support/Toolbar.h"
#include "support/Wall.h"
#include "support/WholeClient.h"

#include <app/mainwindow/Orvane.h>
#include <globals/SharedObjects.h>
#include <pages/alarms/pushed/FireAlarmInfos.h>
#include <video/VideoManager.h>
#include <video/adapters/VideoCtrlAdapter.h>
#include <video/layouts/ScreenSplitMgr.h>

#include <QApplication>
#include <QWindow>
#include <QX11Info>

#include <xcb/xcb.h>

#include <cstdlib>
#include <cstring>

using tour::User;

namespace {

const char button[] = "WW24013102", smokeSensor[] = "WW24014006";

// The texts are those of the counters, such as "1/2" for the first of two alarms, and an empty
// text stands for a hidden pop-up. Both windows have to exist, even if hidden, because a missing
// one adds no entry and the lists then differ in length.
void expectCounts(User &user, const char *deviceAlarms, const char *aiAlarms)
{
    user.waitUntil(QString("%1 and %2 alarms wait").arg(deviceAlarms, aiAlarms), [=] {
        QStringList counts;
        for (const char *type : {"CPopMsgTipsDlg", "JxSuspectAlertDlg"}) {
            for (const QWidget *window : QApplication::topLevelWidgets()) {
                if (!window->inherits(type))
                    continue;
                // The list is empty only until the first type has added its text, and the two
                // types name their labels differently. CPopMsgTipsDlg therefore has to stay first
                // in the loop.
                const char *label = counts.isEmpty() ? "m_pLabelCount" : "pageLbl";
                counts << (window->isVisible() ? window->findChild<QWidget *>(label)->property("text").toString() : "");
            }
        }
        return counts == QStringList{deviceAlarms, aiAlarms};
    });
}

// One of each kind. The emergency button is the first.
void pushAll()
{
    // Two device alarms and four AI alarms, which the cases expect as "1/2" and "1/4". The order
    // counts: the pop-up shows the newest device alarm first, so the smoke sensor is dealt with
    // before the emergency button.
    tour::push("ONE_CLICK_ALARM", button);
    tour::push("NOTIFY_DEVICE_ALARM", smokeSensor);
    for (const char *kind :
         {"FACE_DETECT_ALARM", "HIGH_THROW_ALARM", "ELEVATOR_ELECRIC_CAR_ALARM", "FAMILY_CARE_ALARM"})
        tour::push(kind);
}

void closeOneByOne(User &user)
{
    user.step("one alarm of each kind waits");
    tour::signInWithRelay(user);
    pushAll();
    expectCounts(user, "1/2", "1/4");

    user.step("closing the fire dialog leaves the emergency button");
    clickDeviceAlarm(user, "m_pBtnEnter");
    user.waitFor("CFireCtrMsglDlg");
    expectCounts(user, "1/1", "1/4");

    user.step("so does a new alarm in the list of alarms");
    user.press(QKeySequence("Esc"));
    // Posted to the GUI thread, so that the script can go on while the list is open.
    tour::postToGui([] { g_pMainWindow->slotShowEventList(0); });
    user.waitFor("m_pWgtEventList");
    user.waitForDialogsToClose();
    user.settle();
    user.moveTo("JxSuspectAlertDlg/pBtn_Playback");
    // The new alarm comes to the front. Closing it brings the count from 2 back to 1 and leaves
    // the emergency button waiting.
    tour::push("NOTIFY_DEVICE_ALARM", "WW24014005");
    expectCounts(user, "1/2", "1/4");
    clickDeviceAlarm(user, "m_pBtnClose");
    expectCounts(user, "1/1", "1/4");

    user.step("a recording leaves the other AI alarms");
    clickAiAlarm(user, "pBtn_Playback");
    // The adapter has no playback device until a recording is opened, so an id that isn't empty
    // shows that playback was asked for. Opening the recording also takes its alarm out of the
    // count, from 4 to 3.
    user.waitUntil("the camera is played back", [] {
        return !VideoManager::Instance()->getVideoCtrlAdapter(0)->getDeviceId(VIDEO_MODE_PLAYBACK).isEmpty();
    });
    expectCounts(user, "1/1", "1/3");

    user.step("each is closed on its own");
    clickAiAlarm(user, "pBtn_Close");
    expectCounts(user, "1/1", "1/2");
    // Two alarms are left and both are closed. The pop-up then hides, so the expected text is
    // empty and not a count of zero.
    clickAiAlarm(user, "pBtn_Close");
    clickAiAlarm(user, "pBtn_Close");
    expectCounts(user, "1/1", "");

    // The one whose recording this ends waits again unless the cloud has had it by now.
    clickDeviceAlarm(user, "m_pBtnEnter");
    // Asks the list of waiting alarms itself, since the pop-up shows no more than its own counter.
    user.waitUntil("no device alarm waits",
                   [] { return FireAlarmInfos::Instance()->waitingAlarms()->rowCount() == 0; });
    tour::waitForCameras(user, {{0, button}});
}

void closeMany(User &user)
{
    user.step("many alarms wait");
    tour::signInWithRelay(user);
    const char *const cameras[] = {"WW24013101", "WW24013102", "WW24013105"};
    // 40 rounds of two kinds make 80 AI alarms. Repeated alarms of one kind have to be counted
    // singly and not merged.
    for (int i = 0; i < 40; ++i) {
        tour::push("FACE_DETECT_ALARM");
        tour::push("HIGH_THROW_ALARM");
    }
    for (const char *camera : cameras)
        tour::push("NOTIFY_DEVICE_ALARM", camera);
    expectCounts(user, "1/3", "1/80");

    user.step("a dialog can be dragged from below them");
    tour::postToGui([] { g_pMainWindow->slotShowPathSettingWnd(); });
    // wgt_bg is the card inside the dialog. Its parent is the widget that moves, so that is the
    // one measured.
    const QWidget *const dialog = user.withWidget<QWidget>("wgt_bg", [](QWidget &card) { return card.parentWidget(); });
    const int before = tour::inGui([=] { return dialog->x(); });
    user.drag("wgt_bg", {{200, 20}, {100, 20}, {-100, 20}});
    user.settle();
    // The pointer went from 200 to -100 at the same height, so the dialog has to be exactly 300
    // pixels further left.
    EXPECT_EQ(tour::inGui([=] { return dialog->x(); }), before - 300);

    user.step("so can the pop-up of AI alarms");
    user.press(QKeySequence("Esc"));
    const QWidget *const popup = user.withWidget<QWidget>("JxSuspectAlertDlg", [](QWidget &found) { return &found; });
    const QPoint corner = tour::inGui([=] { return popup->pos(); });
    user.drag("JxSuspectAlertDlg", {{100, 25}, {50, 25}, {-200, -75}});
    // The drag from (100, 25) to (-200, -75) is a move by (-300, -100). A pop-up that started at
    // (1000, 600) should end at (700, 500), and adding (300, 100) to the difference gives zero.
    // Less than 10 pixels of deviation in total is accepted.
    user.waitUntil("it is there", [=] { return (popup->pos() - corner + QPoint(300, 100)).manhattanLength() < 10; });

    user.step("each pop-up closes all of its own");
    // The AI alarms go first while the three device alarms stay, which shows that the button
    // clears its own pop-up and not the other.
    clickAiAlarm(user, "pBtn_CloseAll");
    expectCounts(user, "1/3", "");
    clickDeviceAlarm(user, "pBtn_CloseAll");
    expectCounts(user, "", "");
}

void editFaces(User &user)
{
    user.step("an alarm appears above a dialog that covers the whole window");
    tour::signInWithRelay(user);
    user.click("m_pBtnFaceLib");
    user.click("pBtn_addFace");
    user.waitFor("WgtModalBase");
    user.settle();
    tour::push("FACE_DETECT_ALARM");
    user.moveTo("JxSuspectAlertDlg/pBtn_Playback");

    user.step("and stays there when another one opens");
    // Closes the dialog for a new face, which covers the window and so the next button as well.
    user.press(QKeySequence("Esc"));
    user.click("pBtn_QRcode");
    user.settle();

    user.step("its recording is in front of that");
    clickAiAlarm(user, "pBtn_Playback");
    user.moveTo("wgt_VideoFunction/pBtn_Zoom");
    // Opening the recording used up the single AI alarm. No device alarm was pushed in this case,
    // so that pop-up has to be hidden too.
    expectCounts(user, "", "");
}

void chooseLayout(User &user)
{
    user.step("alarms appear below an open menu");
    tour::signInWithRelay(user);
    useToolbar(user, "pBtn_Split");
    // The menu has to be open before the alarms are pushed, because the case is about pop-ups that
    // appear while it is.
    user.waitFor("pBtn_Layout4");
    tour::push("FACE_DETECT_ALARM");
    tour::push("NOTIFY_DEVICE_ALARM", smokeSensor);
    expectCounts(user, "1/1", "1/1");
    user.settle();

    user.step("a click on the menu chooses from it");
    user.click("pBtn_Layout4");
    // If a pop-up lay above the menu and took the click, the split mode would stay as it was.
    user.waitUntil("16 windows are shown",
                   [] { return VideoManager::Instance()->getScreenSplitMgr()->GetSplitMode() == SPLIT_SCREEN_16; });
    clickDeviceAlarm(user, "m_pBtnClose");
    clickAiAlarm(user, "pBtn_Close");
    expectCounts(user, "", "");
}

void watchInFullScreen(User &user)
{
    user.step("alarms above the wall in full screen");
    tour::signInWithRelay(user);
    useToolbar(user, "pBtn_Zoom");
    user.waitFor("pBtn_ExitFullScreen");
    pushAll();
    expectCounts(user, "1/2", "1/4");
    user.moveTo("JxSuspectAlertDlg/pBtn_Playback");

    user.step("the sensor");
    clickDeviceAlarm(user, "m_pBtnEnter");
    user.moveTo("CFireCtrMsglDlg/m_pBtnPickup");

    user.step("the emergency button's live view");
    // The sensor's alarm has been opened, so the same button now leads to the emergency button,
    // which plays in window 0.
    clickDeviceAlarm(user, "m_pBtnEnter");
    tour::waitForCameras(user, {{0, button}});
    user.moveTo("wgt_VideoFunction/pBtn_Zoom");
    user.waitUntil("it counts as seen", [] { return FireAlarmInfos::Instance()->unseenCount() == 0; });

    user.step("a recording");
    // Opening the live view has ended full screen, so it is entered again to see whether a
    // recording ends it too.
    useToolbar(user, "pBtn_Zoom");
    user.waitFor("pBtn_ExitFullScreen");
    clickAiAlarm(user, "pBtn_Playback");
    user.waitUntil("the window is back", [] { return !g_pMainWindow->findChild<QWidget *>("wgt_FullScreen"); });
    // Both device alarms have been opened, which hides their pop-up. Of the four AI alarms, the
    // one played back is gone.
    expectCounts(user, "", "1/3");
    user.moveTo("wgt_VideoFunction/pBtn_Zoom");
}

void askDuringAlarm(User &user)
{
    user.step("alarms appear beside a question");
    tour::signInWithRelay(user);
    user.moveTo("lab_Avatar");
    user.click("AccountLogout");
    user.waitFor("pBtn_Cancel");
    // Pushed while the question about signing out is still open, so the pop-ups have to appear
    // next to a dialog that waits for an answer.
    pushAll();
    expectCounts(user, "1/2", "1/4");
    user.settle();
    user.withWidget<QWidget>("JxSuspectAlertDlg", [](QWidget &popup) {
        // Asks which window is on top at the centre and at two opposite corners of the pop-up. A
        // question that covered one of these points would be returned in its place.
        for (const QPoint corner : {popup.rect().center(), popup.rect().topRight(), popup.rect().bottomLeft()})
            EXPECT_EQ(QApplication::topLevelAt(popup.mapToGlobal(corner)), &popup);
    });

    user.step("they can be closed after it");
    user.click("pBtn_Cancel");
    clickAiAlarm(user, "pBtn_Close");
    expectCounts(user, "1/2", "1/3");

    user.step("the next question says how many wait");
    user.moveTo("lab_Avatar");
    user.click("AccountLogout");
    // The two device alarms and the three remaining AI alarms make five.
    EXPECT_TRUE(user.textOf("lab_Desc").contains('5'));

    user.step("the task bar closes the minimised client only after a question");
    user.click("pBtn_Cancel");
    user.click("pBtn_Min");
    user.waitUntil("it is minimised", [] { return g_pMainWindow->isMinimized(); });
    tour::Desktop().close(tour::inGui([] { return g_pMainWindow->winId(); }));
    user.moveTo("pBtn_Cancel");
    // The question can only be answered in a visible window, so closing from the task bar has to
    // bring the minimised client back first.
    EXPECT_FALSE(tour::inGui([] { return g_pMainWindow->isMinimized(); }));
}

// Asks the server for the number of a name. The 0 makes the server create the atom if it doesn't
// exist yet. xcb hands over replies that the caller has to free.
xcb_atom_t atom(const char *name)
{
    xcb_connection_t *const server = QX11Info::connection();
    auto *reply = xcb_intern_atom_reply(server, xcb_intern_atom(server, 0, uint16_t(strlen(name)), name), nullptr);
    const xcb_atom_t found = reply->atom;
    free(reply);
    return found;
}

// Reads up to 64 values of 32 bits and leaves the property in place. value_len counts items in the
// property's own format, so this suits properties of 32-bit items. A property that isn't set has
// no items and gives an empty list. The values are copied before the reply is freed.
std::vector<uint32_t> property(WId window, const char *name)
{
    xcb_connection_t *const server = QX11Info::connection();
    const auto request = xcb_get_property(server, 0, xcb_window_t(window), atom(name), XCB_ATOM_ANY, 0, 64);
    auto *reply = xcb_get_property_reply(server, request, nullptr);
    const auto *first = static_cast<const uint32_t *>(xcb_get_property_value(reply));
    const std::vector<uint32_t> values(first, first + reply->value_len);
    free(reply);
    return values;
}

// As GNOME does with a window that appears without taking the keyboard.
void markForAttention(WId window)
{
    const xcb_atom_t states[] = {atom("_NET_WM_STATE_ABOVE"), atom("_NET_WM_STATE_DEMANDS_ATTENTION")};
    // Replaces the whole list of states with these two, written straight to the window as a window
    // manager does it.
    xcb_change_property(QX11Info::connection(), XCB_PROP_MODE_REPLACE, xcb_window_t(window), atom("_NET_WM_STATE"),
                        XCB_ATOM_ATOM, 32, 2, states);
    // xcb collects requests in a buffer. Without the flush, the change might not reach the server
    // while the test waits for the answer to it.
    xcb_flush(QX11Info::connection());
}

WId expectOwnAppearance(User &user)
{
    tour::push("FACE_DETECT_ALARM");
    const WId popup =
        user.withWidget<QWidget>("JxSuspectAlertDlg", [](QWidget &window) { return window.windowHandle()->winId(); });
    // The ninth value of WM_HINTS is the window group. A pop-up that leads its own group isn't
    // hidden by the desktop along with the client's windows.
    user.waitUntil("it is in a group of its own", [=] { return property(popup, "WM_HINTS").at(8) == popup; });
    // In _NET_WM_DESKTOP, 0xffffffff means all desktops.
    user.waitUntil("it is on all workspaces",
                   [=] { return property(popup, "_NET_WM_DESKTOP") == std::vector<uint32_t>{0xffffffff}; });
    return popup;
}

void appearByThemselves(User &user)
{
    user.step("the desktop doesn't hide an AI alarm together with the client");
    tour::signInWithRelay(user);
    const WId popup = expectOwnAppearance(user);

    user.step("nor announces it a second time");
    tour::inGui([=] { markForAttention(popup); });
    // markForAttention has left two states, so a single one means that the client has taken the
    // other off again.
    user.waitUntil("the mark is refused", [=] { return property(popup, "_NET_WM_STATE").size() == 1; });

    user.step("all that holds after the next sign-in, too");
    user.moveTo("lab_Avatar");
    user.click("AccountLogout");
    user.click("pBtn_Confirm");
    tour::signInWithRelay(user);
    // The id is looked up afresh, because the pop-up after a new sign-in may be another window
    // than the first.
    expectOwnAppearance(user);
}

} // namespace

static const tour::TestCase byThemselves("AlarmsByThemselves", appearByThemselves);
static const tour::TestCase beside("AlarmsBesideAQuestion", askDuringAlarm);
static const tour::TestCase waiting("WaitingAlarms", closeOneByOne);
static const tour::TestCase faces("AlarmsAboveADialog", editFaces);
static const tour::TestCase menu("AlarmsBelowAMenu", chooseLayout);
static const tour::TestCase many("ManyAlarms", closeMany);
static const tour::TestCase fullScreen("WaitingAlarmsInFullScreen", watchInFullScreen);
