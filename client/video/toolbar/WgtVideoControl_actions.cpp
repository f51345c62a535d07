/*
 * Carries out the clicks that act on the video: recording, screenshots, downloads, event lists,
 * talk, the alarm, stopping, pausing and full screen. Many slots first record a usage event, then
 * read a CurrentWindow and hand the request to its adapter or to the video manager, or emit a
 * signal for the window around the toolbar. A checkable button has already toggled when its slot
 * runs, so its checked state is what the user asks for, and a later refresh replaces it with what
 * really happened.
 */
#include "WgtVideoControl.h"

#include "cloudapi/facade/TokenStore.h"
#include "core/queue/UsageRecording.h"
#include "globals/UsageEvents.h"
#include "player/DeviceFacade.h"
#include "restmgr/JxNetManager.h"
#include "restmgr/RequestGuard.h"
#include "restmgr/tools/Background.h"
#include "video/ProxyCheckDownloadStatus.h"
#include "video/VideoManager.h"
#include "video/adapters/DeviceFacts.h"
#include "video/downloads/DownloadRequest.h"
#include "video/toolbar/CurrentWindow.h"
#include "video/toolbar/VideoControlForm.h"
#include "video/toolbar/WgtVideoControlSub.h"
#include "widgets/notices/CommonUi.h"

#include <Brannock/QvLocalConfig.h>
#include <Pennock/Pennock.h>
#include <Pennock/TextField.h>

#include <QDir>
#include <QPointer>

namespace {

constexpr int shortestRecordingSeconds = 10;
constexpr int ebikeAlarmType = 18;

enum EventList { AlarmList = 0, IntelligentEventList = 1 };

// Blocks until the camera has responded.
bool cancelOwnFamilyAlarm(const QString &deviceId, const QString &token)
{
    Qv_DEVICE_INFO record;
    // The lengths are compared in UTF-8 bytes, as one character can take several. Each text must
    // be shorter than its field: with a field of 32 bytes, 31 would pass and 32 would be refused
    // before the camera is asked.
    const QByteArray idBytes = deviceId.toUtf8();
    const QByteArray tokenBytes = token.toUtf8();
    if (size_t(idBytes.size()) >= sizeof record.deviceId || size_t(tokenBytes.size()) >= sizeof record.detail.token)
        return false;
    setText(record.deviceId, idBytes);
    setText(record.detail.token, tokenBytes);
    return qv::CancelEbikeDetectAlarm(&record) == 0;
}

} // namespace

void WgtVideoControl::onStartRecord()
{
    const UsageEvents &events = g_usageEvents;
    const bool isStart = ui->pBtn_Record->isChecked();
    if (CurrentWindow().isLive())
        RecordEventAspect::Before(isStart ? events.pc_live_video : events.pc_live_stop_video);
    else
        RecordEventAspect::Before(isStart ? events.pc_replay_video : events.pc_replay_stop_video);
    toggleRecording();
    // Hiding the overflow bar makes it give its controls back. This comes before the refresh
    // because a refit moves nothing while the bar is open.
    m_pWgtControlSub->hide();
    // Sets the check mark from the actual recording state, which undoes the click when
    // toggleRecording has refused it.
    onVideoInfoChange();
}

void WgtVideoControl::toggleRecording()
{
    const CurrentWindow current;
    if (!current.adapter)
        return;
    if (current.mode == VIDEO_MODE_PLAYBACK) {
        current.adapter->setPlaybackSpeed(VIDEO_SPEED_NORMAL);
        // Recording and downloading exclude each other; onDownloadVideo makes the opposite test.
        // Only a start is refused, so a running recording can still be ended.
        if (isOwnFamily(current.family) && current.state.downloading && ui->pBtn_Record->isChecked()) {
            ShowMessageBox(MessageWarning, tr("Warn"), tr("Downloading, please record later"), window(), false);
            return;
        }
    }
    // The minimum length holds only while the video plays. After 4 seconds of PLAYING the user
    // gets the hint and the recording goes on; after 4 seconds with a failed video it is stopped,
    // since waiting would add nothing.
    if (ui->pBtn_Record->isChecked())
        current.adapter->startRecord(current.mode);
    else if (current.adapter->recordSeconds(current.mode) >= shortestRecordingSeconds ||
             current.state.playStatus != PLAY_STATUS_PLAYING)
        current.adapter->stopRecord(current.mode);
    else
        ShowToast(ToastWarning, tr("Record at least %1 seconds").arg(shortestRecordingSeconds), window());
}

void WgtVideoControl::onScreenShot()
{
    const CurrentWindow current;
    RecordEventAspect::Before(current.isLive() ? g_usageEvents.pc_live_screenshot : g_usageEvents.pc_replay_screenshot);
    if (current.deviceId.isEmpty())
        return;
    const QDir folder(captureFolder());
    current.adapter->screenShot(folder.filePath(captureFileStem(current.deviceId) + ".jpg"), current.mode);
}

