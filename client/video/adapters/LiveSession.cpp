/*
 * Plays one camera live in one window and tries again after failures. Calls from outside change
 * the shared state and queue commands for the worker, where restartPlayer() gets an address from
 * fetchSource() and starts the controller of the camera's family. What that player reports arrives
 * in handlePlayerStatus(), and fail() chooses between closing, waiting and another try. An address
 * taken from earlier knowledge is checked by checkSource() on a queue of its own while the picture
 * loads. Talk and PTZ moves need the player, so they are ended before it is released.
 */
#include "LiveSession.h"

#include "globals/PlayerStatus.h"
#include "records/DeviceFactoryType.h"
#include "records/JxDeviceAbilitySet.h"
#include "restmgr/JxHttpData.h"
#include "video/adapters/DeviceFacts.h"
#include "video/controllers/PlayEnvironment.h"

#include <Brannock/AbortableRequests.h>

#include <QDeadlineTimer>

namespace {

// Counts the short retries. Ordinary failures 1 to 3 in a row each schedule one, the fourth finds
// the count at 3 and waits for the longer outage delay.
constexpr int maxRetries = 3;
constexpr int refreshLifetimeMs = 10000; // live addresses expire
constexpr int longestTalkDelayMs = 5000; // nobody expects the microphone to be opened later
constexpr std::chrono::seconds talkCheckInterval(1);

bool isUnsupportedFormat(int code)
{
    const auto failure = code > PLAY_ERROR_ENGINE_BASE ? playFailure(code - PLAY_ERROR_ENGINE_BASE) : std::nullopt;
    return failure && failure->needsStop;
}

// Also true while the camera's abilities are not known.
bool mayHaveBattery(const QString &deviceId)
{
    JxHttpData *const session = JxHttpData::Instance();
    const QMutexLocker lock(&session->m_mutex);
    const auto abilities = session->m_deviceAbilities.value(deviceId);
    return !abilities || abilities->battery;
}

// Some of the second family's cameras sleep to save their batteries, which every try would use up.
bool isWorthRetrying(int code, const PlayState &state)
{
    const bool savesBattery = code == PLAY_ERROR_ASLEEP && deviceFacts(state.deviceId).family == DEVICE_FACTORY_JX &&
                              mayHaveBattery(state.deviceId);
    return code != PLAY_ERROR_NO_DEVICE && !savesBattery && !isUnsupportedFormat(code);
}

// A camera that is switched off may have a schedule.
bool isAway(int code)
{
    return code == PLAY_ERROR_OFFLINE || code == PLAY_ERROR_ASLEEP;
}

} // namespace

LiveSession::LiveSession(int windowIndex, bool isOnWall, std::shared_ptr<ListenerList> listeners)
    : PlaySession(VIDEO_MODE_LIVE, windowIndex, isOnWall, std::move(listeners))
{
}

void LiveSession::refresh(const QString &deviceId, bool skipQuery)
{
    // The number is raised in the caller's thread and compared on the worker. After three quick
    // calls, commands 1 and 2 return if they have not begun, and one that is already asking sees
    // its abort condition turn true.
    m_queue.post([this, deviceId, skipQuery, number = ++m_refreshNumber] {
        if (number != m_refreshNumber)
            return;
        const AbortableRequests requests([=] { return number != m_refreshNumber; });
        m_refreshed = {deviceId, playEnvironment().service->refreshDevice(deviceId, skipQuery), {}};
        m_refreshed->age.start();
    });
}

void LiveSession::start(const QString &deviceId)
{
    const auto lock = m_listeners->lockReports();
    const PlayState current = state();
    if (current.isStarted() || current.deviceId != deviceId)
        hold(deviceId);
    begin([this] {
        m_retryCount = 0;
        restartPlayer();
    });
}

void LiveSession::close()
{
    m_checkQueue.close([keptAlive = shared_from_this()] {});
    PlaySession::close();
}

