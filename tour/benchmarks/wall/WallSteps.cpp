/*
 * Prepares a wall of live windows and operates it through the client's own managers and widgets.
 * saveFullWall() stores a layout and one record for each window, for the next sign-in to restore.
 * The other steps run outside the GUI thread: they hand it the work, then pause or wait until
 * playingWindows() gives the expected number.
 */
#include "WallSteps.h"

#include "../ClientDriver.h"

#include <cloudapi/facade/TokenStore.h>
#include <restmgr/BmsNetClient.h>
#include <video/VideoManager.h>
#include <video/adapters/VideoCtrlAdapter.h>
#include <video/layouts/ScreenSplitMgr.h>
#include <video/wall/WgtVideoArea.h>

#include <Pennock/Pennock.h>
#include <Pennock/TextField.h>

#include <QJsonArray>

#include <algorithm>
#include <vector>

using namespace driver;

namespace wall {

// Does not switch threads itself, so the caller runs it in the GUI thread. It needs a signed-in
// user, whose id goes into each record.
void saveFullWall(int columns)
{
    ScreenSplitMgr *const layouts = VideoManager::Instance()->getScreenSplitMgr();
    ScreenLayout layout = ScreenLayout::grid(columns, columns);
    // The layout, the chosen mode and the window records below must all carry this number to
    // belong together.
    layout.mode = fullLayout;
    layout.name = "All";
    layouts->ReloadCustomLayouts({});
    layouts->saveCustomLayout(layout);
    layouts->chooseSplitMode(fullLayout);

    QJsonObject cameras;
    BmsNetClient::fetchCamerasBySerials({}, {}, cameras);
    const QJsonArray list = cameras["resultList"].toArray();
    std::vector<QJsonObject> newest;
    for (const QJsonValue &camera : list)
        newest.push_back(camera.toObject());
    // The generated ones, which all show the same video. The service lists cameras in no particular order.
    std::sort(newest.begin(), newest.end(),
              [](auto &a, auto &b) { return a["cameraId"].toInt() > b["cameraId"].toInt(); });
    // The highest ids come first, so window 0 gets the newest camera. Eight columns need 64
    // cameras; with fewer, at() throws.
    for (int index = 0; index < columns * columns; ++index) {
        const QJsonObject &camera = newest.at(index);
        StruPlayDeviceInfo window;
        window.windowIndex = index;
        window.splitMode = window.currentSplitMode = fullLayout;
        setText(window.deviceId, camera["mac"].toString().toUtf8());
        setText(window.brandId, camera["branchId"].toString().toUtf8());
        setText(window.userId, qv::GetCurUserId());
        Pennock::Instance()->InsertPlayDeviceInfo(window);
    }
}

int playingWindows()
{
    // Looks at all 64 indices whatever the layout, so players outside a smaller one count too
    // while they still run.
    int count = 0;
    for (int index = 0; index < windowCount; ++index) {
        PlayControlState state;
        VideoManager::Instance()->getVideoCtrlAdapter(index)->getPlayControlState(0, state);
        count += state.playStatus == PLAY_STATUS_PLAYING;
    }
    return count;
}

void changeLayout(int mode, int windows)
{
    inGui([=] { VideoManager::Instance()->setSplitScreenMode(mode); });
    // The number must match exactly: from 64 windows to 4, this also waits until the other 60 have
    // stopped.
    waitUntil("the windows of the layout", [=] { return playingWindows() == windows; });
}

void switchFullScreenOnAndOff()
{
    // The same call switches both ways, so the number of rounds must stay even to leave the wall
    // as it was.
    for (int i = 0; i < 2; ++i) {
        inGui([] { static_cast<WgtVideoArea *>(visibleWidget("wgt_VideoArea"))->onFullScreen(); });
        std::this_thread::sleep_for(2s);
    }
}

void visitPages()
{
    for (const char *button :
         {"m_pBtnQuorvale", "m_pBtnBigScreen", "m_pBtnPersonMgr", "m_pBtnOfflineAlarm", "m_pBtnFaceLib",
          "m_pBtnAlarmCenter", "m_pBtnHalvesk", "m_pBtnAppStore", "m_pBtnEMergencyPropagation", "m_pBtnMonitor"}) {
        // Not blocking: a click may wait for a response.
        QMetaObject::invokeMethod(qApp, [=] {
            // A button that is not visible is skipped, but its pause remains.
            if (QWidget *const found = visibleWidget(button))
                static_cast<QAbstractButton *>(found)->click();
        });
        std::this_thread::sleep_for(3s);
    }
}

} // namespace wall
