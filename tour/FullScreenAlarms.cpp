#include "support/Push.h"
#include "support/Toolbar.h"
#include "support/Wall.h"
#include "support/WholeClient.h"

#include <app/mainwindow/AlarmLinkNotice.h>
#include <app/mainwindow/Orvane.h>
#include <widgets/notices/JxToastDlg.h>

using tour::Person;

namespace {

const char notice[] = "JxToastDlg";

// The pointer only gets to what nothing else covers.
void expectNotCovered(Person &person, const char *widget)
{
    person.moveTo(widget);
}

void watchInFullScreen(Person &person)
{
    person.step("no alarms can be received");
    tour::signInWithRelay(person);
    tour::waitLong(person, "the notice is shown", [] {
        g_pMainWindow->findChild<AlarmLinkNotice *>()->reportLost(); // again if the relay program's login came later
        const auto toasts = g_pMainWindow->findChildren<JxToastDlg *>();
        return toasts.size() == 1 && toasts[0]->text().contains(tour::say("No alarms can be", "暂时无法接收告警"));
    });

    person.step("full screen keeps the notice");
    useToolbar(person, "pBtn_Zoom");
    person.see("pBtn_ExitFullScreen");
    expectNotCovered(person, notice);

    person.step("an alarm appears above the wall");
    tour::inGui([] { g_pMainWindow->findChild<AlarmLinkNotice *>()->reportRestored(); });
    expectNotCovered(person, notice);
    tour::push("ONE_CLICK_ALARM", "WW24013102");
    expectNotCovered(person, "CPopMsgTipsDlg/m_pBtnEnter");
    tour::push("FACE_DETECT_ALARM", "WW24013102");
    expectNotCovered(person, "JxSuspectAlertDlg/pBtn_Close");

    person.step("back in the window");
    person.click("JxSuspectAlertDlg/pBtn_Close");
    person.click("pBtn_ExitFullScreen");
    person.waitUntil("the wall is back", [] { return !g_pMainWindow->findChild<QWidget *>("wgt_FullScreen"); });
    expectNotCovered(person, "CPopMsgTipsDlg/m_pBtnEnter");
}

} // namespace

static const tour::TestCase fullScreenAlarms("FullScreenAlarms", watchInFullScreen);