LiveSource LiveSession::fetchSource(const QString &deviceId)
{
    // Taken out whatever device it is for, so a result serves one start at most. One that is 9
    // seconds old is used, one of 11 seconds is dropped.
    const auto refreshed = std::exchange(m_refreshed, std::nullopt);
    if (deviceId.isEmpty())
        return {PLAY_ERROR_NO_DEVICE, {}};
    if (refreshed && refreshed->deviceId == deviceId && !refreshed->age.hasExpired(refreshLifetimeMs))
        return refreshed->source;
    PlayService &service = *playEnvironment().service;
    // After a failure the known source is passed over, as it may have caused it. A playing picture
    // lifts this again.
    const auto known = deviceId == m_doubtfulDevice ? std::nullopt : service.knownSource(deviceId);
    return known ? *known : service.refreshDevice(deviceId, false);
}

void LiveSession::checkSource(const QString &deviceId)
{
    const auto source = std::make_shared<LiveSource>();
    const auto refresh = [=] {
        *source = playEnvironment().service->refreshDevice(deviceId, false);
        return source->isFromService;
    };
    requestAside(m_checkQueue, refresh, [=, qualityNumber = m_qualityNumber.load()](bool isFromService) {
        const VIDEO_QUALITY shown = state().controls.quality;
        if (isFromService && source->status != 0) {
            // The picture may be running on the old address. fail() leaves a player on while a
            // short retry waits, so it is released first.
            releasePlayer();
            fail(source->status);
        } else if (qualityNumber != m_qualityNumber) { // the operator has changed it meanwhile
            storeVideoQuality(deviceId, shown);
        } else if (isFromService && source->quality != shown) {
            publishState([&](PlayState &state) { state.controls.quality = source->quality; });
            // Reported directly, as publishStatus() would drop a status that is already shown.
            publish(&VideoPlayerListener::updatePlayStatus, state().controls.playStatus, QVariant());
        }
    });
}

void LiveSession::restartPlayer()
{
    m_retry.reset();
    releasePlayer();
    // Read before the check: hold() raises the generation first and changes the state after it, so
    // an id that passes the check belongs to this play.
    const QString deviceId = state().deviceId;
    if (isSuperseded())
        return;
    publishStatus(PLAY_STATUS_LOADING);

    const LiveSource source = fetchSource(deviceId);
    if (isSuperseded())
        return;
    if (source.status != 0)
        return fail(source.status);

    const int deviceFamily = deviceFacts(deviceId).family;
    const auto family = playerFamilyOf(deviceFamily);
    if (!family)
        return fail(PLAY_ERROR_NO_DEVICE);
    // A controller is made at the first play of its family and then reused. If making it fails,
    // the entry stays empty and the next start asks again.
    auto &familyController = m_controllers[*family];
    if (!familyController)
        familyController = playEnvironment().controllers->createPreviewController(*family);
    if (!familyController)
        return fail(PLAY_ERROR_GENERAL);

    storePlayStartTime(deviceId);
    publishState([&](PlayState &state) {
        state.deviceFamily = deviceFamily;
        state.controls.quality = source.quality;
    });
    const PlayTarget target = makeTarget(*family);
    if (isSuperseded())
        return;
    // Set before the start, because controller() reads it and releasePlayer() does nothing without
    // it, so a failed start could not be stopped.
    m_player = familyController.get();
    if (const QvStatus status = controller()->startPreview(target, source.url); status != 0) {
        releasePlayer();
        return fail(status);
    }
    publishState([qualities = controller()->supportedQualities()](PlayState &state) { state.qualities = qualities; });
    if (!source.isFromService)
        checkSource(deviceId);
}

void LiveSession::handlePlayerStatus(PLAY_STATUS_E status, int code)
{
    switch (status) {
    case PLAY_STATUS_PLAYING:
        // A picture closes the series of failures: the next one counts from 1 again, and a retry
        // scheduled while the player recovered by itself becomes void.
        m_retryCount = 0;
        m_retry.reset();
        m_doubtfulDevice.clear();
        storeOnline(state().deviceId); // family 2 is not asked for its state before the start
        applySound();
        resumeRecording();
        return publishStatus(status);
    case PLAY_STATUS_RETRYING:
        interruptRecording();
        breakOffTalk(talkDisconnected); // nobody expects the microphone to open again with the next connection
        return publishStatus(status, code);
    case PLAY_STATUS_FAILED:
        return fail(code);
    case PLAY_STATUS_FINISHED: // a live stream has no regular end
        return fail(noVideoData);
    default:
        return publishStatus(status);
    }
}

