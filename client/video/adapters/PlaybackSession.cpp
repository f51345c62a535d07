#include "PlaybackSession.h"

#include "records/DeviceMgr.h"
#include "video/adapters/DeviceFacts.h"
#include "video/controllers/UploadDelay.h"

#include <Brannock/AbortableRequests.h>

#include <algorithm>
#include <tuple>

namespace {

constexpr qint64 minuteMs = 60 * 1000;
constexpr qint64 worthPlayingMs = 10'000;
constexpr qint64 clipPrecision = 1000;   // the times of alarms are cut to whole seconds
constexpr qint64 longestJoint = 2000;    // between files of one recording; their names have whole seconds
constexpr qint64 preparationMs = 30'000; // of the recording, so that a file can be opened in time at fourfold speed

QDateTime deviceTime(const QString &deviceId, qint64 time)
{
    return DeviceMgr::Instance()->GetDevice(deviceId)->clockTime(time);
}

QDate deviceDate(const QString &deviceId, qint64 time)
{
    return deviceTime(deviceId, time).date();
}

void sortByStart(std::vector<SPECIFIC_REGION> &regions)
{
    std::stable_sort(regions.begin(), regions.end(), [](auto &a, auto &b) { return a.startTime < b.startTime; });
}

bool overlapsAny(const std::vector<SPECIFIC_REGION> &sections, qint64 start, qint64 end)
{
    return std::any_of(sections.begin(), sections.end(),
                       [&](auto &section) { return section.startTime < end && start < section.endTime; });
}

bool isEarlier(const SPECIFIC_REGION &a, const SPECIFIC_REGION &b)
{
    return std::tie(a.startTime, a.type) < std::tie(b.startTime, b.type);
}

// Keeps the events of the previous search, since one that could not read all pages finds fewer.
std::vector<SPECIFIC_REGION> addKnownEvents(std::vector<SPECIFIC_REGION> found,
                                            const std::vector<SPECIFIC_REGION> &known)
{
    std::sort(found.begin(), found.end(), isEarlier);
    std::vector<SPECIFIC_REGION> all;
    std::set_union(found.begin(), found.end(), known.begin(), known.end(), std::back_inserter(all), isEarlier);
    return all;
}

void removeUnrecorded(std::vector<SPECIFIC_REGION> &events, const std::vector<SPECIFIC_REGION> &sections)
{
    const auto isUnrecorded = [&](auto &event) { return !overlapsAny(sections, event.startTime, event.endTime); };
    events.erase(std::remove_if(events.begin(), events.end(), isUnrecorded), events.end());
}

} // namespace

PlaybackSession::PlaybackSession(int windowIndex, bool isOnWall, std::shared_ptr<ListenerList> listeners)
    : PlaySession(VIDEO_MODE_PLAYBACK, windowIndex, isOnWall, std::move(listeners)), m_eventQueue("video-events")
{
}

void PlaybackSession::close()
{
    m_eventQueue.close([keptAlive = shared_from_this()] {});
    PlaySession::close();
}

void PlaybackSession::start(const QString &deviceId, const QDateTime &time, bool isInstant)
{
    const auto lock = m_listeners->lockReports();
    hold(deviceId);
    begin([this, time, isInstant] {
        prepare(std::nullopt, std::nullopt);
        playAt(time, isInstant);
    });
}

void PlaybackSession::startClip(const QString &deviceId, qint64 start, qint64 end, std::optional<PlayerFamily> family)
{
    const auto lock = m_listeners->lockReports();
    hold(deviceId);
    begin([this, start, end, family] {
        prepare(family, Period{start, end});
        playClip(start);
    });
}

void PlaybackSession::seek(const QDateTime &time, bool isInstant)
{
    request(latestOnly([this, time, isInstant] { playAt(time, isInstant); }));
}

