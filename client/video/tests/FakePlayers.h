/*
 * Replaces the players and the cloud service by one object that tests can script and question.
 * Tests set the public values, start something through the real adapters and then read calls() or
 * send reports through target(). The nested players hold a reference to this object and pass their
 * calls to note(), which writes them down and then blocks if hangAt() asks for it. The log, the
 * started targets and the text to hang at share one mutex, while the scripted values are guarded
 * one by one.
 */
#pragma once

#include <records/DeviceMgr.h>
#include <video/controllers/PlayEnvironment.h>

#include <QFile>
#include <QMap>
#include <QStringList>

#include <condition_variable>
#include <mutex>

// Stands in for both players and the cloud service. It writes down what it is asked, as in "w0 start cam", and
// reports a picture at once unless told otherwise. Any thread may use it.
class FakePlayers : public PlayControllerFactory, public PlayService
{
public:
    // Both roles go to the same object, so the calls of players and service end up in one log in
    // the order in which they came.
    static std::shared_ptr<FakePlayers> install()
    {
        auto players = std::make_shared<FakePlayers>();
        playEnvironment().controllers = players;
        playEnvironment().service = players;
        return players;
    }

    // Without a name the id serves as one. The device counts as online, so a test of an offline
    // device has to reset that afterwards.
    static void addDevice(const QString &id, int family = 0, const QString &name = {})
    {
        const auto device = DeviceMgr::Instance()->GetDevice(id);
        device->setType(family);
        device->setDeviceName((name.isEmpty() ? id : name).toUtf8());
        device->onlineStatus = 1;
    }

    SharedValue<QMap<QString, int>> refreshResults;      // by device; 0 when missing
    SharedValue<QMap<QString, VIDEO_QUALITY>> qualities; // by device; HD when missing
    SharedValue<QStringList> knownDevices;               // they start before they are refreshed
    std::atomic<bool> isServiceSilent{false};
    SharedValue<QStringList> silentDevices; // their players report nothing by themselves
    SharedValue<std::vector<SPECIFIC_REGION>> cloudSections, cardSections, events;
    std::atomic<qint64> position{0};
    std::atomic<int> cloudDays{7};
    std::atomic<bool> isDiskFull{false};
    std::atomic<bool> canSave{false};      // a period of a playback; it never ends by itself
    std::atomic<bool> refusesPause{false}; // and to go on after one
    std::atomic<bool> refusesQuality{false};
    std::atomic<QvStatus> talkStatus{0};
    std::atomic<QvStatus> talkFailure{0};            // after it has started
    std::atomic<QvStatus> listStatus{0};             // of the lists of recordings in the cloud
    std::atomic<QvStatus> cardListStatus{0};         // of those on the memory card
    std::atomic<QvStatus> playStatus{0};             // of the start of a playback
    std::function<void(const PlayTarget &)> onStart; // set before the first play

    // Returns a copy of the entries that contain the text anywhere, in order; an empty text
    // matches them all. "stop" therefore finds the stops of all windows, "w0 stop" those of one.
    QStringList calls(const QString &containing = {}) const
    {
        const std::lock_guard lock(m_mutex);
        return m_calls.filter(containing);
    }

    // Reports as the player that was last started with that session tag.
    void report(const QString &tag, PLAY_STATUS_E status, int code = 0) const { target(tag).report(status, code); }

    // An unknown tag yields a default target. A copy taken before another start still refers to
    // the earlier one, which lets a test send a late report.
    PlayTarget target(const QString &tag) const
    {
        const std::lock_guard lock(m_mutex);
        return m_targets.value(tag);
    }

    // Calls that contain the text hang until it is changed.
    void hangAt(const QString &call)
    {
        // Waiting calls check the new text when they are woken. An empty one releases them all,
        // and another one releases those that don't contain it.
        const std::lock_guard lock(m_mutex);
        m_hangingCall = call;
        m_released.notify_all();
    }

    std::unique_ptr<AbstractPreviewController> createPreviewController(PlayerFamily) override
    {
        return std::make_unique<Preview>(*this);
    }

    std::unique_ptr<AbstractPlaybackController> createPlaybackController(PlayerFamily) override
    {
        return std::make_unique<Playback>(*this);
    }

    bool lookUpIfUnknown(const QString &) override { return true; }
    void readMissingDetails(const QString &) override {}

    LiveSource refreshDevice(const QString &id, bool) override
    {
        // Noted before the results are read, so a test can hold the call here, change the results
        // and then let it go on with the new ones.
        note("refresh " + id);
        return {refreshResults.get().value(id), {}, qualities.get().value(id, VIDEO_QUALITY_HD), !isServiceSilent};
    }

    std::optional<LiveSource> knownSource(const QString &id) override
    {
        // Says HD whatever `qualities` contains, so a test can tell this first guess from the
        // refreshed answer.
        return knownDevices.get().contains(id) ? std::optional(LiveSource{0, {}, VIDEO_QUALITY_HD, false})
                                               : std::nullopt;
    }

    Recordings loadCloudRecordings(const QString &id, qint64 start, qint64 end) override
    {
        note(QString("load %1 %2").arg(id).arg(start));
        return {listStatus, within(cloudSections, start, end), {}};
    }

    Recordings searchEvents(const QString &id, qint64, qint64) override
    {
        note("events " + id);
        return {0, {}, events};
    }