// The player is left running where it may recover by itself.
void LiveSession::fail(int code)
{
    m_doubtfulDevice = state().deviceId;
    interruptRecording();
    breakOffTalk(talkDisconnected);
    publishStatus(PLAY_STATUS_FAILED, code);
    const PlayEnvironment &environment = playEnvironment();
    if (!isWorthRetrying(code, state())) {
        m_retry.reset();
        closePlayer();
    } else if (isAway(code) || (!m_retry && m_retryCount == maxRetries)) {
        // A camera that is away and worth retrying comes here at its first failure, others at the
        // fourth in a row. The next attempt asks the service before it starts a player.
        releasePlayer();
        retryAfter(environment.outageRetryDelay, [this] { restartIfBack(); });
    } else if (!m_retry) {
        // A failure reported while a retry already waits is not counted, so repeated reports of
        // one broken connection use up one try.
        ++m_retryCount;
        retryAfter(environment.retryDelay, [this] { restartPlayer(); });
    }
}

void LiveSession::retryAfter(std::chrono::milliseconds delay, Command retry)
{
    // m_retry names the one retry that still counts. A newer retry or a reset makes an older one
    // return without effect.
    m_retry = ++m_retryNumber;
    schedule(
        [this, number = m_retry, retry = std::move(retry)] {
            if (number == m_retry)
                retry();
        },
        delay);
}

// The window goes on showing the failure until the camera can be played again.
void LiveSession::restartIfBack()
{
    // Cleared first, as fail() schedules nothing for an ordinary failure while a retry seems to
    // wait, and the tries would end here.
    m_retry.reset();
    const QString deviceId = state().deviceId;
    const LiveSource source = playEnvironment().service->refreshDevice(deviceId, false);
    if (isSuperseded())
        return;
    if (source.status != 0)
        return fail(source.status);
    m_refreshed = {deviceId, source, {}};
    m_refreshed->age.start();
    restartPlayer();
}

void LiveSession::stopTalkAndPtz()
{
    endPtzMove();
    endTalk();
}

void LiveSession::keepAlive()
{
    const PlayState current = state();
    if (current.deviceFamily != DEVICE_FACTORY_JX || !current.isRunning() || !deviceFacts(current.deviceId).isAwake)
        return;
    // requestAside() takes the generation of the running command, so it has to be called on the
    // worker. The request itself then runs on the other queue.
    request([this, deviceId = current.deviceId] {
        requestAside([deviceId] { return playEnvironment().service->keepLiveAddress(deviceId), true; });
    });
}

void LiveSession::startAgainAfterFailures()
{
    request([this] {
        const PlayState current = state();
        // The exchange stands first so that the count is reset in either case. After 1 or 2
        // ordinary failures the waiting short retry stays, and the view merely gets its full
        // number of tries back.
        const bool isWaitingLong = std::exchange(m_retryCount, 0) == maxRetries || isAway(current.errorCode);
        if (isWaitingLong && current.controls.playStatus == PLAY_STATUS_FAILED &&
            isWorthRetrying(current.errorCode, current))
            restartIfBack();
    });
}

void LiveSession::startAgain()
{
    // The new generation may drop the command queued here. releasePlayer() then ends the talk,
    // while the state shows the end at once.
    setTalk(false); // it ends with the player
    beginAgain([this] {
        m_retryCount = 0;
        restartPlayer();
    });
}

void LiveSession::withController(std::function<void(AbstractPreviewController &)> command)
{
    request([this, command = std::move(command)] {
        if (m_player)
            command(*controller());
    });
}

void LiveSession::setTalk(bool start)
{
    if (changeTalkState(start) || start)
        request([this, limit = QDeadlineTimer(longestTalkDelayMs)] {
            // The latest wish counts: after a quick start and end both commands read that no talk
            // is wanted, and the microphone stays closed.
            const PlayControlState wanted = state().controls; // by now
            switchTalk(wanted.talking || wanted.startingTalk, limit.hasExpired());
        });
}