PlaySession::Command PlaybackSession::latestOnly(Command seek)
{
    return [this, number = ++m_seekNumber, seek = std::move(seek)] {
        m_isReplaced = [this, number] { return number != m_seekNumber; };
        if (!isSuperseded())
            seek();
        m_isReplaced = nullptr;
    };
}

void PlaybackSession::switchSource(VIEW_TIMELINE_TYPE_E source)
{
    if (source != VIEW_TIMELINE_CLOUD && source != VIEW_TIMELINE_SD_CARD)
        return;
    request([this, source] {
        const PlayState current = state();
        const qint64 time = current.isRunning() && current.position > 0
                                ? current.position
                                : QDateTime::currentDateTime().addSecs(-lookBackSeconds).toMSecsSinceEpoch();
        storeTimelineType(m_deviceId, source);
        setSource(source);
        playDay(deviceDate(m_deviceId, time), time);
    });
}

void PlaybackSession::setSource(VIEW_TIMELINE_TYPE_E source)
{
    publishState([&](PlayState &state) { state.controls.timelineType = source; });
}

void PlaybackSession::prepare(std::optional<PlayerFamily> family, std::optional<Period> clip)
{
    m_deviceId = state().deviceId;
    m_clip = clip;
    m_chosen = nullptr;
    m_cloudStorageDays = -1;
    setTimeline({});

    playEnvironment().service->lookUpIfUnknown(m_deviceId);
    if (!clip)
        playEnvironment().service->readMissingDetails(m_deviceId); // before the day is computed
    const int deviceFamily = deviceFacts(m_deviceId).family;
    publishState([&](PlayState &state) { state.deviceFamily = deviceFamily; });
    if (!family)
        family = playerFamilyOf(deviceFamily);
    if (!family || m_deviceId.isEmpty())
        return;
    m_family = *family;
    auto &familyController = m_controllers[m_family];
    if (!familyController)
        familyController = playEnvironment().controllers->createPlaybackController(m_family);
    m_chosen = familyController.get();
}

void PlaybackSession::playAt(const QDateTime &time, bool isInstant)
{
    if (!isInstant)
        return playDay(time.date(), std::nullopt);
    // The second family's player opens a new stream, and a recording does not go on with another time.
    if (m_family == PlayerFamily::Second)
        endRecording();

    const qint64 instant = time.toMSecsSinceEpoch();
    const auto section = sectionFrom(instant);
    if (section && (m_clip || m_timeline.period.contains(instant))) {
        playSection(*section, instant);
        publish(&VideoPlayerListener::updateTimelineDate, std::max(instant, section->startTime));
    } else if (m_clip) {
        playClip(instant);
    } else {
        // Another day, or the end of today, where there may be new recordings by now.
        playDay(deviceDate(m_deviceId, instant), instant);
    }
}

PlaybackSession::Period PlaybackSession::dayOf(QDate date) const
{
    const QDateTime now = deviceTime(m_deviceId, QDateTime::currentMSecsSinceEpoch());
    return {startOfDay(now, date), startOfDay(now, date.addDays(1))};
}

void PlaybackSession::playDay(QDate date, std::optional<qint64> from)
{
    if (isSuperseded())
        return;
    ++m_playNumber;
    cancelEventSearch();
    m_listeners->notify(&VideoPlayerListener::getTimeSectionStart, m_windowIndex);
    closePlayer();
    publishStatus(PLAY_STATUS_LOADING);

    const Period day = dayOf(date);
    Recordings found = loadRecordings(day);
    const qint64 time = from.value_or(day.start);
    const auto section = sectionFrom(time);
    if (section) {
        playSection(*section, time);
        publish(&VideoPlayerListener::updateTimelineDate, std::max(time, section->startTime));
    }
    // A playback that has begun does not wait for the number, which only the calendar needs then.
    if (m_chosen && !section && !isSuperseded())
        m_cloudStorageDays = playEnvironment().service->cloudStorageDays(m_deviceId);

    // The controls stay disabled until the finish is reported, so it is reported even after a stop.
    if (isSuperseded())
        found = {};
    m_listeners->notify(&VideoPlayerListener::getTimeSectionFinish, found.sections, found.events, m_windowIndex);

    if (section) {
        // The finish moves the timeline to the day's first recording.
        publish(&VideoPlayerListener::updateTimeline, std::max(time, section->startTime));
    } else {
        failUnlessUploaded(found, from.value_or(0));
        const bool isEmptyDay = found.status == 0 && found.sections.empty();
        const qint64 position = isEmptyDay ? day.start + 5 * minuteMs : time; // a failed list can be asked for again
        publish(&VideoPlayerListener::updateTimelineDate, position);
    }
    if (found.status == 0 && !isSuperseded()) {
        searchEvents(day, found.sections);
        if (section)
            requestStorageDays();
    }
}

