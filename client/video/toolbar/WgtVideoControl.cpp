/*
 * Keeps the toolbar's controls in step with the current window and switches that window between
 * live view and playback. Many of the video manager's signals lead to onVideoInfoChange, which
 * reads a fresh CurrentWindow and derives from it which controls apply, which can be clicked and
 * what they say. The two mode buttons lead to switchToLive and switchToPlayback, which change the
 * manager's mode and let a young playback run on behind the live view. Besides the widgets, the
 * state used here is m_bTimeSectionReady, which is false while the recorded time sections are
 * being fetched.
 */
#include "WgtVideoControl.h"

#include "core/QvCore.h"
#include "core/queue/UsageRecording.h"
#include "globals/GlobalObj.h"
#include "globals/UsageEvents.h"
#include "restmgr/RequestGuard.h"
#include "video/ProxyCheckDownloadStatus.h"
#include "video/VideoManager.h"
#include "video/VideoPollManager.h"
#include "video/adapters/DeviceFacts.h"
#include "video/controllers/AbstractPreviewController.h"
#include "video/controllers/UploadDelay.h"
#include "video/layouts/WgtSplitCustomScreenMode.h"
#include "video/toolbar/CurrentWindow.h"
#include "video/toolbar/VideoControlForm.h"
#include "video/toolbar/WgtVideoControlSub.h"
#include "video/toolbar/popups/WgtSelectTimeLine.h"
#include "widgets/StyleProperty.h"
#include "widgets/notices/CommonUi.h"

#include <QButtonGroup>
#include <QHideEvent>

namespace {

// A playback younger than this goes on behind the live view, so that switching back and forth does not restart it.
constexpr int keptPlaybackSeconds = 60;

// The time-line button has a choice to offer only in playback, and there either for
// DEVICE_FACTORY_OWN or for a device with srtReplay set. In live mode the answer is false whatever
// the device, so the callers need not ask for the mode first.
bool offersBothSources(const CurrentWindow &window)
{
    return window.mode == VIDEO_MODE_PLAYBACK && (window.family == DEVICE_FACTORY_OWN || window.device->srtReplay);
}

} // namespace

// initWidgets has to run before initConnections, which dereferences the button group and the
// time-line pop-up created there.
WgtVideoControl::WgtVideoControl(QWidget *parent) : QWidget(parent), ui(std::make_unique<VideoControlForm>(this))
{
    initWidgets();
    initConnections();
    initPolling();
}

WgtVideoControl::~WgtVideoControl()
{
    // Open pop-ups report that they hide while they are being destroyed, which is after the members.
    m_pWgtControlSub->disconnect(this);
}

// When another page replaces the wall, nobody sees that talk is on. A minimised window is still being used.
void WgtVideoControl::hideEvent(QHideEvent *event)
{
    // Qt calls a hide event spontaneous when it comes from the window system, as minimising does.
    // Only the other kind, caused by the program itself, ends the interaction.
    const VideoManager *manager = VideoManager::Instance();
    if (const auto adapter = manager->getVideoCtrlAdapter(manager->curVideoIndex()); adapter && !event->spontaneous())
        adapter->endInteraction();
}

void WgtVideoControl::initWidgets()
{
    m_pBtnGroupMode = new QButtonGroup(this);
    // The ids are the video modes themselves, so onVideoInfoChange can look a button up by mode.
    // The group is exclusive by default: checking one button unchecks the other.
    m_pBtnGroupMode->addButton(ui->pBtn_Live, VIDEO_MODE_LIVE);
    m_pBtnGroupMode->addButton(ui->pBtn_Playback, VIDEO_MODE_PLAYBACK);
    m_pWgtSplitMode = new WgtSplitCustomScreenMode(this);
    m_pPopupTimeLine = new WgtPopup<WgtSelectTimeLine>(this);
    initOverflow();
    // Gives the controls their starting state before a signal has arrived. The group must be
    // filled by now, because the lookup by mode would otherwise return null.
    onVideoInfoChange();
}