// An end shows at once, so that the next click starts a new talk. Returns whether there was one.
bool LiveSession::changeTalkState(bool start)
{
    bool wasWanted = false;
    changeState([&](PlayState &state) {
        PlayControlState &controls = state.controls;
        wasWanted = controls.talking || controls.startingTalk;
        controls.startingTalk = start && !controls.talking && state.isStarted();
        controls.talking &= start;
    });
    return wasWanted;
}

void LiveSession::switchTalk(bool start, bool isLate)
{
    QvStatus status = 0;
    // An end is carried out however late it comes, a late start is refused with an error. If the
    // talk already is as wanted, the player is not called and the status stays 0.
    if (start != m_isTalking)
        status = m_player && !(start && isLate) ? controller()->setTalk(start) : PLAY_ERROR_GENERAL;
    m_isTalking = start && status == 0;
    publishState([=](PlayState &state) {
        PlayControlState &controls = state.controls;
        // Has to read startingTalk before the next line clears it. If the operator has ended the
        // talk during the switch, both flags are false and talking stays off until the queued end
        // runs.
        controls.talking = m_isTalking && (controls.talking || controls.startingTalk);
        controls.startingTalk &= !start; // another start may wait behind an end
    });
    m_listeners->notify(&VideoPlayerListener::updateTalkState, start, status, m_windowIndex);
    if (m_isTalking)
        watchTalk(++m_talkNumber);
}

void LiveSession::endTalk()
{
    if (m_isTalking)
        switchTalk(false);
}

void LiveSession::breakOffTalk(QvStatus reason)
{
    if (!m_isTalking)
        return;
    // The listeners get two reports: the end from switchTalk(), then a start that failed with the
    // reason.
    switchTalk(false);
    m_listeners->notify(&VideoPlayerListener::updateTalkState, true, reason, m_windowIndex);
}

void LiveSession::watchTalk(int talkNumber)
{
    // Each check schedules the next. A later talk raises the number, so the chain of the former
    // one ends instead of running beside it.
    const auto check = [this, talkNumber] {
        if (!m_isTalking || talkNumber != m_talkNumber)
            return;
        const QvStatus failure = controller()->talkFailure();
        if (failure == 0)
            return watchTalk(talkNumber);
        breakOffTalk(failure);
    };
    schedule(check, talkCheckInterval);
}

void LiveSession::changePtz(PTZ_DIRECTION direction, bool pressed, bool isShortClick)
{
    withController([this, direction, pressed, isShortClick](AbstractPreviewController &controller) {
        // The second family can only stop a named direction, and the pad may be released in its middle.
        if (direction == PTZ_NONE && m_ptzDirection != PTZ_NONE)
            return endPtzMove();
        m_ptzDirection = pressed && !isShortClick ? direction : PTZ_NONE; // a click is a single step
        controller.changePtz(direction, pressed, isShortClick);
    });
}

void LiveSession::endInteraction()
{
    changeTalkState(false);
    withController([this](AbstractPreviewController &) { stopTalkAndPtz(); });
}

void LiveSession::endPtzMove()
{
    // A direction is kept only while there is a player, since releasePlayer() ends the move first.
    // So controller() is not null here.
    if (m_ptzDirection != PTZ_NONE)
        controller()->changePtz(std::exchange(m_ptzDirection, PTZ_NONE), false, false);
}

void LiveSession::setVideoQuality(VIDEO_QUALITY quality)
{
    request([this, quality, deviceId = state().deviceId, number = ++m_qualityNumber] {
        const auto isReplaced = [this, number] { return number != m_qualityNumber; };
        // A change that succeeded is stored and reported even when a newer one waits, since it has
        // taken effect by then. A replaced one that failed or never began ends quietly.
        const auto finish = [=](bool success) {
            if (success) {
                if (m_player)
                    controller()->qualityChanged();
                storeVideoQuality(deviceId, quality);
                publishState([&](PlayState &state) { state.controls.quality = quality; });
            }
            if (success || !isReplaced())
                publish(&VideoPlayerListener::updateVideoQuality, quality, success);
        };
        if (m_player)
            requestAside(controller()->qualityRequest(quality), finish, isReplaced);
        else
            finish(false);
    });
}