void PlaybackSession::playClip(qint64 from)
{
    ++m_playNumber;
    cancelEventSearch();
    publishStatus(PLAY_STATUS_LOADING);
    Recordings found = loadRecordings(*m_clip);
    auto section = sectionFrom(from);
    const auto isMissing = [&] { return !section || section->startTime >= from + clipPrecision; };

    // The source was chosen for the playback on the wall, and a clip's window cannot change it.
    QvStatus cardStatus = 0;
    if (isMissing() && state().usesCard() && !isSuperseded()) {
        cardStatus = found.status;
        closePlayer();
        setSource(VIEW_TIMELINE_CLOUD);
        found = loadRecordings(*m_clip);
        section = sectionFrom(from);
    }
    if (!isMissing())
        return playSection(*section, from);
    closePlayer(); // after a seek it still plays the former position

    if (state().deviceFamily == DEVICE_FACTORY_OWN) // for the others this always takes a request, or is not known
        m_cloudStorageDays = playEnvironment().service->cloudStorageDays(m_deviceId);
    if (cardStatus != 0 && !isBeingUploaded(from)) { // the card may have it, and is asked again by the next attempt
        setSource(VIEW_TIMELINE_SD_CARD);
        return fail(cardStatus);
    }
    failUnlessUploaded(found, from);
}

void PlaybackSession::failUnlessUploaded(const Recordings &found, qint64 time)
{
    if (found.status != 0)
        fail(found.status);
    else if (isBeingUploaded(time))
        awaitUpload(time, QDeadlineTimer(playEnvironment().uploadLimit));
    else
        fail(PLAY_ERROR_NO_RECORDING);
}

// For a time after the last recording.
bool PlaybackSession::isBeingUploaded(qint64 time) const
{
    const qint64 age = QDateTime::currentMSecsSinceEpoch() - time;
    return !state().usesCard() && m_cloudStorageDays != 0 && age < lookBackSeconds * 1000 &&
           qAbs(age) < longestUploadDelay().count();
}

// Plays from `time` once there is enough to watch, or once the recording has stopped growing.
void PlaybackSession::awaitUpload(qint64 time, QDeadlineTimer limit, qint64 formerEnd)
{
    publishState([&](PlayState &state) {
        state.isAwaitingUpload = true;
        state.position = time;
    });
    publish(&VideoPlayerListener::updatePlaybackStatus, PLAY_STATUS_LOADING, QVariant());
    schedule(
        [=, number = ++m_playNumber] {
            if (number != m_playNumber)
                return;
            const Recordings found =
                playEnvironment().service->loadCloudRecordings(m_deviceId, time, time + worthPlayingMs);
            qint64 end = time;
            bool hasStart = !m_clip; // a clip does not begin with a later section
            for (const SPECIFIC_REGION &section : found.sections) {
                end = std::max<qint64>(end, section.endTime);
                hasStart |= section.startTime < time + clipPrecision && section.endTime > time;
            }
            if (hasStart && end > time && (end >= time + worthPlayingMs || end == formerEnd))
                m_clip ? playClip(time) : playDay(deviceDate(m_deviceId, time), time);
            else if (limit.hasExpired())
                fail(PLAY_ERROR_NO_RECORDING);
            else
                awaitUpload(time, limit, end);
        },
        playEnvironment().uploadCheckInterval);
}

