#include "player/ZdrPlayerController.h"
#include "player/ZdrPlayerUse.h"
#include "streams/KnownRelays.h"
#include "streams/PlayerLog.h"

#include <Ardley/Results.h>
#include <Brannock/PlayerConfig.h>

#include <QLoggingCategory>
#include <QThread>

using namespace vosk;

namespace {

// Off unless QT_LOGGING_RULES has "dorvik.player.debug=true".
Q_LOGGING_CATEGORY(statusTrace, "dorvik.player", QtInfoMsg)

constexpr std::chrono::seconds stopTimeout{10};

bool isFatalMessage(int code)
{
    return code == KESH::ERR_RELAY_2011 || code == KESH::ERR_RELAY_2014 || code == 32793;
}

} // namespace

void ZdrPlayerController::onPlayerStatus(const PlayerStatusData &status)
{
    if (status.wParam != PLAYER_STATUS_BUFFERING || status.lParam == 0 || status.lParam == 100) {
        qCDebug(statusTrace, "$$##Player Index:%d,PlayerStatusCallback,thread id::%p,wParam:0x%x,lParam:0x%x", index,
                QThread::currentThreadId(), status.wParam, status.lParam);
    }
    const std::lock_guard lock(statusMutex);
    statusQueue.push_back(status);
    queuedEvent.notify_one();
}

void ZdrPlayerController::CallbackThread()
{
    std::unique_lock lock(statusMutex);
    while (true) {
        queuedEvent.wait(lock, [this] { return quit || !statusQueue.empty(); });
        if (quit)
            break;
        const PlayerStatusData status = std::move(statusQueue.front());
        statusQueue.pop_front();
        lock.unlock();
        PlayerStatusCallbackParsing(status);
        lock.lock();
    }
    PlayerLog::info("ZdrPlayerController::CallbackThread", "Quit thread,m_index:{}", index);
}

void ZdrPlayerController::endCallbackThread()
{
    m_isCancelled = true;
    {
        const std::lock_guard lock(statusMutex);
        quit = true;
        queuedEvent.notify_one();
    }
    if (callbackThread.joinable())
        callbackThread.join();
}

void ZdrPlayerController::PlayerStatusCallbackParsing(const PlayerStatusData &status)
{
    const int code = status.lParam;
    switch (status.wParam) {
    case PLAYER_STATUS_PLAYING:
        setStopDone(false);
        playState = ZDR_STATE_PLAYING;
        break;
    case PLAYER_STATUS_PAUSED:
        playState = ZDR_STATE_PAUSED;
        break;
    case PLAYER_STATUS_STOPPED:
        if (!handleStopped(code))
            return;
        break;
    case PLAYER_STATUS_READY:
        playState = ZDR_STATE_PREPARED;
        setVolume(0);
        play();
        break;
    case PLAYER_STATUS_RENDERING_START:
        retryCount = 0;
        playState = ZDR_STATE_FIRST_FRAME;
        if (const ZdrFirstFrameCallback callback = firstFrameCallback)
            callback(status.dwWidth, status.dwHeight, userData);
        break;
    case PLAYER_STATUS_MESSAGE:
        if (isFatalMessage(code))
            playState = ZDR_STATE_FAILED;
        if (code == Vosk_PLAYER_MESSAGE_TIMELINE_NEAR_END && switchToNextSection())
            return;
        break;
    case PLAYER_STATUS_COMPLETED:
        playState = ZDR_STATE_COMPLETE;
        opened = false;
        break;
    case PLAYER_STATUS_BUFFERING:
        if (code == BufferingStart || code == BufferingEnd)
            playState = code == BufferingStart ? ZDR_STATE_BUFFERING : ZDR_STATE_BUFFERING_ENDED;
        break;
    }
    report(playState, status.wParam, code);
}

// Returns whether the status is to be reported.
bool ZdrPlayerController::handleStopped(int code)
{
    playState = ZDR_STATE_STOPPED;
    opened = false;
    const bool isSilent = code == toClientCode(VERR_RECV_TIMEOUT) && !m_isCancelled;
    if (isSilent && playMode != ZDR_MODE_CLOUD_PLAYBACK)
        knownrelays::forget(m_player->device().deviceId);
    if (isSilent && !isPlayback() && retryCount < qv::PlayerRetryTime()) {
        ++retryCount;
        retryLoading();
        return false;
    }
    // Read first: stop() sets it again as soon as it wakes up.
    const bool isReported = reportStop;
    setStopDone(true);
    PlayerLog::info("ZdrPlayerController::PlayerStatusCallbackParsing", "$$##Player Index:{},SetEvent", index);
    return isReported;
}

void ZdrPlayerController::retryLoading()
{
    const int previousLink = m_player->liveLinkKind();
    const int planIndex = m_player->NextLinkPlanIndex();
    const int link = m_player->liveLinkKind();
    report(ZDR_STATE_RETRYING, link, link != previousLink);

    const std::lock_guard lock(playerMutex);
    if (m_isCancelled || isPlayback()) // the caller may have begun a playback since the failure
        return;
    PlayerLog::info("ZdrPlayerController::retryLoading",
                    "$$##Player Index:{},start retry play, retry time:{},liveChannel:{},channelType : {}", index,
                    retryCount, link, planIndex);
    preparePlayer();
}

void ZdrPlayerController::report(int state, int statusCode, int code)
{
    if (const ZdrPlayerStatusCallback callback = statusCallback)
        callback(state, statusCode, code, userData);
}

void ZdrPlayerController::setStopDone(bool done)
{
    const std::lock_guard lock(statusMutex);
    m_isStopDone = done;
    stopDoneEvent.notify_all();
}

bool ZdrPlayerController::stop()
{
    constexpr char logName[] = "ZdrPlayerController::stop";
    m_isCancelled = true;
    {
        // Waits for a retry or a change of section that is opening its source.
        const std::lock_guard lock(playerMutex);
        if (!opened)
            return true;
        playMode = ZDR_MODE_STOPPED;
    }
    setStopDone(false);
    reportStop = false;
    const bool isStopped = m_player->Stop();
    PlayerLog::info(logName, "$$##Player Index:{},stop WaitForSingleObject start GetPlayerStatus {}", index,
                    m_player->GetPlayerStatus());
    {
        std::unique_lock lock(statusMutex);
        stopDoneEvent.wait_for(lock, stopTimeout, [this] { return m_isStopDone; });
    }
    reportStop = true;
    opened = false;
    PlayerLog::info(logName, "$$##Player Index:{},stop WaitForSingleObject {}", index, m_player->GetPlayerStatus());
    PlayerLog::info(logName, "$$##Player Index:{},close  start {}", index, m_player->GetPlayerStatus());
    m_player->Close();
    PlayerLog::info(logName, "$$##Player Index:{},close  end {}", index, m_player->GetPlayerStatus());
    return isStopped;
}