void WgtVideoControl::initConnections()
{
    using Self = WgtVideoControl;
    // buttonClicked reports clicks but not setChecked. That is why the refreshes can move the
    // check mark freely without switching the mode again.
    connect(m_pBtnGroupMode, qOverload<QAbstractButton *>(&QButtonGroup::buttonClicked), this, &Self::onButtonClicked);
    const std::pair<QPushButton *, void (Self::*)()> actions[] = {
        {ui->pBtn_Volume, &Self::onShowVolume},
        {ui->pBtn_Zoom, &Self::onShowFullScreen},
        {ui->pBtn_Record, &Self::onStartRecord},
        {ui->pBtn_ScreenShot, &Self::onScreenShot},
        {ui->m_btnFocusZoom, &Self::onFocusZoom},
        {ui->pBtn_CancelAlarm, &Self::onCancelAlarm},
        {ui->m_btnStopPlay, &Self::onStopAllPreview},
        {ui->m_btnStopSingle, &Self::onStopSingleVideoPreview},
        {ui->m_btnPlayBack, &Self::onPausePlayback},
        {ui->pBtn_Download, &Self::onDownloadVideo},
        {ui->pBtn_Message, &Self::onShowEventList},
        {ui->pBtn_Intellect, &Self::onShowIntellectEventList},
        {ui->pBtn_Speed, &Self::onShowWgtSelectVideoSpeed},
        {ui->pBtn_Quality, &Self::onShowWgtSelectVideoQuality},
        {ui->pBtn_SwitchTimeLine, &Self::onShowWgtSelectTimeLine},
        {ui->pBtn_Ptz, &Self::onShowWgtPtz},
        {ui->pBtn_Split, &Self::onShowWgtSplit},
    };
    for (const auto &[button, slot] : actions)
        connect(button, &QPushButton::clicked, this, slot);
    // Talk stands outside the table because its slot takes the new checked state, which clicked
    // passes along.
    connect(ui->pBtn_Talk, &QPushButton::clicked, this, &Self::onTalk);
    for (QPushButton *button : {ui->pBtn_Talk, ui->pBtn_Record})
        button->installEventFilter(this);
    connect(m_pPopupTimeLine->content(), &WgtSelectTimeLine::signalTimeLineTypeChanged, this,
            &Self::onTimeLineTypeChanged);
    connect(QvCore::Instance(), &QvCore::signalLogout, this, &Self::onLogout);

    const VideoManager *manager = VideoManager::Instance();
    // Connecting the slot directly would not fill in the default of bResize. The lambda does, and
    // it also ignores whatever arguments a signal carries.
    const auto refresh = [this] { onVideoInfoChange(); };
    connect(manager, &VideoManager::signalVideoInfoChange, this, refresh);
    connect(manager, &VideoManager::signalOpenRecordFile, this, refresh);
    connect(manager, &VideoManager::signalVideoModeChange, this, &Self::onVideoModeChange);
    connect(manager, &VideoManager::signalCurVideoIndexChange, this, &Self::onCurVideoIndexChange);
    connect(manager, &VideoManager::signalUpdatePlaybackSpeed, this, &Self::onUpdatePlaybackSpeed);
    connect(manager, &VideoManager::signalUpdatePlayStatus, this, &Self::onUpdatePlayStatus);
    connect(manager, &VideoManager::signalUpdatePlaybackStatus, this, &Self::onUpdatePlaybackStatus);
    connect(manager, &VideoManager::signalPlaybackContinuedOneMinutes, this, &Self::onPlaybackContinuedOneMinutes);
    connect(manager, &VideoManager::signalUpdateTalkState, this, &Self::onUpdateTalkState);
    connect(manager, &VideoManager::signalGetTimeSectionStart, this, &Self::onGetTimeSectionStart);
    connect(manager, &VideoManager::signalGetTimeSectionFinish, this, &Self::onGetTimeSectionFinish);
    connect(manager, &VideoManager::resetTimeLineTypeText, this, &Self::showTimelineType);
    connect(manager, &VideoManager::signalDeviceAlreadyPlaying, this, [this] { ui->pBtn_Live->setChecked(true); });
    connect(manager, &VideoManager::signalCurrentDeviceNameChange, this,
            [this](const QString &name) { setDeviceName(name, true); });
    connect(manager, &VideoManager::signalUpdateVideoQuality, this, [this](VIDEO_QUALITY, bool success) {
        // The refresh must come first: it enables the quality button only while the video plays or
        // buffers, and the test below relies on that to keep quiet about a view that has ended.
        onVideoInfoChange();
        if (success)
            ShowToast(ToastDone, tr("Switch success."), window(), 3);
        else if (ui->pBtn_Quality->isEnabled()) // the view has not ended meanwhile
            ShowToast(ToastError, tr("The quality could not be changed, please try again"), window(), 3);
    });
    connect(manager, &VideoManager::signalChangeRecordStatus, this, refresh);
}

