/*
 * Turns the reports of the wall's adapters into signals of the video manager. A report is first
 * queued to this object's thread, by post() directly or through forward(), and its arguments are
 * copied into the queued function. Live reports are then mostly filtered by the current window,
 * while playback reports pass whatever their window is. The automatic quality is told of status,
 * recording, quality and slow line reports before any such filter, because it has to follow
 * windows in the background too.
 */
#include "WallReports.h"

#include "video/VideoManager.h"
#include "video/controllers/AbstractPlayController.h"
#include "video/manager/AutomaticQuality.h"

WallReports::WallReports(VideoManager *manager, AutomaticQuality *automaticQuality)
    : QObject(manager), m_manager(manager), m_automaticQuality(automaticQuality)
{
}

bool WallReports::isCurrent(int window) const
{
    // Evaluated inside the queued functions, so the window that is current at delivery decides,
    // not the one at the time of the report.
    return window == m_manager->curVideoIndex();
}

void WallReports::updatePlayStatus(PLAY_STATUS_E status, QVariant value, int window)
{
    post([=] {
        m_automaticQuality->onStatusChange(window, status);
        if (isCurrent(window))
            emit m_manager->signalUpdatePlayStatus(status, value);
        emit m_manager->signalWindowStatusChange(window);
    });
}

void WallReports::updateTalkState(bool start, QvStatus status, int window)
{
    post([=] {
        if (isCurrent(window))
            emit m_manager->signalUpdateTalkState(start, status);
    });
}

void WallReports::updateRecordStatus(QvBoolean start, QvStatus status, int window)
{
    post([=] {
        m_automaticQuality->onRecordingChange(); // it has spared this window
        // Announced before the window is compared, so a recording that fails in the background
        // does not end unnoticed.
        if (status == recordNotWritten)
            emit m_manager->signalRecordFailed();
        if (isCurrent(window) && m_manager->videoMode() == VIDEO_MODE_LIVE)
            emit m_manager->signalChangeRecordStatus(start, status);
    });
}

void WallReports::updatePlaybackRecordStatus(QvBoolean start, QvStatus status, int)
{
    post([=] {
        if (status == recordNotWritten)
            emit m_manager->signalRecordFailed();
        // In the live view a start is dropped, while an end still passes.
        if (m_manager->videoMode() != VIDEO_MODE_LIVE || !start) // the change to the live view ends a recording
            emit m_manager->signalChangeRecordStatus(start, status);
    });
}

void WallReports::updateVideoQuality(VIDEO_QUALITY quality, bool success, int window)
{
    // takeSwitch() also clears the pending request, so it must run for windows in the background
    // as well. If it were skipped there, the request would stay, and a later report of the same
    // quality could pass for an automatic one.
    post([=] {
        // The toolbar announces the result of a switch, which is unwanted when the user did not ask for one.
        const bool isAutomatic = m_automaticQuality->takeSwitch(window, quality);
        if (isCurrent(window) && isAutomatic)
            emit m_manager->signalVideoInfoChange();
        else if (isCurrent(window))
            emit m_manager->signalUpdateVideoQuality(quality, success);
    });
}

void WallReports::updatePlaybackStatus(PLAY_STATUS_E status, QVariant value, int)
{
    forward(&VideoManager::signalUpdatePlaybackStatus, status, value);
}

void WallReports::updateScreenShot(QString file, QvStatus status, int)
{
    forward(&VideoManager::signalScreenShot, file, status);
}

void WallReports::openRecordFile(QString video, QString thumbnail, int)
{
    forward(&VideoManager::signalOpenRecordFile, video, thumbnail);
}

void WallReports::openDownloadFile(QString file, int)
{
    forward(&VideoManager::signalOpenDownloadFile, file);
}

void WallReports::updateDownloadVideoStatus(bool completed, QvStatus status, int)
{
    // A failed save shares the signal of openDownloadFile() but carries an empty name; a
    // successful one is not announced here.
    post([=] {
        // Who leaves the playback has agreed that it ends the saving.
        if (completed && status != 0 && m_manager->videoMode() != VIDEO_MODE_LIVE)
            emit m_manager->signalOpenDownloadFile({});
    });
}

void WallReports::updateTimeline(qlonglong time, int)
{
    forward(&VideoManager::signalUpdateTimeline, time);
}

void WallReports::updateTimelineDate(qlonglong time, int)
{
    forward(&VideoManager::signalUpdateTimelineDate, time);
}

void WallReports::getTimeSectionStart(int)
{
    forward(&VideoManager::signalGetTimeSectionStart);
}

void WallReports::getTimeSectionFinish(std::vector<SPECIFIC_REGION> sections, std::vector<SPECIFIC_REGION> events, int)
{
    forward(&VideoManager::signalGetTimeSectionFinish, sections, events);
}

void WallReports::searchJxEventAllFinish(std::vector<SPECIFIC_REGION> events, int)
{
    forward(&VideoManager::signalSearchJxEventAllFinish, events);
}

void WallReports::reportMissingEvents(int)
{
    forward(&VideoManager::signalEventsMissing);
}

void WallReports::updatePlaybackSpeed(VIDEO_SPEED speed, int)
{
    forward(&VideoManager::signalUpdatePlaybackSpeed, speed);
}

void WallReports::reportSlowLine(int window)
{
    post([=] { m_automaticQuality->onSlowLine(window); });
}
