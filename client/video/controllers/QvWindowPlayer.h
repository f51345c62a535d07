#pragma once

#include "records/Qv_DEVICE_INFO.h"
#include "video/controllers/AbstractPlayController.h"

#include <atomic>
#include <mutex>

class ZdrPlayerController;
class ZdrPlayerUse;

// The own family's player in one window: holds its handles and turns its statuses into those of the wall. For the
// window's worker thread; the handlers run on the player's thread.
class QvWindowPlayer
{
public:
    QvWindowPlayer() = default;
    QvWindowPlayer(const QvWindowPlayer &) = delete;
    QvWindowPlayer &operator=(const QvWindowPlayer &) = delete;
    ~QvWindowPlayer() { close(); }

    // The target's device as the registry has it, with the window's session tag.
    static Qv_DEVICE_INFO recordOf(const PlayTarget &target);

    // Creates the player unless there is one, and reports to this target from now on.
    void open(const PlayTarget &target, const Qv_DEVICE_INFO &device);
    void close();

    // Null while it is closed, which the facade accepts.
    ZdrPlayerUse *player() const { return m_player; }
    ZdrPlayerController *controller() const;
    const Qv_DEVICE_INFO *device() const { return &m_device; }
    bool hasPicture() const { return m_hasPicture; }

    // The previous save must have been stopped.
    bool startSave(const QString &file, qint64 start, qint64 end, SaveReports reports);

    // For routePlayerStatus.
    void handlePlayerStatusPlayCallBack(int, int);
    void handlePlayerStatusPauseCallBack(int, int);
    void handlePlayerStatusStopCallBack(int, int code);
    void handlePlayerStatusRenderingStart(int, int);
    void handlePlayerStatusMessage(int, int code);
    void handlePlayerStatusPlaybackComplete(int, int);
    void handlePlayerStatusBuffering(int, int code);

    // These statuses change nothing that a window shows.
    void handlePlayerStatusNullCallBack(int, int) {}
    void handlePlayerStatusReadyCallBack(int, int) {}
    void handlePlayerStatusVideoSizeChange(int, int) {}
    void handlePlayerStatusAutoCurise(int, int) {}
    void handlePlayerStatusFeCurrentStatus(int, int) {}
    void handlePlayerStatusEdgeReached(int, int) {}
    void handlePlayerStatusEdge(int, int) {}
    void handlePlayerStatusConnecting(int, int) {}
    void handlePlayerStatusStoping(int, int) {}

private:
    static void onStatus(int playState, int status, int code, void *self);
    static void onFirstFrame(int width, int height, void *self);
    void report(PLAY_STATUS_E status, int code = 0);

    ZdrPlayerUse *m_player = nullptr;
    Qv_DEVICE_INFO m_device;
    std::atomic<bool> m_hasPicture{false}; // since the last open or retry; until then the window shows "loading"

    SaveReports m_saveReports;

    std::mutex m_mutex; // guards the three members below
    decltype(PlayTarget::report) m_report;
    decltype(PlayTarget::reportFrameSize) m_reportFrameSize;
    decltype(PlayTarget::reportSlowLine) m_reportSlowLine;
};
