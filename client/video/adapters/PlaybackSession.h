#pragma once

#include "video/adapters/PlaySession.h"
#include "video/controllers/AbstractPlaybackController.h"
#include "video/controllers/PlayService.h"

#include <QDateTime>
#include <QDeadlineTimer>

#include <map>

// The playback of one window: loads the recorded sections of a day or of a clip, and plays one after another.
// Times are in milliseconds since the epoch.
class PlaybackSession : public PlaySession
{
public:
    PlaybackSession(int windowIndex, bool isOnWall, std::shared_ptr<ListenerList> listeners);

    void close() override;

    // With `isInstant` they play from `time`, otherwise from the first recording of its date.
    void start(const QString &deviceId, const QDateTime &time, bool isInstant);
    void seek(const QDateTime &time, bool isInstant);

    // Plays from `start` and never loads another period. `family` overrides the device's own.
    void startClip(const QString &deviceId, qint64 start, qint64 end, std::optional<PlayerFamily> family);

    void switchSource(VIEW_TIMELINE_TYPE_E source);
    void pause();
    void resume();
    void setSpeed(VIDEO_SPEED speed);
    void keepAlive();

    // Saves a period of what is being played. One save runs at a time, and it fails when the player is closed.
    void save(const QString &file, qint64 start, qint64 end);

    // Ends the play as if the last section were over; a seek starts it again. False when nothing is played.
    bool finish();

    int cloudStorageDays() const { return m_cloudStorageDays; }

    // In the cloud. True also when the period lies outside of what has been loaded, or had not been uploaded by then.
    bool mayHaveRecording(qint64 start, qint64 end) const;

private:
    struct Period
    {
        qint64 start = 0;
        qint64 end = 0;
        bool contains(qint64 time) const { return start <= time && time < end; }
    };

    struct Timeline
    {
        QString deviceId;
        Period period;
        std::vector<SPECIFIC_REGION> sections; // by start time
        qint64 completeUntil = 0;              // what is newer had perhaps not been uploaded when the list was loaded
        bool isOfCard = false;
    };

    struct Events
    {
        QString deviceId;
        Period period;
        std::vector<SPECIFIC_REGION> regions;
    };

    void handlePlayerStatus(PLAY_STATUS_E status, int code) override;
    void restartPlayer() override;
    void aboutToClosePlayer() override { endSave(false); }
    void releaseControllers() override { m_controllers.clear(); }

    AbstractPlaybackController *controller() const { return static_cast<AbstractPlaybackController *>(m_player); }

    // Of several seeks only the last is carried out. One that has begun ends early.
    Command latestOnly(Command seek);

    void prepare(std::optional<PlayerFamily> family, std::optional<Period> clip);
    void playAt(const QDateTime &time, bool isInstant);
    Period dayOf(QDate date) const; // on the device's clock
    void playDay(QDate date, std::optional<qint64> from);
    void playClip(qint64 from);
    bool isBeingUploaded(qint64 time) const;
    void awaitUpload(qint64 time, QDeadlineTimer limit, qint64 formerEnd = 0);
    void failUnlessUploaded(const Recordings &found, qint64 time);
    void setSource(VIEW_TIMELINE_TYPE_E source);
    Recordings loadRecordings(Period period);
    void takeRecordings(Recordings &found, Period period, qint64 completeUntil); // and prepares them for the bar
    void listNextDay(qint64 time);
    QvStatus loadCardSections(Period period, std::vector<SPECIFIC_REGION> &sections);
    std::vector<SPECIFIC_REGION> knownEvents(const QString &deviceId, Period period) const;
    bool showsOwnCard() const;
    void cancelEventSearch();
    void searchEvents(Period period, const std::vector<SPECIFIC_REGION> &sections); // `sections` of that period
    void requestStorageDays();
    void setTimeline(Timeline timeline);
    std::optional<SPECIFIC_REGION> sectionFrom(qint64 time) const;
    void playSection(SPECIFIC_REGION section, qint64 time);
    std::optional<SPECIFIC_REGION> adjoiningSection(qint64 end) const;
    bool playsAcrossSections() const;
    void prepareNextSection(qint64 time);
    void playNextSection();
    void fail(int code);
    void reportPosition(int playNumber);
    qint64 publishPosition();
    void endSave(bool isSuccess);

    std::atomic<int> m_seekNumber{0};
    std::atomic<int> m_searchNumber{0}; // of the events
    std::atomic<int> m_endedSearch{0};  // the number of the last one that has ended
    std::atomic<int> m_cloudStorageDays{-1};
    std::atomic<int> m_daysNumber{0}; // of the latest request for the stored days
    CommandQueue m_eventQueue;        // a search for events takes many requests

    mutable std::mutex m_timelineMutex; // guards m_timeline, which only the worker changes, and m_events
    Timeline m_timeline;
    Events m_events;

    // Worker only.
    std::map<PlayerFamily, std::unique_ptr<AbstractPlaybackController>> m_controllers;
    AbstractPlaybackController *m_chosen = nullptr; // for the held device; null when it has no player
    PlayerFamily m_family = PlayerFamily::Own;
    QString m_deviceId;
    std::optional<Period> m_clip;
    qint64 m_searchedDay = 0; // the start of the day whose events were searched last; 0 after a cancellation
    qint64 m_sectionEnd = 0;
    bool m_isNextPrepared = false;
    bool m_isNextDayRequested = false;
    bool m_isPaused = false;
    QDeadlineTimer m_pauseLimit; // how long the player can go on by itself
    int m_playNumber = 0;        // of the play or wait that goes on; what an earlier one has scheduled is dropped
    QString m_saveFile;          // empty while no save runs
};
