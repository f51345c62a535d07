#include "support/AlarmPopups.h"
#include "support/Push.h"
#include "support/Toolbar.h"
#include "support/Wall.h"
#include "support/WholeClient.h"

#include <app/mainwindow/Orvane.h>
#include <app/mainwindow/notices/AlarmLinkNotice.h>
#include <widgets/notices/JxToastDlg.h>

#include <QDateTime>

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
        return toasts.size() == 1 && toasts[0]->text().contains(tour::say("No alarms can be", "暂时无法接收告警"));
    });

    user.step("full screen keeps the notice");
    useToolbar(user, "pBtn_Zoom");
    user.waitFor("pBtn_ExitFullScreen");
    expectNotCovered(user, notice);

    user.step("an alarm appears above the wall");
    tour::inGui([] { g_pMainWindow->findChild<AlarmLinkNotice *>()->reportRestored(); });
    expectNotCovered(user, notice);
    tour::push("ONE_CLICK_ALARM", "WW24013102");
    expectNotCovered(user, "CPopMsgTipsDlg/m_pBtnEnter");
    tour::push("FACE_DETECT_ALARM", "WW24013102");
    expectNotCovered(user, "JxSuspectAlertDlg/pBtn_Close");

    user.step("back in the window");
    clickAiAlarm(user, "pBtn_Close");
    user.click("pBtn_ExitFullScreen");
    user.waitUntil("the wall is back", [] { return !g_pMainWindow->findChild<QWidget *>("wgt_FullScreen"); });
    expectNotCovered(user, "CPopMsgTipsDlg/m_pBtnEnter");
}

void leaveClipForAlarm(User &user)
{
    user.step("an alarm appears above a clip that fills the screen");
    tour::signInWithRelay(user);
    tour::inGui([] {
        const QDateTime start = QDateTime::currentDateTime().addSecs(-3600);
        const auto text = [](const QDateTime &time) { return time.toString("yyyy-MM-dd HH:mm:ss"); };
        g_pMainWindow->playEventClip(text(start), text(start.addSecs(600)), "WW24011101", 1);
    });
    user.click("pBtnFull");
    user.waitFor("pBtn_ExitFullScreen");
    tour::push("ONE_CLICK_ALARM", "WW24013102");
    expectNotCovered(user, "CPopMsgTipsDlg/m_pBtnEnter");

    user.step("the clip makes way for its live view");
    clickDeviceAlarm(user, "m_pBtnEnter");
    tour::waitForCameras(user, {{0, "WW24013102"}});
    expectNotCovered(user, "m_btnStopPlay");
}

} // namespace

static const tour::TestCase clipAlarms("ClipAlarms", leaveClipForAlarm);
static const tour::TestCase fullScreenAlarms("FullScreenAlarms", watchInFullScreen);
