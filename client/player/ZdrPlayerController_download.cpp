#include "player/CCaddowWithIo.h"
#include "player/ZdrPlayerController.h"
#include "player/ZdrPlayerUse.h"
#include "streams/PlayerLog.h"

#include <Ardley/Results.h>
#include <PlatformOs/Threads.h>

bool ZdrPlayerController::startDownLoadPlayBackVideo(const char *path, std::int64_t start, std::int64_t end)
{
    freeConverter();
    joinDownloadEnder();
    m_player->ClearPendingRegions();
    const Qv_DEVICE_INFO device = m_player->device();
    if (device.nationalStandard)
        playMode = ZDR_MODE_GB_DOWNLOAD;
    downloadStart = start;
    downloadEnd = end;

    const ZdrConvertParam param{device.deviceId,
                                device.detail.shareId,
                                device.detail.token,
                                path ? path : "",
                                start,
                                end,
                                0,
                                device.nationalStandard != 0};
    const auto conversion = std::make_shared<CCaddowWithIo>(param, *this);
    conversion->Create(vosk::LogLevel(2), nullptr);
    conversion->SetGildryCallback(this);
    conversion->SetHttpsCertFile(m_player->GetCertificatePath().c_str());
    conversion->SetMp4Path(param.mp4Path.c_str());
    conversion->SetDeviceInfo(device);

    std::unique_lock changing(m_downloadMutex);
    {
        const std::lock_guard lock(m_converterMutex);
        converter = conversion;
    }
    const bool isStarted = conversion->StartConversion(streamurls::timeline(start, end)) != 0;
    changing.unlock();
    if (!isStarted)
        freeConverter();
    PlayerLog::info("ZdrPlayerController::startDownLoadPlayBackVideo", "startDownLoadPlayBackVideo : {}", isStarted);
    return isStarted;
}

bool ZdrPlayerController::stopDownLoad()
{
    const bool wasRunning = endDownload();
    joinDownloadEnder();
    return wasRunning;
}

bool ZdrPlayerController::endDownload()
{
    const std::optional<bool> isStopped = freeConverter();
    if (!isStopped)
        return false;
    if (playMode != ZDR_MODE_CLOUD_PLAYBACK)
        m_player->ReleaseOwnSession();
    PlayerLog::info("ZdrPlayerController::stopDownLoad", "stopDownLoad : {}", *isStopped);
    return true;
}

// Returns whether the converter stopped cleanly; nothing when there was none.
std::optional<bool> ZdrPlayerController::freeConverter()
{
    const std::lock_guard changing(m_downloadMutex);
    std::unique_lock lock(m_converterMutex);
    const std::shared_ptr<CCaddowWithIo> conversion = std::move(converter);
    lock.unlock();
    if (!conversion)
        return std::nullopt;
    const bool isStopped = conversion->StopConversion() != 0;
    conversion->Destroy();
    return isStopped;
}

// A converter cannot be freed from its own callback, so a thread does it. `report` runs first, and only for the first
// of the completions and errors of a save.
void ZdrPlayerController::endDownloadLater(const std::function<void()> &report)
{
    const std::lock_guard lock(m_converterMutex);
    if (!converter || m_downloadEnder.joinable())
        return;
    m_downloadEnder = os::startThread("mp4 end", [this, report] {
        report();
        endDownload();
    });
}

void ZdrPlayerController::joinDownloadEnder()
{
    std::unique_lock lock(m_converterMutex);
    std::thread ender = std::move(m_downloadEnder);
    lock.unlock();
    if (ender.joinable())
        ender.join();
}

void ZdrPlayerController::onProgress(int value, int finished)
{
    const auto report = [this, value, finished] {
        if (const ZdrDownloadCallback callback = downloadCallback)
            callback(value, finished != 0, userData);
    };
    if (finished)
        endDownloadLater(report);
    else
        report();
}

void ZdrPlayerController::ErrorCallback(int error)
{
    endDownloadLater([this, error] {
        if (const ZdrDownloadResultCallback callback = downloadResultCallback)
            callback(error, userData);
    });
}

void ZdrPlayerController::InfoCallback(int code, std::string)
{
    constexpr char logName[] = "ZdrPlayerController::InfoCallback";
    const std::int64_t start = downloadStart, end = downloadEnd;
    PlayerLog::info(logName, "lInfoCode : {} start {} end {}", code, start, end);
    PlayerLog::info(logName, "lErrNo : {} start {} end {}", code, start, end);

    // No owning copy: the last owner must not be the converter's own thread. Destroy waits for this callback.
    std::unique_lock lock(m_converterMutex);
    CCaddowWithIo *const conversion = converter.get();
    lock.unlock();
    if (conversion && code == vosk::Vosk_PLAYER_MESSAGE_TIMELINE_NEAR_END)
        conversion->switchToNextRegion();
}
