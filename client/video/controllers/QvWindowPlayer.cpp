#include "QvWindowPlayer.h"

#include "globals/PlayerStatus.h"
#include "player/PlayerFacade.h"
#include "records/DeviceMgr.h"

#include <Corvane/Types.h>
#include <Ossory/OssoryCallback.h>
#include <Pennock/TextField.h>

Qv_DEVICE_INFO QvWindowPlayer::recordOf(const PlayTarget &target)
{
    Qv_DEVICE_INFO device = DeviceMgr::Instance()->GetDevice(target.deviceId)->GetDeviceInfo();
    setText(device.sessionTag, target.sessionTag.toUtf8());
    return device;
}

void QvWindowPlayer::open(const PlayTarget &target, const Qv_DEVICE_INFO &device)
{
    m_hasPicture = false;
    {
        const std::lock_guard lock(m_mutex);
        m_report = target.report;
        m_reportFrameSize = target.reportFrameSize;
        m_reportSlowLine = target.reportSlowLine;
    }
    if (m_player)
        return;
    m_device = device;
    m_player = qv::CreatePlayer(target.window, &m_device, target.windowIndex);
    qv::SetPlayerStatusCallback(controller(), onStatus, this);
    qv::SetFirstFrameCallback(controller(), onFirstFrame, this);
}

bool QvWindowPlayer::startSave(const QString &file, qint64 start, qint64 end, SaveReports reports)
{
    m_saveReports = std::move(reports);
    // All callbacks of a controller share one user pointer.
    qv::SetDownloadCallback(
        controller(),
        [](int savedMs, bool isFinished, void *self) {
            const SaveReports &to = static_cast<QvWindowPlayer *>(self)->m_saveReports;
            isFinished ? to.end(true) : to.progress(savedMs);
        },
        this);
    qv::SetDownloadResultCallback(
        controller(), [](int, void *self) { static_cast<QvWindowPlayer *>(self)->m_saveReports.end(false); });
    return qv::StartPlayBackDownload(controller(), qUtf8Printable(file), start, end);
}

void QvWindowPlayer::close()
{
    {
        const std::lock_guard lock(m_mutex);
        m_report = nullptr;
        m_reportFrameSize = nullptr;
        m_reportSlowLine = nullptr;
    }
    qv::DestroyPlayer(std::exchange(m_player, nullptr), &m_device);
    m_hasPicture = false;
}

ZdrPlayerController *QvWindowPlayer::controller() const
{
    return qv::GetPlayerController(m_player);
}

void QvWindowPlayer::report(PLAY_STATUS_E status, int code)
{
    std::unique_lock lock(m_mutex);
    const auto reportToTarget = m_report;
    lock.unlock();
    if (reportToTarget)
        reportToTarget(status, code);
}

void QvWindowPlayer::onStatus(int playState, int status, int code, void *self)
{
    auto &player = *static_cast<QvWindowPlayer *>(self);
    if (playState == ZDR_STATE_RETRYING) {
        player.m_hasPicture = false;
        player.report(PLAY_STATUS_RETRYING, status * 65536 + code);
    } else if (playState == ZDR_STATE_FAILED && status == vosk::PLAYER_STATUS_MESSAGE && !playFailure(code)) {
        player.report(PLAY_STATUS_FAILED, PLAY_ERROR_ENGINE_BASE + code);
    } else {
        routePlayerStatus(player, status, code);
    }
}

// Also called for the first frame after a change of size.
void QvWindowPlayer::onFirstFrame(int width, int height, void *self)
{
    auto &player = *static_cast<QvWindowPlayer *>(self);
    std::unique_lock lock(player.m_mutex);
    const auto reportFrameSize = player.m_reportFrameSize;
    lock.unlock();
    if (reportFrameSize)
        reportFrameSize({width, height});
}

void QvWindowPlayer::handlePlayerStatusPlayCallBack(int, int)
{
    if (m_hasPicture)
        report(PLAY_STATUS_PLAYING);
}

void QvWindowPlayer::handlePlayerStatusPauseCallBack(int, int)
{
    if (m_hasPicture)
        report(PLAY_STATUS_PAUSED);
}

void QvWindowPlayer::handlePlayerStatusStopCallBack(int, int code)
{
    const bool hadPicture = m_hasPicture.exchange(false);
    if (code != 0)
        report(PLAY_STATUS_FAILED, PLAY_ERROR_ENGINE_BASE + code);
    else if (hadPicture)
        report(PLAY_STATUS_FINISHED);
}

void QvWindowPlayer::handlePlayerStatusRenderingStart(int, int)
{
    m_hasPicture = true;
    report(PLAY_STATUS_PLAYING);
}

// The session stops the player after the failures that need it.
void QvWindowPlayer::handlePlayerStatusMessage(int, int code)
{
    if (const auto failure = playFailure(code))
        report(PLAY_STATUS_FAILED, failure->value);
    if (code != KESH::ERR_FELL_BEHIND)
        return;
    std::unique_lock lock(m_mutex);
    const auto reportSlowLine = m_reportSlowLine;
    lock.unlock();
    if (reportSlowLine)
        reportSlowLine();
}

void QvWindowPlayer::handlePlayerStatusPlaybackComplete(int, int)
{
    m_hasPicture = false;
    report(PLAY_STATUS_FINISHED);
}

void QvWindowPlayer::handlePlayerStatusBuffering(int, int code)
{
    if (m_hasPicture)
        report(code == vosk::BufferingStart ? PLAY_STATUS_BUFFERING : PLAY_STATUS_PLAYING);
}