QvStatus PlaybackSession::loadCardSections(Period period, std::vector<SPECIFIC_REGION> &sections)
{
    // An offline camera would be waited for in vain, but its record may be old.
    if (!DeviceMgr::Instance()->GetDevice(m_deviceId)->isOnline() &&
        playEnvironment().service->refreshDevice(m_deviceId, false).status == PLAY_ERROR_OFFLINE)
        return PLAY_ERROR_OFFLINE;
    if (m_chosen->loadCardSections(makeTarget(m_family), period.start, period.end, sections) == 0)
        return 0;
    sections.clear();
    return PLAY_ERROR_RECORDINGS_UNAVAILABLE;
}

Recordings PlaybackSession::loadRecordings(Period period)
{
    const PlayState current = state();
    const qint64 completeUntil = QDateTime::currentMSecsSinceEpoch() - longestUploadDelay().count();
    Recordings found;
    if (!m_chosen)
        found.status = playerFamilyOf(current.deviceFamily) ? PLAY_ERROR_GENERAL : PLAY_ERROR_NO_DEVICE;
    else if (isSuperseded())
        found.status = PLAY_ERROR_GENERAL;
    else if (!current.usesCard())
        found = playEnvironment().service->loadCloudRecordings(m_deviceId, period.start, period.end);
    else
        found.status = loadCardSections(period, found.sections);
    takeRecordings(found, period, completeUntil);
    return found;
}

void PlaybackSession::takeRecordings(Recordings &found, Period period, qint64 completeUntil)
{
    const PlayState current = state();
    auto &sections = found.sections;
    sections.erase(std::remove_if(sections.begin(), sections.end(),
                                  [](const SPECIFIC_REGION &section) { return section.endTime <= section.startTime; }),
                   sections.end());
    sortByStart(sections);
    if (found.status == 0)
        found.events = knownEvents(m_deviceId, period);
    if (showsOwnCard())
        removeUnrecorded(found.events, sections);
    setTimeline(found.status == 0 ? Timeline{m_deviceId, period, sections, completeUntil, current.usesCard()}
                                  : Timeline());
    // The bar begins with the day, the first recording may have begun before. It ends with the present, though lists of
    // the second family have whole hours.
    const qint64 end = current.deviceFamily == DEVICE_FACTORY_JX ? QDateTime::currentMSecsSinceEpoch() : period.end;
    for (SPECIFIC_REGION &section : sections) {
        section.startTime = std::max(section.startTime, period.start);
        section.endTime = std::max(section.startTime, std::min<qint64>(section.endTime, end));
    }
}

// The section that plays has begun before midnight. It may go on for long, and the bar would show no recordings.
void PlaybackSession::listNextDay(qint64 time)
{
    const qint64 listEnd = m_timeline.period.end;
    if (m_clip || state().usesCard() || listEnd == 0 || time < listEnd || std::exchange(m_isNextDayRequested, true))
        return;
    const Period day = dayOf(deviceDate(m_deviceId, time));
    const qint64 completeUntil = QDateTime::currentMSecsSinceEpoch() - longestUploadDelay().count();
    const auto found = std::make_shared<Recordings>();
    requestAside(
        [=, deviceId = m_deviceId] {
            *found = playEnvironment().service->loadCloudRecordings(deviceId, day.start, day.end);
            return found->status == 0;
        },
        [=, playNumber = m_playNumber](bool isLoaded) {
            if (!isLoaded || playNumber != m_playNumber)
                return;
            m_isNextDayRequested = false;
            takeRecordings(*found, day, completeUntil);
            publish(&VideoPlayerListener::getTimeSectionFinish, found->sections, found->events);
            publish(&VideoPlayerListener::updateTimeline, state().position);
            searchEvents(day, found->sections);
        });
}

