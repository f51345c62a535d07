#include "support/WholeClient.h"

#include <app/mainwindow/Orvane.h>
#include <pages/faces/library/FaceItem.h>
#include <video/VideoManager.h>
#include <video/adapters/VideoCtrlAdapter.h>

#include <QApplication>
#include <QDate>

#include <xcb/xcb.h>

using tour::User;

namespace {

constexpr int topRight = 1; // of four windows

// A window of another program, as far as the client can tell. Closes at the end.
class OtherProgram
{
public:
    OtherProgram() : m_connection(xcb_connect(nullptr, nullptr)), m_window(xcb_generate_id(m_connection))
    {
        const xcb_screen_t *screen = xcb_setup_roots_iterator(xcb_get_setup(m_connection)).data;
        xcb_create_window(m_connection, XCB_COPY_FROM_PARENT, m_window, screen->root, 0, 0, 300, 200, 0,
                          XCB_WINDOW_CLASS_INPUT_OUTPUT, screen->root_visual, 0, nullptr);
        xcb_map_window(m_connection, m_window);
        xcb_flush(m_connection);
    }
    ~OtherProgram() { xcb_disconnect(m_connection); }

    void takeFocus()
    {
        xcb_set_input_focus(m_connection, XCB_INPUT_FOCUS_POINTER_ROOT, m_window, XCB_CURRENT_TIME);
        xcb_flush(m_connection);
    }

private:
    xcb_connection_t *m_connection;
    const xcb_window_t m_window;
};

bool isBubbleVisible()
{
    return g_pMainWindow->findChild<QWidget *>("m_btnFeedBack")->isVisible();
}

void lookPastTheBubble(User &user)
{
    user.step("the top right window is recorded");
    tour::signIn(user, "13800000001", tour::Tips::Shown);
    user.click("WgtScreenshotEntranceTip/m_btnClose");
    user.waitFor("m_btnFeedBack");
    const auto window = VideoManager::Instance()->getVideoCtrlAdapter(topRight);
    tour::inGui([] { VideoManager::Instance()->requestPreview("WW24011101", topRight); });
    user.waitUntil("it plays", [=] { return window->isPlaying(VIDEO_MODE_LIVE); });
    window->startRecord(VIDEO_MODE_LIVE);
    user.waitUntil("it is recorded", [=] { return window->recordSeconds(VIDEO_MODE_LIVE) > 0; });
    user.moveTo("wgt_Video1");

    user.step("the library in use can be chosen");
    user.click("m_pBtnFaceLib");
    user.waitUntil("the faces are loaded",
                   [] { return g_pMainWindow->findChild<FaceItem *>() && !QApplication::activeModalWidget(); });
    user.moveTo("pComboBox_EnabledBaseType");
    user.click("m_pBtnMonitor");
    user.waitFor("m_btnFeedBack");

    user.step("it makes way for other programs");
    {
        OtherProgram program;
        user.settle();
        program.takeFocus();
        user.waitUntil("the bubble is hidden", [] { return !isBubbleVisible(); });
    }
    user.click("m_pBtnMonitor");
    user.waitFor("m_btnFeedBack");

    user.step("it stays hidden with the main window");
    tour::inGui([] {
        const QString day = QDate::currentDate().addDays(-1).toString("yyyy-MM-dd ");
        g_pMainWindow->playEventClip(day + "08:00:00", day + "08:10:00", "WW24011101", 1);
        g_pMainWindow->showMinimized();
    });
    {
        OtherProgram program;
        user.settle();
        program.takeFocus();
        user.waitUntil("no window is active", [] { return !QApplication::activeWindow(); });
    }
    user.click("wgtFullHelper");
    user.waitUntil("the clip is active", [] { return QApplication::activeWindow(); });
    EXPECT_FALSE(tour::inGui(isBubbleVisible));
    tour::inGui([] { g_pMainWindow->showMaximized(); });
    user.waitFor("m_btnFeedBack");
}

} // namespace

static const tour::TestCase feedbackBubble("FeedbackBubble", lookPastTheBubble);
