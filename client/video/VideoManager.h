#pragma once

#include "globals/VideoTypes.h"
#include "restmgr/RequestGuard.h"

#include <Tervain/Singleton.h>

#include <QDateTime>
#include <QList>
#include <QObject>
#include <QVariant>

#include <atomic>
#include <functional>
#include <memory>

class AutomaticQuality;
class QTimer;
class ScreenSplitMgr;
class VideoCtrlAdapter;
class WallReports;

// The video wall: puts devices into its 64 windows and drives their live views and the playback, which always runs in
// window 0. A window index of -1 means the current window unless said otherwise.
//
// It belongs to the GUI thread, and nothing in it waits for a player. Members marked "any thread" and the const ones
// may be called by workers. The windows' reports are emitted on the GUI thread.
class VideoManager : public QObject, public Base::CSingleton<VideoManager>
{
    Q_OBJECT

public:
    VideoManager();
    ~VideoManager() override;

    void initAdapters();

    // Stops all players and waits up to 3 seconds for them. Runs by itself when the application quits.
    void shutDown();

    // Null outside 0 to 63 and before initAdapters.
    std::shared_ptr<VideoCtrlAdapter> getVideoCtrlAdapter(int index) const;

    int curVideoIndex() const { return m_curVideoIndex; }
    void setCurVideoIndex(int index);
    VIDEO_MODE videoMode() const { return m_videoMode; }
    void setVideoMode(VIDEO_MODE mode);
    int splitScreenMode() const { return m_splitScreenMode; }
    void setSplitScreenMode(int mode);
    ScreenSplitMgr *getScreenSplitMgr() const { return m_screenSplitMgr; }

    // Puts the device into a window without starting it, and returns the window; -1 when the user may not view.
    // With index -1 a free window is chosen, or else the current one, and becomes current.
    int attachDevice(const QString &deviceId, int index);
    void setWindowDevice(const QString &deviceId, int mode, int index); // any thread
    void restartPreview(int index);
    void stopPreview(int index);                                         // also deletes the window's saved row
    void stopAllPreview();                                               // keeps the saved rows
    void stopPreviewOfDevice(const QString &deviceId, int &windowIndex); // any thread

    // The device in a window's live view, started or not.
    QString heldDevice(int index) const;

    // Returns true and emits signalDeviceAlreadyPlaying when the device plays in a window. Clears a window that only
    // holds it, unless the layout hides that window.
    bool isAlreadyPlaying(const QString &deviceId);
    bool isDevicePlaying(const QString &deviceId) const;
    int playingWindowCount() const;
    bool isRecording() const;

    // Whether another live view runs beside the next one, for which a window has yet to be chosen.
    bool playsBesideNext() const;

    int currentDeviceFactoryType() const;

    // The operator has begun to choose a device. GUI thread.
    void expectPlay();

    // Has the device started in that window, through the main window's preview queue.
    void requestPreview(const QString &deviceId, int index);
    void dropDevice(const QString &deviceId, const QString &deviceName, int index);
    void swapWindows(int first, int second);

    // The main window's questions before a dropped device starts (running polling plan, processor load).
    void setDropCheck(std::function<bool()> mayStart) { m_dropCheck = std::move(mayStart); }

    // With `seek` they play from `time`, otherwise they load its date.
    void startPlayback(const QString &deviceId, const QDateTime &time, bool seek);
    void playbackSeek(const QDateTime &time, bool seek);
    void stopPlayback(int index);
    int playbackContinuedSeconds() const { return m_playbackSeconds; }

    // The requests that have to finish before a playback can start. setVideoMode cancels them, since the operator has
    // chosen something else for the wall.
    RequestSeries &playbackRequests() { return m_playbackRequests; }

    // checkViewPermission is for the user's actions and brings up a notice when it refuses; mayView is silent.
    bool checkViewPermission();
    bool mayView() const;
    bool isTryViewMode() const;
    void checkTryToView();
    int tryViewSeconds() const { return 60; } // the notice in Orvane::slotAuthShow names it, too