// Place and usability are decided separately: setWanted says whether a control applies, setEnabled
// whether it can be clicked. Everything is read anew on each call, so calling it once too often
// does no harm to the result. Callers that pass false for bResize have to see to the refit
// themselves.
void WgtVideoControl::onVideoInfoChange(bool bResize)
{
    const VideoManager *manager = VideoManager::Instance();
    const VideoPollManager *poll = VideoPollManager::Instance();
    const GlobalObj *names = GlobalObj::Instance();
    const CurrentWindow current;
    const DeviceInfo &device = *current.device;
    const Qv_DEVICE_INFO record = device.GetDeviceInfo();
    const PlayControlState &state = current.state;

    const bool live = current.isLive();
    const bool playback = current.mode == VIDEO_MODE_PLAYBACK;
    const bool polling = poll->isPolling();
    const bool viewable = manager->mayView() && !manager->isTryViewMode();
    // Anything but STOPPED counts as started, which is what keeps the controls in place. For a
    // viewable live camera that goes from PLAYING to FAILED, started and hasVideo stay true, so
    // the screenshot frame remains, while isRunning and usable become false and its button turns
    // grey.
    const bool started = state.playStatus != PLAY_STATUS_STOPPED;
    // On a slow line the video buffers again and again, which is no reason to take the controls away.
    const bool isRunning = state.playStatus == PLAY_STATUS_PLAYING || state.playStatus == PLAY_STATUS_BUFFERING;
    const bool usable = isRunning && viewable;
    const bool isPaused = viewable && state.playStatus == PLAY_STATUS_PAUSED;
    // Whatever happens to a video, its controls stay where they are: a click must not hit another one that has moved
    // under the mouse. Those that cannot be used are greyed.
    const bool hasVideo = started && viewable;
    const bool hasDevice = current.family != DEVICE_FACTORY_UNSET;
    // These devices get no quality, volume or message button, whatever state the video is in.
    const bool southJx = device.isSouth && current.family == DEVICE_FACTORY_JX;
    const bool fromCloud = record.detail.timelineType == VIEW_TIMELINE_CLOUD;
    const bool fromCard = record.detail.timelineType == VIEW_TIMELINE_SD_CARD;

    setDeviceName(device.getDeviceName(), false);
    setWanted(ui->frame, !polling);
    m_pBtnGroupMode->button(live ? VIDEO_MODE_LIVE : VIDEO_MODE_PLAYBACK)->setChecked(true);
    ui->pBtn_Playback->setEnabled(viewable);

    for (QWidget *control : std::initializer_list<QWidget *>{ui->internalFrame, ui->pBtn_SwitchPolling,
                                                             ui->m_pBtnPollPreviousPage, ui->m_pBtnPollNextPage})
        setWanted(control, polling);
    ui->pBtn_StopPolling->setVisible(polling);
    showPollingPaused(poll->isPaused());

    setWanted(ui->pBtn_Quality, hasDevice && live && !southJx && !polling);
    ui->pBtn_Quality->setText(names->GetVideoQualityName(state.quality));
    // The handler of signalUpdateVideoQuality reads this flag back to tell whether the view is
    // still running.
    ui->pBtn_Quality->setEnabled(isRunning);

    setWanted(ui->stopSingleFrame, live && !polling && hasVideo);
    setWanted(ui->playbackFrame, playback && !polling);
    // In live mode STOPPED is passed on purpose of the mode alone: the button then is checked,
    // greyed and reads "Replay", however the live video is doing.
    showPlaybackStatus(live ? PLAY_STATUS_STOPPED : state.playStatus);

    ui->pBtn_ScreenShot->setEnabled(usable || isPaused);
    setWanted(ui->screenShotFrame, hasVideo);
    // An interrupted recording can be ended, too.
    const bool canRecord = usable || (state.recording && viewable);
    ui->pBtn_Record->setEnabled(canRecord);
    ui->pBtn_Record->setChecked(state.recording);
    setWanted(ui->recordFrame, hasVideo && !polling);
    ui->pBtn_Volume->setEnabled(isRunning || isPaused);
    setWanted(ui->volumeFrame, hasVideo && !southJx);

    // A talk can be ended whatever the video does.
    const bool hasTalk = live && isOwnFamily(current.family) && device.talkSupported;
    // Nearly all cameras have talk. Its place is kept until this one has told, so that no click opens the microphone
    // that was meant for the button after it.
    const bool mayHaveTalk = hasTalk || (live && current.family == DEVICE_FACTORY_OWN && device.detailTime == 0);
    // A talk that is still starting already counts, so the button is checked at once and the next
    // click asks for the end of the talk, not for a second start.
    const bool isTalkWanted = state.talking || state.startingTalk;
    // Example: for an own camera in live view with detailTime 0 and talkSupported still false,
    // hasTalk is false but mayHaveTalk is true. The frame is shown and the button in it is grey
    // until the details arrive.
    ui->pBtn_Talk->setEnabled(hasTalk && (usable || isTalkWanted));
    ui->pBtn_Talk->setChecked(isTalkWanted);
    setStyleProperty(ui->pBtn_Talk, "isStarting", bool(state.startingTalk));
    setWanted(ui->talkFrame, mayHaveTalk && (hasVideo || isTalkWanted) && !polling);

    // Download and Alarms don't apply to the card, but keep their places: "Silence", which stops the siren at the site,
    // would take them.
    const bool hasDownload = current.family == DEVICE_FACTORY_OWN && playback;
    ui->pBtn_Download->setEnabled(hasDownload && !fromCard && (usable || isPaused));
    setWanted(ui->downloadFrame, hasDownload && hasVideo);

    const bool hasAlarms = current.family == DEVICE_FACTORY_OWN || current.family == DEVICE_FACTORY_JX;
    // Alarms can be opened from live view and from cloud playback, but not from card playback. The
    // frame below does not depend on hasAlarms, so a device of another family shows the button
    // greyed.
    ui->pBtn_Message->setEnabled(hasAlarms && (live || (playback && fromCloud)));
    setWanted(ui->messageFrame, !southJx && hasDevice && !polling);

    const bool hasIntelligence = device.kitchenServiceEnabled && viewable && !device.isSouth;
    ui->pBtn_Intellect->setEnabled(hasIntelligence);
    setWanted(ui->intellectFrame, hasIntelligence && started && !polling);

    const bool hasLens = record.abilities.supportZoom || record.abilities.supportFocus;
    ui->m_btnFocusZoom->setEnabled(usable && isOwnFamily(current.family) && live);
    setWanted(ui->focusZoonFrame, hasDevice && hasLens && live && !polling);
    // Neither the mode nor the play status matters here, so an alarm can be silenced even when the
    // video has failed or a playback is shown.
    setWanted(ui->cancelAlarmFrame, device.ebikeDetection && !polling);

    // Nothing tells which national-standard cameras can turn.
    const bool hasPtz = record.abilities.ptz || device.ptzSupported || current.family == DEVICE_FACTORY_GB;
    ui->pBtn_Ptz->setEnabled(usable);
    setWanted(ui->ptzFrame, hasDevice && hasPtz && live && !polling);
    ui->moreBtn->setEnabled(state.playStatus != PLAY_STATUS_LOADING);

    ui->pBtn_Speed->setText(names->GetVideoSpeedName(state.speed));
    // Speed can be chosen while a playback is still loading. During a recording it is locked,
    // since toggleRecording sets the normal speed and the recording is meant to keep it.
    ui->pBtn_Speed->setEnabled((isRunning || state.playStatus == PLAY_STATUS_LOADING) && !state.recording);
    setWanted(ui->pBtn_Speed, playback && hasVideo);
    ui->pBtn_SwitchTimeLine->setVisible(playback);
    // The flag covers the time between onGetTimeSectionStart and the finish or failure report, so
    // a refresh in between does not enable the button too early.
    ui->pBtn_SwitchTimeLine->setEnabled(m_bTimeSectionReady && offersBothSources(current));
    ui->m_btnStopPlay->setVisible(live && !polling);
    ui->pBtn_Split->setVisible(live);

    // Comes after the last setWanted, so that the room is shared out once, for the complete set of
    // controls.
    if (bResize)
        refit();
    // Has to follow the refit, because it reads the visibility and enabled state that the button
    // has ended up with. m_popupButton is looked at only while m_popup still exists.
    if (m_popup && !(m_popupButton->isVisible() && m_popupButton->isEnabled()))
        m_popup->close();
}