// The events already found for this day. They stay visible during another search.
std::vector<SPECIFIC_REGION> PlaybackSession::knownEvents(const QString &deviceId, Period period) const
{
    const std::lock_guard lock(m_timelineMutex);
    const bool areOfThisDay = m_events.deviceId == deviceId && m_events.period.start == period.start;
    return areOfThisDay ? m_events.regions : std::vector<SPECIFIC_REGION>();
}

// The bar shows the own families' events like recordings. These are the cloud's, and the card may lack them.
bool PlaybackSession::showsOwnCard() const
{
    return m_family == PlayerFamily::Own && state().usesCard();
}

void PlaybackSession::cancelEventSearch()
{
    ++m_searchNumber;
    m_searchedDay = 0;
}

// A running search for the same day is not restarted: near the present, the list of recordings is loaded every few
// seconds, and the search may take longer.
void PlaybackSession::searchEvents(Period period, const std::vector<SPECIFIC_REGION> &sections)
{
    if (m_searchedDay == period.start && m_endedSearch != m_searchNumber)
        return;
    m_searchedDay = period.start;
    m_eventQueue.post([=, isOwnCard = showsOwnCard(), deviceId = m_deviceId, number = ++m_searchNumber] {
        const auto isWanted = [&] { return number == m_searchNumber && state().deviceId == deviceId; };
        if (!isWanted())
            return;
        const AbortableRequests requests([&] { return !isWanted(); });
        Recordings found = playEnvironment().service->searchEvents(deviceId, period.start, period.end);
        found.events = addKnownEvents(std::move(found.events), knownEvents(deviceId, period));
        const auto lock = m_listeners->lockReports();
        if (!isWanted())
            return;
        {
            const std::lock_guard timelineLock(m_timelineMutex);
            m_events = {deviceId, period, found.events};
        }
        if (isOwnCard)
            removeUnrecorded(found.events, sections);
        m_endedSearch = number; // before the report, as the next list of recordings may replace it
        m_listeners->notify(&VideoPlayerListener::searchJxEventAllFinish, found.events, m_windowIndex);
        if (found.lacksEvents)
            m_listeners->notify(&VideoPlayerListener::reportMissingEvents, m_windowIndex);
    });
}

// After the events, which the operator sees.
void PlaybackSession::requestStorageDays()
{
    m_eventQueue.post([=, deviceId = m_deviceId, number = ++m_daysNumber] {
        const auto isWanted = [&] { return number == m_daysNumber && state().deviceId == deviceId; };
        if (!isWanted())
            return;
        const AbortableRequests requests([&] { return !isWanted(); });
        const int days = playEnvironment().service->cloudStorageDays(deviceId);
        if (isWanted())
            m_cloudStorageDays = days;
    });
}

void PlaybackSession::setTimeline(Timeline timeline)
{
    const std::lock_guard lock(m_timelineMutex);
    m_timeline = std::move(timeline);
}

bool PlaybackSession::mayHaveRecording(qint64 start, qint64 end) const
{
    const QString deviceId = state().deviceId;
    const std::lock_guard lock(m_timelineMutex);
    const qint64 listEnd = std::min(m_timeline.period.end, m_timeline.completeUntil);
    if (m_timeline.deviceId != deviceId || m_timeline.isOfCard || start < m_timeline.period.start || end > listEnd)
        return true;
    return overlapsAny(m_timeline.sections, start, end);
}

// The section that holds the time, or else the next one.
std::optional<SPECIFIC_REGION> PlaybackSession::sectionFrom(qint64 time) const
{
    for (const SPECIFIC_REGION &section : m_timeline.sections) {
        if (time < section.endTime)
            return section;
    }
    return std::nullopt;
}

