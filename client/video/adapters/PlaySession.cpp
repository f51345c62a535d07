/*
 * Carries one play, live or playback, from its start to its end. Callers change the shared state
 * and the listeners hear of it at once, while the player is handled by commands on one worker
 * queue. Commands sent through post() carry a generation, which hold() and beginAgain() raise, so
 * those of an earlier play drop out. A player's reports also carry the number of its target and
 * are ignored once it is released. Requests that take time run on a second queue and hand their
 * result back to the worker. A recording outlives a reconnect as a series of files.
 */
#include "PlaySession.h"

#include "video/adapters/DeviceFacts.h"

#include <Brannock/AbortableRequests.h>
#include <Tervain/Logger.h>

#include <QDeadlineTimer>
#include <QDir>
#include <QFile>
#include <QFileInfo>

using namespace std::chrono_literals;

namespace {

// Window 2 of the wall gives w2 for live and p2 for playback. Views off the wall are numbered s1,
// s2 and so on, in one count for both modes.
QString makeSessionTag(VIDEO_MODE mode, int windowIndex, bool isOnWall)
{
    static std::atomic<int> standAloneCount{0};
    if (!isOnWall)
        return QStringLiteral("s%1").arg(++standAloneCount);
    return (mode == VIDEO_MODE_LIVE ? QStringLiteral("w%1") : QStringLiteral("p%1")).arg(windowIndex);
}

} // namespace

PlaySession::PlaySession(VIDEO_MODE mode, int windowIndex, bool isOnWall, std::shared_ptr<ListenerList> listeners)
    : m_windowIndex(windowIndex)
    , m_listeners(std::move(listeners))
    , m_queue(mode == VIDEO_MODE_LIVE ? "video-live" : "video-playback")
    , m_requestQueue("video-requests")
    , m_mode(mode)
    , m_sessionTag(makeSessionTag(mode, windowIndex, isOnWall))
    , m_usage(mode, isOnWall)
{
}

PlayState PlaySession::state() const
{
    const std::lock_guard lock(m_stateMutex);
    return m_state;
}

void PlaySession::stop()
{
    hold({});
}

void PlaySession::close()
{
    stop();
    m_requestQueue.close([keptAlive = shared_from_this()] {});
    // The controllers go last because m_player may point to one of them. The session has to be
    // owned by a shared pointer, and this command holds it until the player is closed.
    m_queue.close([self = shared_from_this()] {
        self->closePlayer();
        self->releaseControllers();
    });
}

void PlaySession::hold(const QString &deviceId)
{
    PlayState fresh;
    if (!deviceId.isEmpty()) {
        const DeviceFacts device = deviceFacts(deviceId);
        fresh.deviceId = deviceId;
        fresh.deviceFamily = device.family;
        fresh.controls.timelineType = device.timelineType;
    }

    const auto lock = m_listeners->lockReports();
    const PlayState previous = state();
    // Raised before the state changes: a worker that reads the state and then finds itself not
    // superseded has read that of its own play.
    ++m_generation;
    fresh.windows = previous.windows;
    changeState([&](PlayState &state) { state = fresh; });
    if (!deviceId.isEmpty() && fresh.windows == PlayWindows())
        m_listeners->notify(&VideoPlayerListener::preparePlayWindows, int(m_mode), m_windowIndex);
    if (previous.isStarted()) {
        // Posted without a generation, since the player has to be closed even if another hold()
        // follows before the worker gets here.
        m_queue.post([this] { closePlayer(); });
        changeStatus(PLAY_STATUS_STOPPED);
    }
}

void PlaySession::begin(Command start)
{
    // Asked before the start is queued, so that windows set during this call are in the state when
    // the player's target is made.
    if (state().windows == PlayWindows())
        m_listeners->notify(&VideoPlayerListener::requestPlayWindows, int(m_mode), m_windowIndex);

    const auto lock = m_listeners->lockReports();
    const int generation = m_generation;
    changeStatus(PLAY_STATUS_LOADING);
    post(generation, std::move(start));
}

void PlaySession::beginAgain(Command start)
{
    const auto lock = m_listeners->lockReports();
    if (!state().isStarted())
        return;
    // Only the generation is raised, so device, windows and sound stay. No closing is queued
    // either: the start command has to release the old player itself.
    ++m_generation;
    begin(std::move(start));
}

