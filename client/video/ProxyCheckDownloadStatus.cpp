/*
 * Reads from the playback state of window 0 whether a recording is being downloaded, and if so
 * leaves the decision to the operator.
 */
#include "ProxyCheckDownloadStatus.h"

#include "devicetree/upcalls/MainWindow.h"
#include "video/VideoManager.h"
#include "video/adapters/VideoCtrlAdapter.h"
#include "widgets/notices/CommonUi.h"

bool ProxyCheckDownloadStatus::isSaving()
{
    const auto playback = VideoManager::Instance()->getVideoCtrlAdapter(0);
    // Without an adapter there is no playback, and so nothing that could be lost.
    return playback && playback->playState(VIDEO_MODE_PLAYBACK).controls.downloading;
}

bool ProxyCheckDownloadStatus::checkDownloadStatus()
{
    if (!isSaving())
        return true;
    return ShowMessageBox(MessageWarning, tr("Warn"),
                          tr("Exit playback will terminate the download task, are you sure to continue?"),
                          mainwindow::widget()) == MessageConfirmed;
}
