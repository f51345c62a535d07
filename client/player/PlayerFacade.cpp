#include "player/PlayerFacade.h"

#include "player/ZdrPlayerController.h"
#include "player/ZdrPlayerUse.h"

namespace qv {

ZdrPlayerUse *CreatePlayer(std::uintptr_t window, const Qv_DEVICE_INFO *device, int playerIndex)
{
    auto *const controller = new ZdrPlayerController(playerIndex);
    controller->createPlayer(reinterpret_cast<vosk::WindowHandle>(window), device);
    return controller->player();
}

void DestroyPlayer(ZdrPlayerUse *player, const Qv_DEVICE_INFO *device)
{
    if (!player)
        return;
    const std::string key = ZdrSessionManager::KeyOf(device ? *device : player->device());
    if (const SessionPtr session = GetSessionManager()->FindSession(key)) {
        session->endAudioTalking();
        session->uninitAudioBuffer();
    }
    StopPlay(player->controller());
    delete player;
    RemoveSession(key.c_str());
}

ZdrPlayerController *GetPlayerController(ZdrPlayerUse *player)
{
    return player ? player->controller() : nullptr;
}

bool IsPlayerHandleValid(const void *handle)
{
    return handle != nullptr;
}

void SetPlayerStatusCallback(ZdrPlayerController *controller, ZdrPlayerStatusCallback callback, void *user)
{
    if (controller)
        controller->setPlayerStatusCallback(callback, user);
}

void SetRecordCallback(ZdrPlayerController *controller, ZdrRecordCallback callback, void *user)
{
    if (controller)
        controller->setRecordCallback(callback, user);
}

void SetDownloadCallback(ZdrPlayerController *controller, ZdrDownloadCallback callback, void *user)
{
    if (controller)
        controller->setDownloadCallback(callback, user);
}

void SetDownloadResultCallback(ZdrPlayerController *controller, ZdrDownloadResultCallback callback)
{
    if (controller)
        controller->setDownloadResultCallback(callback);
}

void SetFirstFrameCallback(ZdrPlayerController *controller, ZdrFirstFrameCallback callback, void *user)
{
    if (controller)
        controller->setFirstFrameCallback(callback, user);
}

bool PreparePlayer(ZdrPlayerController *controller, const Qv_DEVICE_INFO *device)
{
    if (!controller)
        return false;
    controller->prepareLive(device);
    return true;
}

void SetSeekParam(ZdrPlayerUse *player, QvSeekParam param)
{
    if (player)
        player->SetSeekParam(param);
}

bool PreparePlayerEx(ZdrPlayerController *controller, const char *url, std::int64_t start, std::int64_t end)
{
    if (!controller)
        return false;
    controller->fetchCloudRegions();
    controller->preparePlayback(url, start, end);
    return true;
}

bool Seek(ZdrPlayerController *controller, std::int64_t start, std::int64_t end)
{
    return SeekByUrl(controller, nullptr, start, end);
}

bool SeekByUrl(ZdrPlayerController *controller, const char *url, std::int64_t start, std::int64_t end)
{
    if (!controller || start > end)
        return false;
    controller->preparePlayback(url, start, end);
    return true;
}

bool SetNextPlaySection(ZdrPlayerController *controller, std::int64_t start, std::int64_t end)
{
    return controller && controller->SetNextPlaySection(start, end);
}

bool StartPlay(ZdrPlayerController *controller)
{
    return controller && controller->play();
}

bool PausePlay(ZdrPlayerController *controller)
{
    return controller && controller->pause();
}

bool GetPlayerOpenGLSnapshot(ZdrPlayerController *controller, const char *path, int *result)
{
    int unused = 0;
    return controller && controller->getPlayerOpenGLSnapshot(path, result ? *result : unused);
}

bool StartRecord(ZdrPlayerController *controller, const char *path)
{
    return controller && controller->StartRecord(path);
}

bool StopRecord(ZdrPlayerController *controller)
{
    return controller && controller->StopRecord();
}

bool HasRecordingFailed(ZdrPlayerController *controller)
{
    return controller && controller->hasRecordingFailed();
}

bool StartPlayBackDownload(ZdrPlayerController *controller, const char *path, std::int64_t start, std::int64_t end)
{
    return controller && controller->startDownLoadPlayBackVideo(path, start, end);
}

bool StopPlayBackDownload(ZdrPlayerController *controller)
{
    return controller && controller->stopDownLoad();
}

bool GetAudioOutputHandle(ZdrPlayerController *controller, void **handle)
{
    return controller && controller->getPlayerAudioOutputHandle(handle);
}

bool ResumePlay(ZdrPlayerController *controller)
{
    return controller && controller->resumePlay();
}

bool StopPlay(ZdrPlayerController *controller)
{
    return controller && controller->stop();
}

bool RefreshDisplay(ZdrPlayerController *controller)
{
    return controller != nullptr;
}

void SetVolume(ZdrPlayerController *controller, float volume)
{
    if (controller)
        controller->setVolume(volume);
}

void SetPlaybackSpeed(ZdrPlayerController *controller, float speed)
{
    if (controller)
        controller->setPlaybackSpeed(speed);
}

std::int64_t GetCurrentPlaybackTime(ZdrPlayerController *controller)
{
    return controller ? controller->getCurrentPlaybackTime() : 0;
}

int GetPlayState(ZdrPlayerController *controller)
{
    return controller ? controller->getPlayState() : ZDR_STATE_FAILED;
}

bool IsPlaybackMode(ZdrPlayerController *controller)
{
    return controller && controller->isPlayback();
}

unsigned GetPlayFPS(ZdrPlayerController *controller)
{
    return controller ? controller->getPlayFPS() : 0;
}

unsigned GetBitrate(ZdrPlayerController *controller)
{
    return controller ? controller->getBitrate() : 0;
}

double GetPlayPosition(ZdrPlayerController *controller)
{
    return controller ? controller->getPosition() : 0;
}

void RemoveSession(const char *key)
{
    GetSessionManager()->RemoveSession(key);
}

void RemoveAllSessions()
{
    GetSessionManager()->RemoveAllSessions();
}

} // namespace qv