std::optional<SPECIFIC_REGION> PlaybackSession::adjoiningSection(qint64 end) const
{
    const auto next = sectionFrom(end);
    return next && next->startTime <= end + longestJoint ? next : std::nullopt;
}

// Sections are files in some places. The own family's cloud sends a stream across them, and so does the second family's
// card.
bool PlaybackSession::playsAcrossSections() const
{
    const PlayState current = state();
    return current.usesCard() ? m_family == PlayerFamily::Second : current.deviceFamily == DEVICE_FACTORY_OWN;
}

void PlaybackSession::playSection(SPECIFIC_REGION section, qint64 time)
{
    while (const auto next = playsAcrossSections() ? adjoiningSection(section.endTime) : std::nullopt)
        section.endTime = next->endTime;

    const qint64 from = std::max(time, section.startTime);
    publishState([&](PlayState &state) { state.position = from; });
    publishStatus(PLAY_STATUS_LOADING);
    const VIEW_TIMELINE_TYPE_E source = state().controls.timelineType;
    PlayTarget target = makeTarget(m_family);
    target.reportNextSection = [this, playNumber = ++m_playNumber] {
        request([=] {
            const auto next = playNumber == m_playNumber ? adjoiningSection(m_sectionEnd) : std::nullopt;
            if (!next)
                return;
            m_sectionEnd = next->endTime;
            m_isNextPrepared = false;
        });
    };
    if (isSuperseded())
        return;

    publish(&VideoPlayerListener::updateTimeline, from); // also for a retry after a failure
    m_player = m_chosen;
    m_isPaused = false;
    m_sectionEnd = section.endTime;
    m_isNextPrepared = false;
    m_isNextDayRequested = false;
    if (const QvStatus status = m_chosen->play(target, source, section, from); status != 0)
        return fail(status);
    reportPosition(m_playNumber);
}

void PlaybackSession::prepareNextSection(qint64 time)
{
    if (m_isNextPrepared || time < m_sectionEnd - preparationMs)
        return;
    m_isNextPrepared = true;
    if (const auto next = adjoiningSection(m_sectionEnd))
        controller()->prepareNext(*next);
}

void PlaybackSession::playNextSection()
{
    auto next = sectionFrom(m_sectionEnd);
    // The list ends with its day, and with what had been uploaded when it was loaded.
    const Period period = m_clip ? *m_clip : dayOf(deviceDate(m_deviceId, m_sectionEnd + worthPlayingMs));
    if (!next && (period.end > m_timeline.completeUntil || period.start != m_timeline.period.start)) {
        const Recordings found = loadRecordings(period);
        if (found.status != 0)
            return fail(found.status);
        next = sectionFrom(m_sectionEnd);
        if (next) {
            publish(&VideoPlayerListener::getTimeSectionFinish, found.sections, found.events);
            if (!m_clip)
                searchEvents(period, found.sections); // the report has replaced them
        }
    }
    if (next)
        return playSection(*next, m_sectionEnd);
    publishStatus(PLAY_STATUS_FINISHED);
    closePlayer();
}

void PlaybackSession::restartPlayer()
{
    const qint64 position = state().position;
    releasePlayer();
    if (const auto section = sectionFrom(position))
        return playSection(*section, position);
    publishStatus(PLAY_STATUS_FINISHED);
    endRecording();
}

void PlaybackSession::handlePlayerStatus(PLAY_STATUS_E status, int code)
{
    const PlayControlState controls = state().controls;
    if (controls.playStatus == PLAY_STATUS_FINISHED)
        return;
    // Reports take a while, so these may be from before the pause.
    if (m_isPaused && (status == PLAY_STATUS_PLAYING || status == PLAY_STATUS_BUFFERING))
        return;
    switch (status) {
    case PLAY_STATUS_PLAYING:
        // The speed first, as the second family is silent at any but the normal one.
        if (controls.playStatus == PLAY_STATUS_LOADING && controls.speed != VIDEO_SPEED_NORMAL)
            controller()->setPlaybackSpeed(controls.speed);
        applySound();
        resumeRecording();
        return publishStatus(status);
    case PLAY_STATUS_FINISHED:
        interruptRecording(); // the player ends it with the stream; the next section's goes into a new file
        return playNextSection();
    case PLAY_STATUS_FAILED:
        return fail(code);
    default:
        return publishStatus(status);
    }
}