void WgtVideoControl::onDownloadVideo()
{
    RecordEventAspect::Before(g_usageEvents.pc_replay_download);
    const CurrentWindow playback(VIDEO_MODE_PLAYBACK);
    if (playback.state.recording)
        ShowMessageBox(MessageWarning, tr("Warn"), tr("Recording, please download later"), window(), false);
    else if (playback.adapter && checkDownloadRight())
        emit signalShowDownloadVideo(playback.adapter->currentPlaybackTime());
}

void WgtVideoControl::onShowEventList()
{
    RecordEventAspect::Before(CurrentWindow().isLive() ? g_usageEvents.pc_live_alarm : g_usageEvents.pc_replay_alarm);
    if (!ProxyCheckDownloadStatus::checkDownloadStatus())
        return;
    // The main window may run an event loop before it returns.
    ui->pBtn_Message->setEnabled(false);
    emit signalShowEventList(AlarmList);
    ui->pBtn_Message->setEnabled(true);
}

void WgtVideoControl::onShowIntellectEventList()
{
    if (!CurrentWindow().device->hasYuncunOrder)
        ShowToast(ToastWarning, tr("hasYuncun is false order it first"), window());
    if (ProxyCheckDownloadStatus::checkDownloadStatus())
        emit signalShowEventList(IntelligentEventList);
}

void WgtVideoControl::onTalk(bool aChecked)
{
    RecordEventAspect::Before(g_usageEvents.pc_quorvale_page_duration);
    VideoManager::Instance()->switchTalk(aChecked);
    // Replaces the check mark set by the click with the talk state that the manager now has.
    onVideoInfoChange();
}

void WgtVideoControl::onCancelAlarm()
{
    const CurrentWindow current;
    if (current.deviceId.isEmpty())
        return;
    const RequestGuard guard(this);
    // The toolbar may be gone when the wait below returns, hence the guarded pointer. The button
    // is freed even if the result is no longer wanted, and window() is reached only after the
    // guard has agreed.
    const QPointer<QWidget> button = ui->pBtn_CancelAlarm;
    button->setEnabled(false); // until the result is known
    bool isStopped = false;
    waitForBackground([&] {
        isStopped = current.device->getType() == DEVICE_FACTORY_OWN
                        ? cancelOwnFamilyAlarm(current.deviceId, current.device->getToken())
                        : JxNetManager::Instance()->stopDeviceAlarm(current.deviceId, ebikeAlarmType) == 0;
    });
    if (button)
        button->setEnabled(true);
    if (!guard.isWanted())
        return;
    if (isStopped)
        ShowSuccessTip(tr("Alarm has been stopped"), window());
    else
        ShowErrorTip(tr("Alarm stop failed"), window());
}

void WgtVideoControl::onStopAllPreview()
{
    RecordEventAspect::Before(g_usageEvents.pc_live_stop);
    VideoManager::Instance()->stopAllPreview();
    // Only stopping everything deletes the user's saved windows; onStopSingleVideoPreview does not
    // ask for that.
    forgetSavedWindows();
}

void WgtVideoControl::forgetSavedWindows()
{
    Pennock::Instance()->DeletePlayDeviceInfos(qv::GetCurUserId());
}

void WgtVideoControl::onStopSingleVideoPreview()
{
    RecordEventAspect::Before(g_usageEvents.pc_live_stop_single);
    VideoManager *manager = VideoManager::Instance();
    manager->stopPreview(manager->curVideoIndex());
}

void WgtVideoControl::onPausePlayback()
{
    // Checked means halted, as in showPlaybackStatus, so a button that has just become checked
    // asks for a pause.
    const bool isPause = ui->m_btnPlayBack->isChecked();
    // The events are named after the caption that the button gets.
    RecordEventAspect::Before(isPause ? g_usageEvents.pc_replay_replay : g_usageEvents.pc_replay_pause);
    ui->m_btnPlayBack->setText(isPause ? tr("Replay") : tr("Pause"));
    // Asks for the playback window by mode, so the request reaches the playback whatever mode the
    // manager is in.
    const auto adapter = CurrentWindow(VIDEO_MODE_PLAYBACK).adapter;
    if (adapter && isPause)
        adapter->pausePlayback();
    else if (adapter)
        adapter->resumePlayback();
}

void WgtVideoControl::onShowFullScreen()
{
    RecordEventAspect::Before(CurrentWindow().isLive() ? g_usageEvents.pc_live_full_screen
                                                       : g_usageEvents.pc_replay_full_screen);
    emit signalShowFullScreen();
}
