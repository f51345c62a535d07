#include "support/WholeClient.h"

#include <app/mainwindow/Orvane.h>
#include <pages/faces/library/FaceItem.h>
#include <video/VideoManager.h>
#include <video/adapters/VideoCtrlAdapter.h>

#include <QApplication>

using tour::Person;

namespace {

constexpr int topRight = 1; // of four windows

void lookPastTheBubble(Person &person)
{
    person.step("the top right window is recorded");
    tour::signIn(person, "13800000001", tour::Tips::Shown);
    person.click("WgtScreenshotEntranceTip/m_btnClose");
    person.see("m_btnFeedBack");
    const auto window = VideoManager::Instance()->getVideoCtrlAdapter(topRight);
    tour::inGui([] { VideoManager::Instance()->requestPreview("WW24011101", topRight); });
    person.waitUntil("it plays", [=] { return window->isPlaying(VIDEO_MODE_LIVE); });
    window->startRecord(VIDEO_MODE_LIVE);
    person.waitUntil("it is recorded", [=] { return window->recordSeconds(VIDEO_MODE_LIVE) > 0; });
    person.moveTo("wgt_Video1");

    person.step("the library in use can be chosen");
    person.click("m_pBtnFaceLib");
    person.waitUntil("the faces are loaded",
                     [] { return g_pMainWindow->findChild<FaceItem *>() && !QApplication::activeModalWidget(); });
    person.moveTo("pComboBox_EnabledBaseType");
    person.click("m_pBtnMonitor");
    person.see("m_btnFeedBack");
}

} // namespace

static const tour::TestCase feedbackBubble("FeedbackBubble", lookPastTheBubble);
