/*
 * Times a window's play by its status and records how long loading, stalls and watching took, in
 * milliseconds. Each change enters through record(), which closes the former play if need be,
 * takes over the new device and source, then starts or reads a timer. A valid m_watching means
 * that the play has shown a picture. With 2 s of loading, a 3 s stall and a stop 60 s after the
 * first picture, the records are 2000, 3000 and 60000.
 */
#include "PlayUsage.h"

#include "core/QvCore.h"
#include "core/QvDataCore.h"
#include "core/queue/Commands.h"
#include "core/queue/UsageRecording.h"
#include "globals/UsageEvents.h"
#include "records/DeviceMgr.h"

#include <Gorrin/TimeText.h>

struct PlayUsage::EventNames
{
    QString loadingTime;
    QString stall;
    QString watchTime;
};

PlayUsage::EventNames PlayUsage::eventNames() const
{
    const UsageEvents &events = g_usageEvents;
    if (m_mode == VIDEO_MODE_LIVE)
        return {events.pc_live_play_loadingtime, events.pc_live_play_lag, events.pc_live_watch_time};

    EventNames names{events.pc_cloud_play_loadingtime, events.pc_cloud_play_lag, events.pc_cloud_watch_time};
    if (m_source == VIEW_TIMELINE_SD_CARD)
        names = {events.pc_sdcard_play_loadingtime, events.pc_sdcard_play_lag, events.pc_sdcard_watch_time};
    // Replaces the memory card's name as well, so off the wall the source does not matter for the
    // watch time.
    if (!m_isOnWall)
        names.watchTime = events.pc_alarm_watch_time;
    return names;
}

void PlayUsage::record(const PlayState &state)
{
    const PLAY_STATUS_E status = state.controls.playStatus;
    if (m_isOnWall)
        QvCore::Instance()->UpdateLiveWatchTime(status);

    const bool hasEnded =
        status == PLAY_STATUS_STOPPED || status == PLAY_STATUS_FAILED || status == PLAY_STATUS_FINISHED;
    // Must precede the assignments below, as playEnded() records under the former device and
    // source.
    if (hasEnded || state.controls.timelineType != m_source)
        playEnded();
    m_deviceId = state.deviceId;
    m_source = state.controls.timelineType;

    // A running timer is not restarted, so buffering followed by retrying counts as one stall. A
    // pause matches no branch, and the watch time runs on.
    if (status == PLAY_STATUS_PLAYING)
        pictureShown();
    else if (status == PLAY_STATUS_LOADING && !m_loading.isValid())
        m_loading.start();
    else if ((status == PLAY_STATUS_BUFFERING || status == PLAY_STATUS_RETRYING) && !m_stalled.isValid())
        m_stalled.start();
}

void PlayUsage::pictureShown()
{
    // Only a play's first picture yields a loading time. Loading again later, as after a seek, is
    // discarded below.
    if (m_watching.isValid()) {
        recordDuration(eventNames().stall, m_stalled);
    } else {
        if (m_isOnWall && m_mode == VIDEO_MODE_LIVE)
            QvCore::Instance()->AddLiveDeviceList(m_deviceId);
        else if (m_isOnWall)
            QvCore::Instance()->AddReplayDeviceList(m_deviceId);
        recordDuration(eventNames().loadingTime, m_loading);
        m_watching.start();
        m_watchingSince = QDateTime::currentDateTime();
    }
    m_stalled.invalidate();
    m_loading.invalidate();
}

void PlayUsage::playEnded()
{
    // A play that ends before its first picture commits no play record.
    if (m_watching.isValid()) {
        recordDuration(eventNames().watchTime, m_watching);
        const QString start = m_watchingSince.toString(Gorrin::timeFormat);
        const QString end = QDateTime::currentDateTime().toString(Gorrin::timeFormat);
        QvDataCore *dataCore = QvDataCore::Instance();
        dataCore->PushContext(commands::commitPlayRecord(m_deviceId, start, end), false);
        if (m_isOnWall) {
            const QString &eventId = g_usageEvents.pc_live_live_history; // for playbacks, too
            dataCore->PushContext(commands::playRecordCommitNew(eventId, m_deviceId, start, end), false);
        }
    }
    m_watching.invalidate();
    m_stalled.invalidate();
    m_loading.invalidate();
}

void PlayUsage::recordDuration(const QString &eventId, const QElapsedTimer &timer) const
{
    // Callers may pass a timer that was never started, such as m_stalled when nothing has stalled.
    if (timer.isValid()) {
        RecordEventAspect::Before(eventId, timer.elapsed(), m_deviceId,
                                  DeviceMgr::Instance()->GetDevice(m_deviceId)->getBranchId());
    }
}