    // Turning a window's sound on mutes all others.
    void setVolume(int volume, VIDEO_MODE mode, int index);
    void setMute(bool mute, VIDEO_MODE mode, int index);

    void switchTalk(bool start); // ends talk in all other windows

    // For a sound that does not come from the wall: mutes all windows, and ends talk, whose microphone would pick it
    // up.
    void silence();

    static QList<VIDEO_QUALITY> getSupportVideoQualities(int index);
    void updateDeviceHdStatus(const QString &deviceId, bool hd); // any thread

public slots:
    void onChangePtz(PTZ_DIRECTION direction, bool pressed, bool isShortClick);

    // For the end of an outage: failed live views would otherwise try again only once a minute.
    void restartFailedPreviews();

signals:
    void signalSplitScreenModeChange(int mode);
    void signalCurVideoIndexChange(int previous, int current);
    void signalVideoModeChange(VIDEO_MODE mode);
    void signalVideoInfoChange();
    void signalDeviceAlreadyPlaying(int index);

    // Asks the main window to queue the start of a live view, whether or not it is a retry.
    void signalRetryPreview(QString aDeviceId, int nIndex);

    void signalRetryPlayback();
    void signalAddHistoryRecord(const QString &deviceId);
    void signalCurrentDeviceNameChange(QString name);

    void signalTryToView();
    void signalAuthMessBoxOrg();
    void signalAuthMessBoxOrgWait();
    void signalAuthMessBoxEmail();

    // The live status of any window has changed.
    void signalWindowStatusChange(int index);

    // Of the current window.
    void signalUpdatePlayStatus(PLAY_STATUS_E status, QVariant value);
    void signalUpdateVideoQuality(VIDEO_QUALITY quality, bool success);
    void signalUpdateTalkState(bool start, QvStatus status);
    void signalChangeRecordStatus(QvBoolean start, QvStatus status);

    // Of any window.
    void signalOpenRecordFile(QString videoFilePath, QString thumbnailImgPath);
    void signalRecordFailed();
    void signalScreenShot(QString file, QvStatus status);
    void signalOpenDownloadFile(QString file);

    // Of the playback. Times are in milliseconds since the epoch.
    void signalPlaybackChosen(); // another recording, or another time of it
    void signalUpdatePlaybackStatus(PLAY_STATUS_E status, QVariant value);
    void signalUpdatePlaybackSpeed(VIDEO_SPEED speed);
    void signalPlaybackContinuedOneMinutes(); // at each heartbeat from then on
    void resetTimeLineTypeText(VIEW_TIMELINE_TYPE_E type);
    void signalUpdateUtcOffset(int utcOffset); // seconds
    void signalGetTimeSectionStart();
    void signalGetTimeSectionFinish(std::vector<SPECIFIC_REGION> sectionList, std::vector<SPECIFIC_REGION> eventList);
    void signalUpdateTimeline(qlonglong curTime);
    void signalUpdateTimelineDate(qlonglong curTime);
    void signalSearchJxEventAllFinish(std::vector<SPECIFIC_REGION> events);
    void signalEventsMissing();

private:
    int resolve(int index) const { return index == -1 ? curVideoIndex() : index; }
    int chooseWindow() const;
    void exchangeWithHiddenWindow(const QString &deviceId, int window);
    void applyLayout(int mode);
    void muteOthers(VIDEO_MODE mode, int index);
    void onHeartbeat();

    std::vector<std::shared_ptr<VideoCtrlAdapter>> m_adapters; // never changes after initAdapters
    std::atomic<int> m_curVideoIndex{0};
    std::atomic<VIDEO_MODE> m_videoMode{VIDEO_MODE_LIVE};
    std::atomic<int> m_splitScreenMode{2};
    std::atomic<int> m_playbackSeconds{0};
    int m_shownWindowCount = 4;
    std::function<bool()> m_dropCheck;
    RequestSeries m_playbackRequests;

    ScreenSplitMgr *m_screenSplitMgr;
    AutomaticQuality *m_automaticQuality;
    WallReports *m_reports;
    QTimer *m_heartbeat;
};