    void keepLiveAddress(const QString &id) override { note("keep " + id); }
    int cloudStorageDays(const QString &) override
    {
        // Can hang at "days" but leaves no entry in the log.
        std::unique_lock lock(m_mutex);
        hang(lock, "days");
        return cloudDays;
    }

private:
    static std::vector<SPECIFIC_REGION> within(const std::vector<SPECIFIC_REGION> &regions, qint64 start, qint64 end)
    {
        std::vector<SPECIFIC_REGION> found;
        // Takes regions that overlap the period, not just those inside it. Touching ends don't
        // count: a region from 10 to 20 is found for 15 to 30, but not for 20 to 30, as 20 < 20
        // fails.
        std::copy_if(regions.begin(), regions.end(), std::back_inserter(found),
                     [&](auto &region) { return region.startTime < end && start < region.endTime; });
        return found;
    }

    void note(const QString &call)
    {
        // The entry is added before the wait, so a test can see that a call has begun while it
        // still hangs.
        std::unique_lock lock(m_mutex);
        m_calls << call;
        hang(lock, call);
    }

    void hang(std::unique_lock<std::mutex> &lock, const QString &call)
    {
        // The wait gives up the mutex, so other calls can still be noted and hangAt() can get in
        // to end it.
        m_released.wait(lock, [&] { return m_hangingCall.isEmpty() || !call.contains(m_hangingCall); });
    }

    // Implements what the live and the playback interfaces have in common; the base class decides
    // which of them it fulfils.
    template <class Base>
    struct Player : Base
    {
        explicit Player(FakePlayers &players) : players(players) {}

        void stop() override { note("stop"); }
        void setVolume(int volume) override { note(QString("volume %1").arg(volume)); }
        // Creates a real but empty file, since some tests look for it on the disk. The result is
        // that of the write, as the comma drops the one of the note.
        QvStatus startRecord(const QString &file) override { return note("record"), write(file); }
        QvStatus stopRecord() override { return note("end recording"); }
        bool hasRecordingFailed() const override { return players.isDiskFull; }
        QvStatus screenShot(const QString &file) override { return write(file); }
        void zoomPicture(float scale, QPoint) override { note(QString("zoom %1").arg(scale)); }

        static QvStatus write(const QString &file) { return QFile(file).open(QIODevice::WriteOnly) ? 0 : -1; }
        // Puts the session tag in front, as in "w0 stop", and returns 0 so that callers can report
        // success in one expression.
        QvStatus note(const QString &call) { return players.note(tag + ' ' + call), 0; }

        QvStatus start(const PlayTarget &target, const QString &call)
        {
            // Set first, as note() uses it for the prefix.
            tag = target.sessionTag;
            {
                // Stored before the call is noted, so whoever sees the call in the log can already
                // fetch its target. The lock has to end with this block, because note() takes the
                // same mutex, which is not recursive.
                const std::lock_guard lock(players.m_mutex);
                players.m_targets[tag] = target;
            }
            note(call);
            if (players.silentDevices.get().contains(target.deviceId))
                return 0;
            if (players.onStart)
                players.onStart(target);
            // Reported before the start has returned, so the caller must cope with a status that
            // arrives that early.
            target.report(PLAY_STATUS_PLAYING, 0);
            return 0;
        }

        FakePlayers &players;
        QString tag;
    };

    struct Preview : Player<AbstractPreviewController>
    {
        using Player::Player;

        QvStatus startPreview(const PlayTarget &target, const QString &) override
        {
            return start(target, "start " + target.deviceId);
        }
        void changePtz(PTZ_DIRECTION direction, bool pressed, bool) override
        {
            note(QString("ptz %1 %2").arg(direction).arg(pressed ? "go" : "halt"));
        }
        QvStatus setTalk(bool start) override
        {
            note(start ? "talk on" : "talk off");
            return start ? players.talkStatus.load() : 0;
        }
        QvStatus talkFailure() const override { return players.talkFailure; }
        QList<VIDEO_QUALITY> supportedQualities() const override
        {
            // LD is missing, which lets a test remember a quality that the camera doesn't offer.
            return {VIDEO_QUALITY_SD, VIDEO_QUALITY_HD, VIDEO_QUALITY_UC};
        }
        std::function<bool()> qualityRequest(VIDEO_QUALITY quality) const override
        {
            // Captures the tag's text and the shared object but not this player, so the request
            // may still run when the player is gone.
            return [&players = players, call = QString("%1 quality %2").arg(tag).arg(quality)] {
                players.note(call);
                return !players.refusesQuality;
            };
        }
    };

    struct Playback : Player<AbstractPlaybackController>
    {
        using Player::Player;

        QvStatus play(const PlayTarget &target, VIEW_TIMELINE_TYPE_E source, const SPECIFIC_REGION &,
                      qint64 from) override
        {
            // A failed start leaves no trace: nothing is noted, no target is stored and no status
            // is reported.
            if (players.playStatus != 0)
                return players.playStatus;
            return start(target, QString("play %1 %2").arg(source == VIEW_TIMELINE_CLOUD ? "cloud" : "card").arg(from));
        }
        void prepareNext(const SPECIFIC_REGION &section) override { note(QString("next %1").arg(section.startTime)); }
        QvStatus loadCardSections(const PlayTarget &, qint64 start, qint64 end,
                                  std::vector<SPECIFIC_REGION> &sections) override
        {
            // On a failure the caller's list stays as it was.
            if (players.cardListStatus == 0)
                sections = within(players.cardSections, start, end);
            return players.cardListStatus;
        }
        bool startSave(const QString &, qint64, qint64, SaveReports) override { return players.canSave; }
        bool pause() override { return !players.refusesPause; }
        bool resume() override { return !players.refusesPause; }
        bool setPlaybackSpeed(VIDEO_SPEED speed) override { return note(QString("speed %1").arg(speed)) == 0; }
        qint64 currentTime() const override { return players.position; }
    };

    // Mutable because the const readers lock it too.
    mutable std::mutex m_mutex; // guards the members below
    std::condition_variable m_released;
    QStringList m_calls;
    QMap<QString, PlayTarget> m_targets;
    QString m_hangingCall;
};