void WgtVideoControl::setDeviceName(const QString &name, bool bResize)
{
    QLabel *label = ui->deviceName;
    const QString text = name.isEmpty() ? tr("Please select a device one the left") : name;
    // Applies the style sheet now. Otherwise the font metrics below could belong to another font
    // than the one that is drawn, and the name would be cut at the wrong place.
    label->ensurePolished();
    // 20 pixels of the label stay free: at a width of 200 the text gets 180, and what exceeds that
    // is replaced by an ellipsis on the right. The full name remains in the tooltip.
    label->setText(label->fontMetrics().elidedText(text, Qt::ElideRight, label->width() - 20));
    // The tooltip is rich text, so the name is escaped: "Gate <2>" would otherwise lose its end as
    // a tag. The style keeps repeated spaces and prevents wrapping.
    label->setToolTip("<p style='white-space:pre'>" + text.toHtmlEscaped() + "</p>");
    setWanted(label, true);
    if (bResize)
        refit();
}

// The button is checked whenever the playback does not run. PLAYING gives enabled, unchecked and
// "Pause"; PAUSED gives enabled, checked and "Replay"; FAILED looks like PAUSED but is greyed, as
// there is nothing to resume.
void WgtVideoControl::showPlaybackStatus(PLAY_STATUS_E status)
{
    const bool isHalted = status != PLAY_STATUS_PLAYING && status != PLAY_STATUS_BUFFERING;
    ui->m_btnPlayBack->setEnabled(!isHalted || status == PLAY_STATUS_PAUSED);
    ui->m_btnPlayBack->setChecked(isHalted);
    ui->m_btnPlayBack->setText(isHalted ? tr("Replay") : tr("Pause"));
}

