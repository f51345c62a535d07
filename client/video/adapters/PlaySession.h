#pragma once

#include "video/adapters/CommandQueue.h"
#include "video/adapters/ListenerList.h"
#include "video/adapters/PlayState.h"
#include "video/adapters/PlayUsage.h"
#include "video/controllers/AbstractPlayController.h"

#include <atomic>

// What live view and playback of a window have in common: the state, the worker thread, sound, recording and snapshots.
//
// Public members may be called on any thread and do not block. They change the state at once and leave the player's
// work to the worker. Every start and stop begins a new generation; commands and player reports of an earlier one are
// dropped, so a newer start or stop cancels the older ones that have not begun. The cloud requests
// of one that has begun are aborted, so that the newer one does not wait for them.
class PlaySession : public std::enable_shared_from_this<PlaySession>
{
public:
    virtual ~PlaySession() = default;

    PlayState state() const;

    // Stops the play and lets go of the device.
    void stop();

    // Stops for good. The session lives on until its worker has released the players.
    virtual void close();

    // A running play moves to the new windows.
    void setPlayWindows(PlayWindows windows);

    void setMute(bool mute);
    void setVolume(int volume);

    // Mutes a play that goes on while nobody sees it, whatever the operator has set.
    void setInaudible(bool isInaudible);

    void startRecord();
    void stopRecord();
    void screenShot(const QString &file);
    void zoomPicture(float scale, QPoint centre);
    void dragPicture(QPoint from, QPoint to);

protected:
    using Command = CommandQueue::Command;

    PlaySession(VIDEO_MODE mode, int windowIndex, bool isOnWall, std::shared_ptr<ListenerList> listeners);

    // Ends the current play and holds `deviceId`, which may be empty, with a fresh state.
    void hold(const QString &deviceId);

    // Reports the held device as loading. `start` then runs on the worker.
    void begin(Command start);

    // The same for what is held already. It keeps its state, and the worker stops waiting for former requests.
    void beginAgain(Command start);

    // Runs a command on the worker, unless nothing is played or the generation ends first.
    void request(Command command);

    // Changes the state and reports the status whatever the generation.
    void changeStatus(PLAY_STATUS_E status, const QVariant &value = {});

    template <typename Change>
    void changeState(Change change)
    {
        const std::lock_guard lock(m_stateMutex);
        change(m_state);
    }

    // The members from here on are for the worker. They do nothing once the command's generation has ended.

    bool isSuperseded() const { return m_workerGeneration != m_generation || (m_isReplaced && m_isReplaced()); }

    void schedule(Command command, std::chrono::milliseconds delay);

    // Sends a cloud request from another thread, so that the player does not wait for the response. `finish` gets the
    // result on the worker. The request is dropped when the generation ends or `isUnwanted` returns true; once it has
    // begun, it still gets a second.
    void requestAside(std::function<bool()> request, std::function<void(bool)> finish = {},
                      std::function<bool()> isUnwanted = {});
    void requestAside(CommandQueue &queue, std::function<bool()> request, std::function<void(bool)> finish,
                      std::function<bool()> isUnwanted = {});
    void publishStatus(PLAY_STATUS_E status, const QVariant &value = {});

    template <typename Change>
    void publishState(Change change)
    {
        const auto lock = m_listeners->lockReports();
        if (!isSuperseded())
            changeState(change);
    }

    template <typename Report, typename... Args>
    void publish(Report report, const Args &...args)
    {
        const auto lock = m_listeners->lockReports();
        if (!isSuperseded())
            m_listeners->notify(report, args..., m_windowIndex);
    }

    // Reports through targets that were made earlier are dropped from now on.
    PlayTarget makeTarget(PlayerFamily family);

    void applySound();

    // A recording lasts until the user stops it. Without a picture it is interrupted, and goes on in another file when
    // there is one again. These and the next two work whatever the generation.
    void interruptRecording();
    void resumeRecording();
    void endRecording(bool isWritten = true);

    // Stops the player: for good, or only to start it again, which interrupts a recording.
    void closePlayer();
    void releasePlayer();

    virtual void handlePlayerStatus(PLAY_STATUS_E status, int code) = 0;
    virtual void restartPlayer() = 0;
    virtual void aboutToClosePlayer() {}
    virtual void releaseControllers() = 0;

    const int m_windowIndex;
    const std::shared_ptr<ListenerList> m_listeners;
    CommandQueue m_queue;
    CommandQueue m_requestQueue;

    // Worker only.
    AbstractPlayController *m_player = nullptr; // the controller that has been started
    std::function<bool()> m_isReplaced;         // ends the running command early; empty for most

private:
    struct RecordFiles
    {
        QString video, thumbnail;
    };

    void post(int generation, Command command, std::chrono::milliseconds delay = {});
    bool isLive() const { return m_mode == VIDEO_MODE_LIVE; }
    void beginRecording();
    QvStatus openRecordFile();
    bool closeRecordFile();
    void reportRecordTime(const QString &video);
    void reportRecordStatus(bool start, QvStatus status);

    const VIDEO_MODE m_mode;
    const QString m_sessionTag;
    std::atomic<int> m_generation{0}; // changes under the listeners' lock
    std::atomic<bool> m_isInaudible{false};
    PlayUsage m_usage; // guarded by the listeners' lock

    mutable std::mutex m_stateMutex; // guards m_state; nothing else is locked or called under it
    PlayState m_state;

    // Worker only.
    int m_workerGeneration = 0;
    int m_targetNumber = 0;
    bool m_isRecording = false;                 // also while it is interrupted
    RecordFiles m_record;                       // being written; empty while it is interrupted
    RecordFiles m_savedRecord;                  // the last complete one of this recording
    QElapsedTimer m_recordTimer;                // since m_record was opened
    std::chrono::milliseconds m_recordedTime{}; // in the files before it
};
