/*
 * Checks that alarms stay visible and usable when a wall of cameras or a clip fills the screen,
 * also after the wall was minimised there. Alarms are pushed to the signed-in client, and the
 * pointer then has to reach a button of the popup, which fails if anything lies above it. One case
 * repeats this under Xfce's window manager, which changeToXfce puts in place of the running one.
 */
#include "support/AlarmPopups.h"
#include "support/Push.h"
#include "support/Toolbar.h"
#include "support/Wall.h"
#include "support/WholeClient.h"

#include <app/mainwindow/Orvane.h>
#include <app/mainwindow/notices/AlarmLinkNotice.h>
#include <video/wall/WgtVideoArea.h>
#include <widgets/notices/JxToastDlg.h>

#include <QDateTime>
#include <QDialog>
#include <QPointer>
#include <QProcess>

#include <xcb/xcb.h>

#include <cstdlib>

using tour::User;

namespace {

const char notice[] = "JxToastDlg";

// The pointer only gets to what nothing else covers.
void expectNotCovered(User &user, const char *widget)
{
    user.moveTo(widget);
}

void watchInFullScreen(User &user)
{
    user.step("no alarms can be received");
    tour::signInWithRelay(user);
    tour::waitLong(user, "the notice is shown", [] {
        g_pMainWindow->findChild<AlarmLinkNotice *>()->reportLost(); // again if the relay program's login came later
        const auto toasts = g_pMainWindow->findChildren<JxToastDlg *>();
        // Exactly one toast is allowed, so the repeated reports mustn't pile up. The text is
        // compared only in part.
        return toasts.size() == 1 && toasts[0]->text().contains(tour::say("No alarms can be", "暂时无法接收告警"));
    });

    user.step("full screen keeps the notice");
    useToolbar(user, "pBtn_Zoom");
    user.waitFor("pBtn_ExitFullScreen");
    expectNotCovered(user, notice);

    user.step("an alarm appears above the wall");
    // The loss is taken back before alarms are pushed, and the toast has to be reachable in this
    // state, too.
    tour::inGui([] { g_pMainWindow->findChild<AlarmLinkNotice *>()->reportRestored(); });
    expectNotCovered(user, notice);
    tour::push("ONE_CLICK_ALARM", "WW24013102");
    expectNotCovered(user, "CPopMsgTipsDlg/m_pBtnEnter");
    tour::push("FACE_DETECT_ALARM", "WW24013102");
    expectNotCovered(user, "JxSuspectAlertDlg/pBtn_Close");

    user.step("back in the window");
    // The AI alarm is closed first, so that only the device alarm is left to be seen after full
    // screen ends.
    clickAiAlarm(user, "pBtn_Close");
    user.click("pBtn_ExitFullScreen");
    // The full-screen wall has to be gone as a child of the main window, not merely hidden.
    user.waitUntil("the wall is back", [] { return !g_pMainWindow->findChild<QWidget *>("wgt_FullScreen"); });
    expectNotCovered(user, "CPopMsgTipsDlg/m_pBtnEnter");

    user.step("the next AI alarm appears although the last one was minimised with the wall");
    // Called directly because the button for leaving can't be clicked while the wall is minimised.
    // The same call enters full screen and leaves it.
    const auto toggleFullScreen = [] { g_pMainWindow->findChild<WgtVideoArea *>()->ToggleFullScreen(true); };
    tour::inGui(toggleFullScreen);
    tour::push("FACE_DETECT_ALARM", "WW24013102");
    // The pointer stays with this popup, so that the wait below is about the alarm that was open
    // when the wall was minimised.
    const QWidget *const popup = user.withWidget<QWidget>("JxSuspectAlertDlg", [](QWidget &found) { return &found; });
    user.withWidget<QWidget>("wgt_FullScreen", [](QWidget &wall) { wall.showMinimized(); });
    user.waitUntil("the alarm is minimised, too", [=] { return popup->isMinimized(); });
    tour::push("FACE_DETECT_ALARM", "WW24013102");
    expectNotCovered(user, "JxSuspectAlertDlg/pBtn_Close");
    // The new alarm has to appear by itself, without bringing the wall back.
    EXPECT_TRUE(tour::inGui([] { return g_pMainWindow->findChild<QWidget *>("wgt_FullScreen")->isMinimized(); }));
    tour::inGui(toggleFullScreen);
    user.waitUntil("the wall is back", [] { return !g_pMainWindow->findChild<QWidget *>("wgt_FullScreen"); });

    user.step("a dialog that was hidden while the wall was minimised in full screen doesn't cover it");
    // Static, so that the lambdas without captures can use it. The main window owns the dialog,
    // and QPointer becomes null if it is deleted with it.
    static QPointer<QDialog> dialog;
    tour::inGui([=] {
        toggleFullScreen();
        dialog = new QDialog(g_pMainWindow);
        dialog->resize(900, 600);
        dialog->show();
    });
    // Gives the dialog time to be shown before the wall is minimised, since it is meant to be
    // minimised along with it.
    user.settle();
    tour::inGui([] { g_pMainWindow->findChild<QWidget *>("wgt_FullScreen")->showMinimized(); });
    user.waitUntil("the dialog is minimised, too", [] { return dialog->isMinimized(); });
    tour::inGui([=] {
        // Hidden while still minimised: leaving full screen afterwards must not show it again, and
        // the later show() must not open it minimised.
        dialog->hide();
        toggleFullScreen();
    });
    user.waitUntil("the wall is back", [] { return !g_pMainWindow->findChild<QWidget *>("wgt_FullScreen"); });
    user.settle();
    expectNotCovered(user, "wgt_Video0");
    tour::inGui([] { dialog->show(); });
    user.settle();
    user.waitUntil("the dialog opens", [] { return !dialog->isMinimized(); });
}

void leaveClipForAlarm(User &user)
{
    user.step("an alarm appears above a clip that fills the screen");
    tour::signInWithRelay(user);
    tour::inGui([] {
        // The clip begins an hour ago and lasts 600 seconds.
        const QDateTime start = QDateTime::currentDateTime().addSecs(-3600);
        const auto text = [](const QDateTime &time) { return time.toString("yyyy-MM-dd HH:mm:ss"); };
        g_pMainWindow->playEventClip(text(start), text(start.addSecs(600)), "WW24011101", 1);
    });
    user.click("pBtnFull");
    user.waitFor("pBtn_ExitFullScreen");
    tour::push("ONE_CLICK_ALARM", "WW24013102");
    expectNotCovered(user, "CPopMsgTipsDlg/m_pBtnEnter");

    user.step("the clip makes way for its live view");
    // Accepting the alarm has to put its camera into window 0 of the wall, and the clip mustn't
    // cover the wall's controls any longer.
    clickDeviceAlarm(user, "m_pBtnEnter");
    tour::waitForCameras(user, {{0, "WW24013102"}});
    expectNotCovered(user, "m_btnStopPlay");
}

// Replaces the window manager by Xfce's, which has a session bus of its own. Both end with the screen.
void changeToXfce()
{
    xcb_connection_t *const server = xcb_connect(nullptr, nullptr);
    const uint32_t propertyChanges = XCB_EVENT_MASK_PROPERTY_CHANGE;
    // The connection asks for property changes of the root window before the manager starts, so
    // that its announcement can't slip by.
    xcb_change_window_attributes(server, xcb_setup_roots_iterator(xcb_get_setup(server)).data->root, XCB_CW_EVENT_MASK,
                                 &propertyChanges);
    const char announcement[] = "_NET_SUPPORTING_WM_CHECK";
    // The length leaves out the terminating zero, and the 0 before it has the atom created if
    // nobody has used the name yet.
    xcb_intern_atom_reply_t *const atom =
        xcb_intern_atom_reply(server, xcb_intern_atom(server, 0, sizeof announcement - 1, announcement), nullptr);

    QProcess manager;
    manager.setStandardErrorFile(QProcess::nullDevice());
    manager.setProgram("env");
    // Without the inherited address, the manager can only use the bus that dbus-run-session starts
    // for it.
    manager.setArguments({"-u", "DBUS_SESSION_BUS_ADDRESS", "dbus-run-session", "xfwm4", "--replace"});
    // Detached, so that the manager outlives this QProcess object. If it can't be started, there
    // is nothing to wait for and the loop is skipped.
    bool isReady = !manager.startDetached();
    while (!isReady) {
        auto *const event = reinterpret_cast<xcb_property_notify_event_t *>(xcb_wait_for_event(server));
        // No event means that the connection is broken, which ends the wait. The mask removes the
        // flag for events sent by other clients. Only a new value counts, since the old manager
        // may delete the property when it gives way.
        isReady = !event || ((event->response_type & 0x7f) == XCB_PROPERTY_NOTIFY && event->atom == atom->atom &&
                             event->state == XCB_PROPERTY_NEW_VALUE);
        // xcb hands over each event as allocated memory that the caller frees.
        free(event);
    }
    free(atom);
    xcb_disconnect(server);
}

void watchOnXfce(User &user)
{
    user.step("an alarm appears above the wall in full screen");
    tour::signInWithRelay(user);
    useToolbar(user, "pBtn_Zoom");
    user.waitFor("pBtn_ExitFullScreen");
    tour::push("FACE_DETECT_ALARM", "WW24013102");
    expectNotCovered(user, "JxSuspectAlertDlg/pBtn_Close");

    user.step("it stays above the window after a click there");
    user.click("pBtn_ExitFullScreen");
    user.waitUntil("the wall is back", [] { return !g_pMainWindow->findChild<QWidget *>("wgt_FullScreen"); });
    // A click activates the main window, which could raise it above the alarm.
    user.click("wgt_Video0");
    expectNotCovered(user, "JxSuspectAlertDlg/pBtn_Close");

    user.step("it comes back with the window when the wall was minimised in full screen");
    useToolbar(user, "pBtn_Zoom");
    user.waitFor("pBtn_ExitFullScreen");
    tour::push("ONE_CLICK_ALARM", "WW24013102");
    tour::inGui([] { g_pMainWindow->findChild<QWidget *>("wgt_FullScreen")->showMinimized(); });
    user.settle();
    // Accepting the device alarm brings the window back. The AI alarm has been open since the
    // first step and has to come back with it.
    clickDeviceAlarm(user, "m_pBtnEnter");
    expectNotCovered(user, "JxSuspectAlertDlg/pBtn_Close");
}

} // namespace

static const tour::TestCase alarmsOnXfce("AlarmsOnXfce", watchOnXfce, {}, changeToXfce);
static const tour::TestCase clipAlarms("ClipAlarms", leaveClipForAlarm);
static const tour::TestCase fullScreenAlarms("FullScreenAlarms", watchInFullScreen);