void PlaybackSession::fail(int code)
{
    // The next attempt loads the list again, which also renews a device token that has ended.
    if (code != PLAY_ERROR_NO_RECORDING)
        setTimeline({});
    publishStatus(PLAY_STATUS_FAILED, code);
    closePlayer();
}

bool PlaybackSession::finish()
{
    const auto lock = m_listeners->lockReports();
    if (!state().isStarted())
        return false;
    request([this] {
        ++m_playNumber;
        closePlayer();
    });
    changeStatus(PLAY_STATUS_FINISHED);
    return true;
}

void PlaybackSession::reportPosition(int playNumber)
{
    if (playNumber != m_playNumber || !m_player)
        return;
    const qint64 time = state().controls.playStatus == PLAY_STATUS_PLAYING ? publishPosition() : 0;
    if (time > 0) {
        listNextDay(time);
        prepareNextSection(time);
    }
    schedule([this, playNumber] { reportPosition(playNumber); }, playEnvironment().positionInterval);
}

// Returns 0 when the player has no time yet.
qint64 PlaybackSession::publishPosition()
{
    const qint64 time = controller()->currentTime();
    if (time > 0) {
        publishState([&](PlayState &state) { state.position = time; });
        publish(&VideoPlayerListener::updateTimeline, time);
    }
    return time;
}

// After a refusal the former status is reported again, so that the controls fall back.
void PlaybackSession::pause()
{
    request([this] {
        if (!m_player || !state().isRunning() || !controller()->pause())
            return publish(&VideoPlayerListener::updatePlaybackStatus, state().controls.playStatus, QVariant());
        m_isPaused = true;
        const bool isLimited = state().usesCard() && m_family == PlayerFamily::Own;
        m_pauseLimit =
            isLimited ? QDeadlineTimer(playEnvironment().longestCardPause) : QDeadlineTimer(QDeadlineTimer::Forever);
        if (m_family == PlayerFamily::Own)
            publishPosition(); // that of the picture which stays
        publishStatus(PLAY_STATUS_PAUSED);
    });
}

void PlaybackSession::resume()
{
    request([this] {
        const PlayState current = state();
        if (!m_player || current.controls.playStatus != PLAY_STATUS_PAUSED)
            return;
        if (m_family == PlayerFamily::Second && current.usesCard())
            interruptRecording(); // the card resumes with a new stream
        if (m_pauseLimit.hasExpired())
            return playAt(QDateTime::fromMSecsSinceEpoch(current.position), true);
        m_isPaused = false;
        if (controller()->resume())
            return publishStatus(PLAY_STATUS_PLAYING);
        m_isPaused = true;
        publish(&VideoPlayerListener::updatePlaybackStatus, PLAY_STATUS_PAUSED, QVariant());
    });
}

// The speed that holds is reported, so that the controls fall back when the player refuses.
void PlaybackSession::setSpeed(VIDEO_SPEED speed)
{
    request([this, speed] {
        if (g_videoSpeedFactors.count(speed) && (!m_player || controller()->setPlaybackSpeed(speed)))
            publishState([&](PlayState &state) { state.controls.speed = speed; });
        publish(&VideoPlayerListener::updatePlaybackSpeed, state().controls.speed);
    });
}

void PlaybackSession::keepAlive()
{
    request([this] {
        if (auto keepAlive = m_player ? controller()->keepAliveRequest() : nullptr)
            requestAside(std::move(keepAlive));
    });
}
