#include "support/WholeClient.h"

#include <app/mainwindow/Orvane.h>
#include <pages/faces/library/FaceItem.h>
#include <video/VideoManager.h>
#include <video/adapters/VideoCtrlAdapter.h>

#include <QApplication>

using tour::User;

namespace {

constexpr int topRight = 1; // of four windows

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
}

} // namespace

static const tour::TestCase feedbackBubble("FeedbackBubble", lookPastTheBubble);
