#pragma once

#include "player/PlayerTypes.h"

struct Qv_DEVICE_INFO;
class ZdrPlayerController;
class ZdrPlayerUse;

// Plays a camera of the own device families in a window:
//
//     ZdrPlayerUse *player = qv::CreatePlayer(window, &device, index);
//     ZdrPlayerController *controller = qv::GetPlayerController(player);
//     qv::SetPlayerStatusCallback(controller, onStatus, this);
//     qv::PreparePlayer(controller, &device); // or PreparePlayerEx for a recording
//     ...
//     qv::DestroyPlayer(player, &device);
//
// A player is for one thread at a time, and calls may block. Two players of one device need different `sessionTag`s.
// Null handles are accepted. Most functions return whether they succeeded. Times are milliseconds since the epoch.
// Commands for the device itself are in DeviceFacade.h.
namespace qv {

ZdrPlayerUse *CreatePlayer(std::uintptr_t window, const Qv_DEVICE_INFO *device, int playerIndex);
// Also ends the device's session. Both handles are invalid afterwards.
void DestroyPlayer(ZdrPlayerUse *player, const Qv_DEVICE_INFO *device);
ZdrPlayerController *GetPlayerController(ZdrPlayerUse *player);
bool IsPlayerHandleValid(const void *handle);

// All callbacks share one user pointer: the last one given.
void SetPlayerStatusCallback(ZdrPlayerController *controller, ZdrPlayerStatusCallback callback, void *user);
void SetRecordCallback(ZdrPlayerController *controller, ZdrRecordCallback callback, void *user);
void SetDownloadCallback(ZdrPlayerController *controller, ZdrDownloadCallback callback, void *user);
void SetDownloadResultCallback(ZdrPlayerController *controller, ZdrDownloadResultCallback callback);
void SetFirstFrameCallback(ZdrPlayerController *controller, ZdrFirstFrameCallback callback, void *user);

// Starts live view, muted. Failures arrive through the status callback.
bool PreparePlayer(ZdrPlayerController *controller, const Qv_DEVICE_INFO *device);

// The range of the next playback from the memory card. It takes precedence over that of PreparePlayerEx and Seek.
void SetSeekParam(ZdrPlayerUse *player, QvSeekParam param);
// Starts playback: from the cloud when `url` names a host, else from the device.
bool PreparePlayerEx(ZdrPlayerController *controller, const char *url, std::int64_t start, std::int64_t end);
// False when `end` lies before `start`.
bool Seek(ZdrPlayerController *controller, std::int64_t start, std::int64_t end);
bool SeekByUrl(ZdrPlayerController *controller, const char *url, std::int64_t start, std::int64_t end);
bool SetNextPlaySection(ZdrPlayerController *controller, std::int64_t start, std::int64_t end);

bool StartPlay(ZdrPlayerController *controller);
bool PausePlay(ZdrPlayerController *controller);
bool ResumePlay(ZdrPlayerController *controller);
bool StopPlay(ZdrPlayerController *controller);
bool RefreshDisplay(ZdrPlayerController *controller);

bool GetPlayerOpenGLSnapshot(ZdrPlayerController *controller, const char *path, int *result);
bool StartRecord(ZdrPlayerController *controller, const char *path);
bool StopRecord(ZdrPlayerController *controller);
bool HasRecordingFailed(ZdrPlayerController *controller); // its file cannot be written
bool StartPlayBackDownload(ZdrPlayerController *controller, const char *path, std::int64_t start, std::int64_t end);
bool StopPlayBackDownload(ZdrPlayerController *controller); // false when none runs
bool GetAudioOutputHandle(ZdrPlayerController *controller, void **handle);

// 0 to 100.
void SetVolume(ZdrPlayerController *controller, float volume);
void SetPlaybackSpeed(ZdrPlayerController *controller, float speed);

// The device's clock in live view.
std::int64_t GetCurrentPlaybackTime(ZdrPlayerController *controller);
// A ZdrPlayState.
int GetPlayState(ZdrPlayerController *controller);
bool IsPlaybackMode(ZdrPlayerController *controller);
unsigned GetPlayFPS(ZdrPlayerController *controller);
unsigned GetBitrate(ZdrPlayerController *controller); // bits per second
double GetPlayPosition(ZdrPlayerController *controller);

void RemoveSession(const char *key);
void RemoveAllSessions();

} // namespace qv