void PlaySession::post(int generation, Command command, std::chrono::milliseconds delay)
{
    m_queue.post(
        [this, generation, command = std::move(command)] {
            // schedule(), requestAside() and makeTarget() read this, so what a command sets off
            // belongs to the same play as the command.
            m_workerGeneration = generation;
            const AbortableRequests requests([this] { return isSuperseded(); });
            if (!isSuperseded())
                command();
        },
        delay);
}

void PlaySession::request(Command command)
{
    // Read before the state: if a new play begins in between, the command carries the old
    // generation and is dropped instead of acting on the new play.
    const int generation = m_generation;
    if (state().isStarted())
        post(generation, std::move(command));
}

void PlaySession::schedule(Command command, std::chrono::milliseconds delay)
{
    post(m_workerGeneration, std::move(command), delay);
}

void PlaySession::requestAside(std::function<bool()> request, std::function<void(bool)> finish,
                               std::function<bool()> isUnwanted)
{
    requestAside(m_requestQueue, std::move(request), std::move(finish), std::move(isUnwanted));
}

void PlaySession::requestAside(CommandQueue &queue, std::function<bool()> request, std::function<void(bool)> finish,
                               std::function<bool()> isUnwanted)
{
    // Has to be called on the worker, whose generation is taken here. A request superseded before
    // it begins is skipped and gives false. One superseded after 300 ms is not aborted until the
    // full second is over.
    queue.post([=, generation = m_workerGeneration] {
        const auto isLate = [&] { return generation != m_generation || (isUnwanted && isUnwanted()); };
        // What has begun may change a setting of the camera, so it gets time to arrive there.
        const QDeadlineTimer shortestTime(1000);
        const AbortableRequests requests([&] { return shortestTime.hasExpired() && isLate(); });
        const bool result = !isLate() && request();
        if (finish)
            post(generation, [=] { finish(result); });
    });
}

void PlaySession::changeStatus(PLAY_STATUS_E status, const QVariant &value)
{
    const auto lock = m_listeners->lockReports();
    changeState([&](PlayState &state) {
        state.controls.playStatus = status;
        state.errorCode = status == PLAY_STATUS_FAILED ? value.toInt() : 0;
        state.isAwaitingUpload = false;
    });
    m_usage.record(state());
    m_listeners->notify(isLive() ? &VideoPlayerListener::updatePlayStatus : &VideoPlayerListener::updatePlaybackStatus,
                        status, value, m_windowIndex);
}

void PlaySession::publishStatus(PLAY_STATUS_E status, const QVariant &value)
{
    const auto lock = m_listeners->lockReports();
    const PlayState current = state();
    // The lock keeps hold() out between this check and the report. Unless an upload is awaited, a
    // repeated failure is news only with another code: 5 after 5 is dropped, 6 after 5 is
    // reported.
    const bool isNews = status != current.controls.playStatus || (value.isValid() && value != current.errorCode) ||
                        current.isAwaitingUpload;
    if (isSuperseded() || !isNews)
        return;
    if (status == PLAY_STATUS_FAILED) {
        Log::warn("PlaySession::publishStatus", "{} of device {} failed, code {}", m_sessionTag.toStdString(),
                  current.deviceId.toStdString(), value.toInt());
    }
    changeStatus(status, value);
}

PlayTarget PlaySession::makeTarget(PlayerFamily family)
{
    const PlayState current = state();
    PlayTarget target;
    target.deviceId = current.deviceId;
    target.deviceFamily = current.deviceFamily;
    target.windowIndex = m_windowIndex;
    target.window = family == PlayerFamily::Own ? current.windows.ownFamily : current.windows.secondFamily;
    target.sessionTag = m_sessionTag;
    // The number is raised here and read by the two reports below, so this one has to be made
    // first. A report only queues a command, and the number is compared on the worker.
    target.report = [this, generation = m_workerGeneration, number = ++m_targetNumber](PLAY_STATUS_E status, int code) {
        // Only the session itself decides that a play is stopped.
        if (status == PLAY_STATUS_STOPPED || status == PLAY_STATUS_STOPPING)
            return;
        post(generation, [this, number, status, code] {
            if (number == m_targetNumber)
                handlePlayerStatus(status, code);
        });
    };
    target.reportFrameSize = [this, generation = m_workerGeneration, number = m_targetNumber](QSize size) {
        post(generation, [this, number, size] {
            if (number != m_targetNumber || size == state().frameSize)
                return;
            publishState([&](PlayState &state) { state.frameSize = size; });
            publish(&VideoPlayerListener::updateFrameSize, size);
        });
    };
    target.reportSlowLine = [this, generation = m_workerGeneration, number = m_targetNumber] {
        post(generation, [this, number] {
            if (number == m_targetNumber)
                publish(&VideoPlayerListener::reportSlowLine);
        });
    };
    return target;
}