void WgtVideoControl::showTimelineType(VIEW_TIMELINE_TYPE_E type)
{
    m_timelineType = type;
    ui->pBtn_SwitchTimeLine->setText(GlobalObj::Instance()->GetTimelineTypeName(type));
}

void WgtVideoControl::onButtonClicked(QAbstractButton *button)
{
    if (button == ui->pBtn_Live)
        switchToLive();
    else
        switchToPlayback();
}

void WgtVideoControl::switchToLive()
{
    VideoManager *manager = VideoManager::Instance();
    // The click has already moved the check mark to Live. If the check refuses, the refresh puts
    // the mark back to the mode that is still set.
    if (!ProxyCheckDownloadStatus::checkDownloadStatus())
        return onVideoInfoChange();
    manager->setVideoMode(VIDEO_MODE_LIVE);
    // A playback of 20 seconds goes on unseen, and onPlaybackContinuedOneMinutes ends it later.
    // One of 60 seconds or more is ended right here.
    if (manager->playbackContinuedSeconds() >= keptPlaybackSeconds)
        endPlayback();
}

void WgtVideoControl::switchToPlayback()
{
    VideoManager *manager = VideoManager::Instance();
    // The live window decides which camera is played back, so its id is asked for by mode and not
    // through the current one.
    const QString deviceId = CurrentWindow(VIDEO_MODE_LIVE).deviceId;
    if (deviceId.isEmpty()) {
        onVideoInfoChange();
        return ShowSuccessTip(GlobalObj::Instance()->GetPlayErrorText(PLAY_ERROR_NO_DEVICE), window());
    }

    manager->setVideoMode(VIDEO_MODE_PLAYBACK);
    const CurrentWindow playback(VIDEO_MODE_PLAYBACK);
    // Three things are needed to keep the old playback: the same camera, a running status and an
    // age below the limit. At 40 seconds it is simply shown again; at 75, or after another camera
    // was chosen, a new one starts lookBackSeconds before now.
    const bool isKept = playback.deviceId == deviceId && isRunningStatus(playback.state.playStatus) &&
                        manager->playbackContinuedSeconds() < keptPlaybackSeconds;
    if (!isKept) {
        const RequestGuard guard(this);
        if (!ProxyCheckDownloadStatus::checkDownloadStatus() || !guard.isWanted())
            return;
        emit signalResetCalanderTime();
        manager->startPlayback(deviceId, QDateTime::currentDateTime().addSecs(-lookBackSeconds), true);
        showTimelineType(deviceFacts(deviceId).timelineType);
    }
    // Counts a kept playback as well as a new one. The early returns above leave the event out.
    UsageEventAspect::After(g_usageEvents.pc_replay, 0, deviceId);
}

