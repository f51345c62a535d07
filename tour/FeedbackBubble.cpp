/*
 * Follows the feedback bubble through one long session and checks that it neither covers what the
 * user needs nor outlives its main window. The steps build on each other: a recorded camera, the
 * face library, an application, a service's page, another program in front, and finally a clip
 * while the main window is minimised. Between them the monitor page is opened again, where the
 * bubble has to reappear.
 */
#include "support/OtherProgram.h"
#include "support/WholeClient.h"

#include <app/mainwindow/Orvane.h>
#include <pages/faces/library/FaceItem.h>
#include <video/VideoManager.h>
#include <video/adapters/VideoCtrlAdapter.h>

#include <QApplication>
#include <QDate>

#include <algorithm>

using tour::User;

namespace {

// Counted from 0, like the 1 in "wgt_Video1".
constexpr int topRight = 1; // of four windows

// Reads a widget, so it belongs in the GUI thread. The button has to exist even while it is
// hidden.
bool isBubbleVisible()
{
    return g_pMainWindow->findChild<QWidget *>("m_btnFeedBack")->isVisible();
}

// Those that the desktop offers for switching.
int listedWindows()
{
    // Only plain windows count: tool windows, popups and dialogs have a different windowType()
    // although they are top-level widgets, too.
    return tour::inGui([] {
        const QWidgetList windows = QApplication::topLevelWidgets();
        return int(std::count_if(windows.begin(), windows.end(), [](const QWidget *window) {
            return window->isVisible() && window->windowType() == Qt::Window;
        }));
    });
}

void lookPastTheBubble(User &user)
{
    user.step("the top right window is recorded");
    tour::signIn(user, "13800000001", tour::Tips::Shown);
    user.click("WgtScreenshotEntranceTip/m_btnClose");
    user.waitFor("m_btnFeedBack");
    EXPECT_EQ(listedWindows(), 1) << "panels and Alt+Tab leave the bubble out";
    const auto window = VideoManager::Instance()->getVideoCtrlAdapter(topRight);
    tour::inGui([] { VideoManager::Instance()->requestPreview("WW24011101", topRight); });
    user.waitUntil("it plays", [=] { return window->isPlaying(VIDEO_MODE_LIVE); });
    window->startRecord(VIDEO_MODE_LIVE);
    // More than 0 means that a full second has been recorded, not just that recording was
    // requested.
    user.waitUntil("it is recorded", [=] { return window->recordSeconds(VIDEO_MODE_LIVE) > 0; });
    // The pointer only arrives where nothing lies on top, so this move and the later ones are
    // checks that the bubble leaves these places free.
    user.moveTo("wgt_Video1");

    user.step("the library in use can be chosen");
    user.click("m_pBtnFaceLib");
    // A face has to be there and no modal widget may be open, as that would block the next input.
    user.waitUntil("the faces are loaded",
                   [] { return g_pMainWindow->findChild<FaceItem *>() && !QApplication::activeModalWidget(); });
    user.moveTo("pComboBox_EnabledBaseType");

    user.step("an application can fill the screen");
    user.click("m_pBtnAppStore");
    user.click("m_Item1_1");
    user.moveTo("m_btnFullScreen");

    user.step("no button of a service's page is covered");
    user.click("m_pBtnOfflineAlarm");
    // The application's full-screen button disappears when the other page has replaced it, so the
    // bubble isn't judged too early.
    user.waitUntil("the page is open",
                   [] { return !g_pMainWindow->findChild<QWidget *>("m_btnFullScreen")->isVisible(); });
    EXPECT_FALSE(tour::inGui(isBubbleVisible));
    user.click("m_pBtnMonitor");
    user.waitFor("m_btnFeedBack");

    user.step("it makes way for other programs");
    {
        // Lives only in this block, so the other program is gone before the main window is clicked
        // again.
        tour::OtherProgram program;
        user.settle();
        program.takeFocus();
        user.waitUntil("the bubble is hidden", [] { return !isBubbleVisible(); });
    }
    user.click("m_pBtnMonitor");
    user.waitFor("m_btnFeedBack");

    user.step("it stays hidden with the main window");
    tour::inGui([] {
        const QString day = QDate::currentDate().addDays(-1).toString("yyyy-MM-dd ");
        // The clip, ten minutes of yesterday morning, opens first and stays on the screen when the
        // main window is minimised.
        g_pMainWindow->playEventClip(day + "08:00:00", day + "08:10:00", "WW24011101", 1);
        g_pMainWindow->showMinimized();
    });
    {
        tour::OtherProgram program;
        user.settle();
        program.takeFocus();
        // Qt has no active window once the focus is with another program. Without this wait, the
        // next one could be satisfied by the earlier state.
        user.waitUntil("no window is active", [] { return !QApplication::activeWindow(); });
    }
    user.click("wgtFullHelper");
    user.waitUntil("the clip is active", [] { return QApplication::activeWindow(); });
    // The client is active again, but only through the clip, which mustn't bring back the bubble.
    EXPECT_FALSE(tour::inGui(isBubbleVisible));
    tour::inGui([] { g_pMainWindow->showMaximized(); });
    user.waitFor("m_btnFeedBack");
}

} // namespace

static const tour::TestCase feedbackBubble("FeedbackBubble", lookPastTheBubble);
