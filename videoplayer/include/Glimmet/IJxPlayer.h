#pragma once

#include <Glimmet/Export.h>

enum JxPlayerStatus {
    JX_STATUS_NOT_RUNNING = -1, // sound was requested while nothing plays
    JX_STATUS_PLAYING = 1,
    JX_STATUS_STOPPED = 2,
    JX_STATUS_WINDOW_FAILED = 4,
    JX_STATUS_SOUND_FAILED = 7,
    JX_STATUS_RETRY = 9,      // the frame size is unknown: stop and start again
    JX_STATUS_STARVED = 10,   // no video for 30 seconds
    JX_STATUS_RECOVERED = 11, // shows video again after STARVED or TIMEOUT
    JX_STATUS_PAUSED = 12,
    JX_STATUS_ENDED = 17,
    JX_STATUS_NO_AUDIO = 18,
    JX_STATUS_START_FAILED = 19,
    JX_STATUS_SOUND_ON = 20,
    JX_STATUS_RECORDING = 21,
    JX_STATUS_RECORDING_FAILED = 22, // at its start, or later on a full disk
    JX_STATUS_TIMEOUT = 23,          // no data for 10 seconds
    JX_STATUS_WINDOW_BOUND = 24,
    JX_STATUS_FELL_BEHIND = 25, // a live stream was 3 seconds late, and goes on with the newest picture
    JX_STATUS_NEXT = 26         // the file of SetNext is being read, so there may be another SetNext
};

// Called on any thread of the player, but not while a start or stop is queued. It may use the queries, but no command
// of the same player: that would deadlock.
using JxPlayerCallback = void (*)(int code, void *user);

// Plays a URL or file in a native window. Commands are queued and return at once; their outcome arrives through the
// callback. A result of false means that the queue is full. Any thread may call it.
class GLIMMET_API IJxPlayer
{
public:
    static IJxPlayer *CreatePlayer();
    virtual ~IJxPlayer();

    virtual int BindWindow(int window) = 0;

    // 0 for a URL that is too short. Every start, also a failed one, needs a stop before the next.
    virtual int StartPlay(const char *url, bool playback, bool audio) = 0;
    virtual void StopPlay() = 0;

    // Several players may have their sound on. It is off at other speeds than 1, and comes back with it.
    virtual void MuteSound() = 0;
    virtual int UnmuteSound() = 0;
    virtual bool IsSoundOn() = 0;

    // The file name's extension selects the container. When the camera changes its picture, a recording of "a.mp4" goes
    // on in "a_1.mp4" and so on.
    virtual int StartRecord(const char *path) = 0;
    virtual void StopRecord() = 0;

    // From the next start on, the log is written into the folder of `path`.
    virtual bool SetLogPath(const char *path) = 0;
    virtual void StopLog() = 0;

    // The file appears when it is complete.
    virtual bool Snapshot(const char *path) = 0;

    // 0 to 128.
    virtual void SetVolume(int volume) = 0;
    virtual int GetVolume() = 0;

    // 0.25 to 4; playback only.
    virtual bool SetPlaySpeed(float speed) = 0;

    // How many seconds (0.4 to 2) live view may buffer before it skips ahead. HLS never does.
    virtual bool SetCatchUpThreshold(float seconds) = 0;

    // Applies from the next start on. With `encrypted`, the stream key is fetched.
    virtual bool SetUserInfoAndDevInfo(const char *userId, const char *macId, const char *deviceName,
                                       const char *deviceId, const char *token, int encrypted) = 0;

    virtual int GetPlayState() = 0;

    // Milliseconds from the start of the stream.
    virtual int GetCurrentTime() = 0;

    // Playback only.
    virtual void Pause() = 0;
    virtual void Resume() = 0;

    // Multiplies the zoom about the centre, as long as it stays below 3. A scale below 1 ends the zoom.
    virtual void Zoom(float scale, int x, int y) = 0;
    virtual void Drag(int x1, int y1, int x2, int y2) = 0;

    virtual bool RegisterCallback(JxPlayerCallback callback, void *user) = 0;

    // 3 once a URL was too short, else 0.
    virtual int GetLastError() = 0;

    // From the next start on, streams keep their proportions as local files do. Otherwise they fill the window.
    virtual void SetKeepAspect(bool keep) = 0;

    // Tells a live view that the camera has changed its quality, so that older video is not worth waiting for.
    virtual void QualityChanged() = 0;

    // For a recording that consists of several files: the playback goes on with this one when the present one has
    // ended, and so does what StartRecord writes. `position` is that of its first frame, as GetCurrentTime tells it.
    // It takes time to open, so this should come some seconds ahead. A file that does not respond, or has another
    // format, is not played, and JX_STATUS_ENDED follows as usual.
    virtual void SetNext(const char *url, int position) = 0;
};