void WgtVideoControl::endPlayback()
{
    VideoManager::Instance()->stopPlayback(0);
    emit signalResetCalanderTime();
    emit signalResetAreaTime();
}

void WgtVideoControl::onVideoModeChange(VIDEO_MODE)
{
    onVideoInfoChange();
}

void WgtVideoControl::onCurVideoIndexChange(int previous, int current)
{
    onVideoInfoChange();
    if (previous != current) // the sign-in also ends with this signal, when a playback may have begun
        endPlayback();
}

void WgtVideoControl::onUpdatePlayStatus(PLAY_STATUS_E, QVariant)
{
    onVideoInfoChange();
}

void WgtVideoControl::onUpdatePlaybackStatus(PLAY_STATUS_E status, QVariant)
{
    // A failure also ends the wait for the time sections. The flag is set before the refresh
    // because the refresh reads it.
    if (status == PLAY_STATUS_FAILED)
        m_bTimeSectionReady = true;
    onVideoInfoChange();
    // Repeated after the refresh, which derived the button from the window's state and the mode,
    // so that the reported status has the last word.
    showPlaybackStatus(status);
}

void WgtVideoControl::onUpdatePlaybackSpeed(VIDEO_SPEED speed)
{
    // The caption is enough here: whether the button can be used does not depend on the speed.
    ui->pBtn_Speed->setText(GlobalObj::Instance()->GetVideoSpeedName(speed));
}

void WgtVideoControl::onPlaybackContinuedOneMinutes()
{
    // Ends the playback that switchToLive left running behind the live view. In playback mode the
    // user is watching it, so it goes on.
    if (VideoManager::Instance()->videoMode() == VIDEO_MODE_LIVE)
        endPlayback();
}

void WgtVideoControl::onUpdateTalkState(bool aStart, QvStatus aStatus)
{
    onVideoInfoChange();
    if (aStart && aStatus != 0 && aStatus != talkDisconnected) { // the video area reports that, also in full screen
        ShowToast(ToastError,
                  aStatus == talkWithoutMicrophone ? tr("No microphone was found")
                                                   : tr("Talk could not be started. The camera may be busy"),
                  window(), 5);
    }
}

void WgtVideoControl::onGetTimeSectionStart()
{
    // The flag holds for later refreshes, while the direct call greys the button at once without a
    // full refresh.
    m_bTimeSectionReady = false;
    ui->pBtn_SwitchTimeLine->setEnabled(false);
}

void WgtVideoControl::onGetTimeSectionFinish(std::vector<SPECIFIC_REGION>, std::vector<SPECIFIC_REGION>)
{
    m_bTimeSectionReady = true;
    ui->pBtn_SwitchTimeLine->setEnabled(offersBothSources(CurrentWindow()));
}

void WgtVideoControl::onLogout()
{
    // A request for time sections may still be open now. Without this the flag could stay false
    // and keep the button grey after the next sign-in.
    m_bTimeSectionReady = true;
    ui->pBtn_Live->setChecked(true);
    VideoManager::Instance()->stopPlayback(0);
    VideoManager::Instance()->setVideoMode(VIDEO_MODE_LIVE);
    emit signalResetCalanderTime();
}
