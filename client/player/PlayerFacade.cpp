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

int PreparePlayer(ZdrPlayerController *controller, const Qv_DEVICE_INFO *device)
{
    if (!controller)
        return 0;
    controller->prepareLive(device);
    return 1;
}

void SetSeekParam(ZdrPlayerUse *player, QvSeekParam param)
{
    if (player)
        player->SetSeekParam(param);
}

int PreparePlayerEx(ZdrPlayerController *controller, const char *url, std::int64_t start, std::int64_t end)
{
    if (!controller)
        return 0;
    controller->fetchCloudRegions();
    return controller->preparePlayback(url, start, end);
}

int Seek(ZdrPlayerController *controller, std::int64_t start, std::int64_t end)
{
    return SeekByUrl(controller, nullptr, start, end);
}

int SeekByUrl(ZdrPlayerController *controller, const char *url, std::int64_t start, std::int64_t end)
{
    return controller && start <= end ? controller->preparePlayback(url, start, end) : invalidSeekRange;
}

int SetNextPlaySection(ZdrPlayerController *controller, std::int64_t start, std::int64_t end)
{
    return controller ? controller->SetNextPlaySection(start, end) : -1;
}

int StartPlay(ZdrPlayerController *controller)
{
    return controller && controller->play();
}

int PausePlay(ZdrPlayerController *controller)
{
    return controller && controller->pause();
}

int GetPlayerOpenGLSnapshot(ZdrPlayerController *controller, const char *path, int *result)
{
    int unused = 0;
    return controller && controller->getPlayerOpenGLSnapshot(path, result ? *result : unused);
}

int StartRecord(ZdrPlayerController *controller, const char *path)
{
    return controller && controller->StartRecord(path);
}

int StopRecord(ZdrPlayerController *controller)
{
    return controller && controller->StopRecord();
}

int HasRecordingFailed(ZdrPlayerController *controller)
{
    return controller && controller->hasRecordingFailed();
}

int StartPlayBackDownload(ZdrPlayerController *controller, const char *path, std::int64_t start, std::int64_t end)
{
    return controller ? controller->startDownLoadPlayBackVideo(path, start, end) : 0;
}

int StopPlayBackDownload(ZdrPlayerController *controller)
{
    return controller ? controller->stopDownLoad() : 0;
}

int GetAudioOutputHandle(ZdrPlayerController *controller, void **handle)
{
    return controller && controller->getPlayerAudioOutputHandle(handle);
}

int ResumePlay(ZdrPlayerController *controller)
{
    return controller ? controller->resumePlay() : 0;
}

int StopPlay(ZdrPlayerController *controller)
{
    return controller && controller->stop() ? 0 : -1;
}

int RefreshDisplay(ZdrPlayerController *controller)
{
    return controller ? 0 : -1;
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

int RemoveSession(const char *key)
{
    GetSessionManager()->RemoveSession(key);
    return 0;
}

int RemoveAllSessions()
{
    GetSessionManager()->RemoveAllSessions();
    return 0;
}

} // namespace qv