void PlaySession::closePlayer()
{
    endRecording();
    releasePlayer();
}

void PlaySession::releasePlayer()
{
    if (!m_player)
        return;
    // Closing the file and ending a talk both need the player, so they come before the pointer is
    // cleared. The number may go up after stop(), as reports made during it are merely queued and
    // compared later.
    interruptRecording();
    aboutToClosePlayer();
    std::exchange(m_player, nullptr)->stop();
    ++m_targetNumber;
}

void PlaySession::setPlayWindows(PlayWindows windows)
{
    const auto lock = m_listeners->lockReports();
    if (state().windows == windows)
        return;
    changeState([&](PlayState &state) { state.windows = windows; });
    // A player gets its window at its start, so a running one is restarted. A start that still
    // waits finds the new windows in the state.
    request([this] {
        if (m_player)
            restartPlayer();
    });
}

void PlaySession::setMute(bool mute)
{
    const auto lock = m_listeners->lockReports();
    const PlayState current = state();
    if (current.deviceId.isEmpty() || bool(current.controls.mute) == mute)
        return;
    changeState([&](PlayState &state) {
        state.controls.mute = mute;
        // Whoever turns the sound on wants to hear it, also after the slider was at 0.
        if (!mute && state.controls.volume == 0)
            state.controls.volume = PlayControlState().volume;
    });
    request([this] { applySound(); });
    m_listeners->notify(&VideoPlayerListener::updateMuteStatus, mute, int(m_mode), m_windowIndex);
}

void PlaySession::setVolume(int volume)
{
    const auto lock = m_listeners->lockReports();
    if (state().deviceId.isEmpty())
        return;
    // Stored before setMute(), which replaces a volume of 0 when it turns the sound on: moving the
    // slider from a muted 0 to 30 keeps the 30. Values outside the range are cut, so 130 becomes
    // 100.
    changeState([&](PlayState &state) { state.controls.volume = qBound(0, volume, 100); });
    setMute(volume <= 0);
    // setMute() returns early when the mute does not change, so the new volume is applied here as
    // well.
    request([this] { applySound(); });
}

void PlaySession::setInaudible(bool isInaudible)
{
    if (m_isInaudible.exchange(isInaudible) != isInaudible && !state().controls.mute)
        request([this] { applySound(); });
}

void PlaySession::applySound()
{
    const PlayControlState controls = state().controls;
    if (m_player && !isSuperseded())
        m_player->setVolume(controls.mute || m_isInaudible ? 0 : controls.volume);
}

void PlaySession::screenShot(const QString &file)
{
    request([this, file] {
        QDir().mkpath(QFileInfo(file).absolutePath());
        const QvStatus status = m_player ? m_player->screenShot(file) : PLAY_ERROR_GENERAL;
        m_listeners->notify(&VideoPlayerListener::updateScreenShot, file, status, m_windowIndex);
    });
}

void PlaySession::zoomPicture(float scale, QPoint centre)
{
    request([this, scale, centre] {
        if (m_player)
            m_player->zoomPicture(scale, centre);
    });
}

void PlaySession::dragPicture(QPoint from, QPoint to)
{
    request([this, from, to] {
        if (m_player)
            m_player->dragPicture(from, to);
    });
}

void PlaySession::startRecord()
{
    request([this] { beginRecording(); });
}

void PlaySession::stopRecord()
{
    if (!state().isStarted())
        return;
    // At once, so that the next click starts another recording.
    changeState([](PlayState &state) { state.controls.recording = false; });
    m_queue.post([this] { endRecording(); }); // also when the play is begun again meanwhile
}

