#include "ProxyCheckDownloadStatus.h"

#include "devicetree/upcalls/MainWindow.h"
#include "video/VideoManager.h"
#include "video/adapters/VideoCtrlAdapter.h"
#include "widgets/notices/CommonUi.h"

bool ProxyCheckDownloadStatus::checkDownloadStatus()
{
    PlayControlState state;
    if (const auto adapter = VideoManager::Instance()->getVideoCtrlAdapter(0))
        adapter->getPlayControlState(VIDEO_MODE_PLAYBACK, state);
    if (!state.downloading)
        return true;
    return ShowMessageBox(MessageWarning, tr("Warn"),
                          tr("Exit playback will terminate the download task, are you sure to continue?"),
                          mainwindow::widget()) == MessageConfirmed;
}
