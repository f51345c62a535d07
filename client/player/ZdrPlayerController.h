#pragma once

#include "player/PlayerTypes.h"

#include <Ardley/DisplayTypes.h>
#include <Ardley/ExternalCorvaneIo.h>
#include <Caddow/Caddow.h>
#include <Ossory/OssoryCallback.h>

#include <atomic>
#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <optional>
#include <thread>

struct Qv_DEVICE_INFO;
class CCaddowWithIo;
class ZdrPlayerUse;

// Drives the engine's player of one window: opens live view or playback, feeds the engine from the device's session,
// and on a thread of its own turns the engine's statuses into play states, retries and reports.
//
// The public operations are for one thread at a time. Times are milliseconds since the epoch.
class ZdrPlayerController final : public vosk::IOssoryCallback,
                                  public vosk::IExternalCorvaneIo,
                                  public vosk::ICaddowCallback
{
public:
    // Creates the player object, which owns the controller from then on; the caller owns the player object.
    explicit ZdrPlayerController(int playerIndex);
    ~ZdrPlayerController();

    ZdrPlayerUse *player() const { return m_player; }
    int createPlayer(vosk::WindowHandle window, const Qv_DEVICE_INFO *device);
    void setDeviceInfo(const Qv_DEVICE_INFO *device);
    void setSeekParam(const QvSeekParam &param);

    // All callbacks share one user pointer: the last one given.
    void setPlayerStatusCallback(ZdrPlayerStatusCallback callback, void *user);
    void setRecordCallback(ZdrRecordCallback callback, void *user);
    void setDownloadCallback(ZdrDownloadCallback callback, void *user);
    void setDownloadResultCallback(ZdrDownloadResultCallback callback);
    void setFirstFrameCallback(ZdrFirstFrameCallback callback, void *user);

    // The outcome of a preparation arrives through the status callback. Playing starts by itself, muted.
    void prepareLive(const Qv_DEVICE_INFO *device);
    void preparePlayer();
    void fetchCloudRegions();
    // From the cloud when `url` names a host, else from the device. Also seeks.
    void preparePlayback(const char *url, std::int64_t start, std::int64_t end);
    bool SetNextPlaySection(std::int64_t start, std::int64_t end);
    std::string getPlayPath();

    bool play();
    bool pause();
    bool resumePlay();
    // Also cancels a retry. Must not be called from a callback.
    bool stop();
    void setVolume(float volume);
    void setPlaybackSpeed(float speed);

    bool StartRecord(const char *path);
    bool StopRecord();
    // Whether the last recording could not be written, as on a full disk. It may still be running.
    bool hasRecordingFailed() const { return m_hasRecordingFailed; }
    bool getPlayerOpenGLSnapshot(const char *path, int &result);
    bool getPlayerAudioOutputHandle(void **handle);

    // 0 when talk has started, else -1.
    int startAudioTalk();

    // Saves a range of the played source to MP4, in place of a save that runs. Progress and completion go to the
    // download callback, a later failure to the download-result callback.
    bool startDownLoadPlayBackVideo(const char *path, std::int64_t start, std::int64_t end);
    // Keeps what has been saved so far. False when no save runs.
    bool stopDownLoad();

    bool setFishEyeMode(int mode);
    bool setFishEyeAutoCuriseMode(bool on, float velocity);
    bool UpdateFishEyeTouchPinch(float zoomRate, float midX, float midY);
    bool UpdateFishEyeTouchEvent(unsigned type, float startX, float startY, float endX, float endY);
    int EnableDisplayOptimize(int value);

    unsigned getPlayFPS();
    unsigned getBitrate();
    int getPosition();
    // The device's clock in live view, else the time of the picture.
    std::int64_t getCurrentPlaybackTime();
    int getPlayMode() const { return playMode; }
    int getPlayState() const { return playState; }
    bool isPlayback() const { return playMode != ZDR_MODE_LIVE; }
    bool isCancelled() const { return m_isCancelled; }

    // No callback runs and no status is handled once this has returned.
    void endCallbackThread();

    // Called by the engine, on its threads.
    void onPlayerStatus(const vosk::PlayerStatusData &status) override;
    void onMp4Record(vosk::Mp4RecordCallbackData *data) override;
    void onDataCollection(vosk::DataCollectionData *) override {}
    int IoOpen(void *) override;
    int IoClose() override;
    int IoRead(char *buffer, int capacity) override;
    int IoReopen(void *) override;
    void onProgress(int value, int finished) override;
    void onFilePath(const char *) override {}
    void ErrorCallback(int error) override;
    void InfoCallback(int code, std::string) override;

private:
    void openWithPlayPath(std::string path);
    void startCreatePlayer(const std::string &path);
    void resetPlaySource();
    ZdrPlaySection currentSection() const;

    void CallbackThread();
    void PlayerStatusCallbackParsing(const vosk::PlayerStatusData &status);
    bool handleStopped(int code);
    void retryLoading();
    bool switchToNextSection();
    void report(int state, int statusCode, int code);
    void setStopDone(bool done);

    bool endDownload();
    std::optional<bool> freeConverter();
    void endDownloadLater(const std::function<void()> &report);
    void joinDownloadEnder();

    const int index;
    ZdrPlayerUse *const m_player;

    std::atomic<ZdrPlayerStatusCallback> statusCallback{nullptr};
    std::atomic<ZdrRecordCallback> recordCallback{nullptr};
    std::atomic<ZdrDownloadCallback> downloadCallback{nullptr};
    std::atomic<ZdrDownloadResultCallback> downloadResultCallback{nullptr};
    std::atomic<ZdrFirstFrameCallback> firstFrameCallback{nullptr};
    std::atomic<void *> userData{nullptr};
    std::atomic<bool> m_hasRecordingFailed{false};

    std::atomic<ZdrPlayMode> playMode{ZDR_MODE_STOPPED};
    std::atomic<ZdrPlayState> playState{ZDR_STATE_NONE};
    std::atomic<bool> opened{false};        // the engine has a source, which the next open only switches
    std::atomic<bool> reportStop{true};     // false while stop() runs
    std::atomic<bool> m_isCancelled{false}; // from stop() until the next preparation
    std::atomic<int> hardwareDecoding{0};
    std::atomic<float> m_speed{1}; // since the last preparation
    unsigned retryCount = 0;       // since the last first frame; used by the callback thread only

    // Held while a source is opened or switched. The engine's threads never take it.
    std::recursive_mutex playerMutex;

    mutable std::mutex m_sectionMutex; // guards the following two
    ZdrPlaySection m_section;          // the URL is empty unless it is played from the cloud
    std::deque<ZdrPlaySection> sectionQueue;

    std::mutex statusMutex; // guards the following three
    std::deque<vosk::PlayerStatusData> statusQueue;
    bool quit = false;
    bool m_isStopDone = false;
    std::condition_variable queuedEvent;
    std::condition_variable stopDoneEvent;

    std::mutex m_downloadMutex;  // held while a converter starts or is freed; its callbacks never take it
    std::mutex m_converterMutex; // guards the following two
    std::shared_ptr<CCaddowWithIo> converter;
    std::thread m_downloadEnder;
    std::atomic<std::int64_t> downloadStart{0};
    std::atomic<std::int64_t> downloadEnd{0};

    std::thread callbackThread;
};