void PlaySession::beginRecording()
{
    if (m_isRecording)
        return;
    // A new recording starts without a saved file or time, while resumeRecording() keeps both. If
    // no file can be opened, m_record stays empty and reportRecordTime() returns at once.
    m_savedRecord = {};
    m_recordedTime = {};
    const QvStatus status = openRecordFile();
    m_isRecording = status == 0;
    publishState([this](PlayState &state) { state.controls.recording = m_isRecording; });
    reportRecordStatus(true, status);
    reportRecordTime(m_record.video);
}

void PlaySession::resumeRecording()
{
    if (!m_isRecording || !m_record.video.isEmpty())
        return;
    if (openRecordFile() != 0)
        return endRecording(false);
    reportRecordTime(m_record.video);
}

void PlaySession::interruptRecording()
{
    // m_isRecording stays set when the file was closed well, which lets resumeRecording() go on in
    // a new one. With no file open this does nothing.
    if (!closeRecordFile())
        endRecording(false);
}

void PlaySession::endRecording(bool isWritten)
{
    if (!m_isRecording)
        return;
    isWritten &= closeRecordFile();
    m_isRecording = false;
    changeState([](PlayState &state) {
        state.controls.recording = false;
        state.recordSeconds = 0;
    });
    // After reconnects this is the file saved last, so of three pieces the third is opened. With
    // none saved the status is an error even if no writing failed.
    const RecordFiles saved = m_savedRecord;
    const QvStatus status = !isWritten ? recordNotWritten : saved.video.isEmpty() ? PLAY_ERROR_GENERAL : 0;
    reportRecordStatus(false, status);
    if (status == 0)
        m_listeners->notify(&VideoPlayerListener::openRecordFile, saved.video, saved.thumbnail, m_windowIndex);
}

QvStatus PlaySession::openRecordFile()
{
    const QDir folder(recordFolder());
    folder.mkpath(".");
    const QString stem = folder.filePath(captureFileStem(state().deviceId));
    const QvStatus status = m_player ? m_player->startRecord(stem + ".mp4") : PLAY_ERROR_GENERAL;
    if (status != 0)
        return m_player && m_player->hasRecordingFailed() ? recordNotWritten : status;
    m_record = {stem + ".mp4", m_player->screenShot(stem + ".jpg") == 0 ? stem + ".jpg" : QString()};
    m_recordTimer.start();
    return 0;
}

// False when the file could not be written.
bool PlaySession::closeRecordFile()
{
    if (m_record.video.isEmpty())
        return true;
    // Emptied, so that a waiting reportRecordTime() ends and a second call finds nothing to close.
    // Files of 40 and 25 seconds add up to 65, from which the next one counts on.
    const RecordFiles record = std::exchange(m_record, {});
    m_recordedTime += std::chrono::milliseconds(m_recordTimer.elapsed());
    m_player->stopRecord(); // refused by a player that has ended it already, as when it reconnects
    const bool isWritten = !m_player->hasRecordingFailed();
    if (isWritten && QFile::exists(record.video)) {
        m_savedRecord = record;
        return true;
    }
    QFile::remove(record.thumbnail);
    if (QFileInfo(record.video).size() == 0)
        QFile::remove(record.video);
    return isWritten;
}

void PlaySession::reportRecordStatus(bool start, QvStatus status)
{
    m_listeners->notify(isLive() ? &VideoPlayerListener::updateRecordStatus
                                 : &VideoPlayerListener::updatePlaybackRecordStatus,
                        QvBoolean(start), status, m_windowIndex);
}

void PlaySession::reportRecordTime(const QString &video)
{
    if (video.isEmpty() || video != m_record.video)
        return;
    if (m_player->hasRecordingFailed())
        return endRecording();
    const auto elapsed = m_recordedTime + std::chrono::milliseconds(m_recordTimer.elapsed());
    const int seconds = int(elapsed / 1s);
    publishState([&](PlayState &state) { state.recordSeconds = seconds; });
    publish(isLive() ? &VideoPlayerListener::updateRecordTimeSec : &VideoPlayerListener::updatePlaybackRecordTimeSec,
            seconds);
    // At 12.3 seconds the report says 12 and the next is due in 0.7 seconds, so the reports keep
    // to whole seconds and small delays do not add up.
    schedule([this, video] { reportRecordTime(video); }, 1s - elapsed % 1s);
}
