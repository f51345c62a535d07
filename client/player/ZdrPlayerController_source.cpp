#include "player/ZdrPlayerController.h"
#include "player/ZdrPlayerUse.h"
#include "streams/PlayerLog.h"
#include "streams/ZdrWebSocketSession.h"

#include <Ardley/Results.h>
#include <Brannock/PlayerConfig.h>

void ZdrPlayerController::prepareLive(const Qv_DEVICE_INFO *device)
{
    const std::lock_guard lock(playerMutex);
    m_isCancelled = false;
    hardwareDecoding = 0;
    setDeviceInfo(device);
    qv::GetSessionManager()->GetWebSocketSession()->sendStartPlayMessage(m_player->device().deviceId);
    playMode = ZDR_MODE_LIVE;
    preparePlayer();
}

void ZdrPlayerController::preparePlayer()
{
    const std::lock_guard lock(playerMutex);
    PlayerLog::info("ZdrPlayerController::preparePlayer", "$$##Player Index:{},preparePlayerLive", index);
    resetPlaySource();
    openWithPlayPath(getPlayPath());
    m_player->SeekToTime(0);
}

void ZdrPlayerController::fetchCloudRegions()
{
    playMode = ZDR_MODE_REGIONS_REQUESTED;
    m_player->InitializeRegionList();
}

void ZdrPlayerController::preparePlayback(const char *url, std::int64_t start, std::int64_t end)
{
    ZdrPlaySection first{start, end, url ? url : ""};
    const bool isFromCloud = !first.url.empty();
    std::deque<ZdrPlaySection> sections;
    if (isFromCloud)
        m_player->FillPlaySections(start, end, sections);
    if (!sections.empty()) {
        first = sections.front();
        sections.pop_front();
    }

    const std::lock_guard lock(playerMutex);
    m_isCancelled = false;
    m_speed = 1;
    playMode = isFromCloud ? ZDR_MODE_CLOUD_PLAYBACK : ZDR_MODE_DEVICE_PLAYBACK;
    {
        const std::lock_guard sectionLock(m_sectionMutex);
        m_section = std::move(first);
        sectionQueue = std::move(sections);
    }
    openWithPlayPath(getPlayPath());
}

bool ZdrPlayerController::SetNextPlaySection(std::int64_t start, std::int64_t end)
{
    const std::lock_guard lock(playerMutex);
    PlayerLog::info("ZdrPlayerController::SetNextPlaySection", "$$##Player Index:{},SetNextPlaySection:start:{}end:{}",
                    index, start, end);
    return m_player->SwitchDataSource(getPlayPath().c_str(), streamurls::timeline(start, end).data());
}

// False when no section is left.
bool ZdrPlayerController::switchToNextSection()
{
    const std::lock_guard lock(playerMutex);
    {
        const std::lock_guard sectionLock(m_sectionMutex);
        if (sectionQueue.empty() || m_isCancelled)
            return false;
        m_section = sectionQueue.front();
        sectionQueue.pop_front();
    }
    openWithPlayPath(getPlayPath());
    m_player->SetSpeed(m_speed); // switching the source has set it back to normal
    return true;
}

void ZdrPlayerController::resetPlaySource()
{
    const std::lock_guard lock(m_sectionMutex);
    m_section = {};
    sectionQueue.clear();
}

ZdrPlaySection ZdrPlayerController::currentSection() const
{
    const std::lock_guard lock(m_sectionMutex);
    return m_section;
}

std::string ZdrPlayerController::getPlayPath()
{
    const Qv_DEVICE_INFO device = m_player->device();
    if (device.detail.timelineType == VIEW_TIMELINE_SD_CARD)
        return m_player->GetRtpLiveUrl();
    if (device.nationalStandard)
        return m_player->GetTcpLiveUrl();
    if (const std::string host = currentSection().url; !host.empty())
        return m_player->BuildCloudUrl(host);
    return device.apMode ? m_player->GetRtpLiveUrl() : m_player->GetTcpLiveUrl();
}

void ZdrPlayerController::openWithPlayPath(std::string path)
{
    PlayerLog::info("ZdrPlayerController::openWithPlayPath", "$$##Player Index:{},OpenWithPath", index);
    const ZdrPlaySection section = currentSection();
    auto timeline = streamurls::timeline(section.startTime, section.endTime);
    // Set before the engine opens: its first status may already be a failure, which clears the flag.
    if (opened.exchange(true)) {
        m_player->SwitchDataSource(path.c_str(), timeline.data());
        m_player->SeekToTime(0);
        return;
    }

    startCreatePlayer(path);
    m_player->SetTimeline(timeline.data());
    if (!m_player->PrepareAsync(path.c_str())) {
        opened = false;
        vosk::PlayerStatusData failure;
        failure.wParam = vosk::PLAYER_STATUS_STOPPED;
        failure.lParam = vosk::toClientCode(vosk::VERR_DATA_SOURCE);
        onPlayerStatus(failure);
    }
}

void ZdrPlayerController::startCreatePlayer(const std::string &path)
{
    const unsigned timeoutMs = qv::PlayerPlayTimeout() * 1000;
    m_player->SetConnRecvTimeOut(timeoutMs, timeoutMs);
    m_player->EnableHardwareDecoder(hardwareDecoding);
    m_player->SetCorvaneIo(this);
    PlayerLog::info("ZdrPlayerController::startCreatePlayer", "$$##Player Index:{},playUrl:{}", index,
                    streamurls::describe(path));
    m_player->ApplyEngineSettings();
    m_player->SetMediaPlayerCallback(this);
}

int ZdrPlayerController::IoOpen(void *)
{
    constexpr char logName[] = "ZdrPlayerController::IoOpen";
    PlayerLog::info(logName, "Ossory Index:{},ZdrPlayerController::IoOpen start", index);
    IoReopen(nullptr);
    PlayerLog::info(logName, "Ossory Index:{},ZdrPlayerController::IoOpen end", index);
    return 0;
}

int ZdrPlayerController::IoReopen(void *)
{
    const ZdrPlaySection section = currentSection();
    m_player->StartStream(section.startTime, section.endTime);
    return 0;
}

int ZdrPlayerController::IoClose()
{
    constexpr char logName[] = "ZdrPlayerController::IoClose";
    PlayerLog::info(logName, "Ossory Index:{},ZdrPlayerController::IoClose start", index);
    m_player->StopStream();
    PlayerLog::info(logName, "Ossory Index:{},ZdrPlayerController::IoClose end", index);
    return 0;
}

int ZdrPlayerController::IoRead(char *buffer, int capacity)
{
    const int size = m_player->ReadData(reinterpret_cast<std::uint8_t *>(buffer), capacity);
    if (size == KESH::ERR_FELL_BEHIND) {
        vosk::PlayerStatusData message;
        message.wParam = vosk::PLAYER_STATUS_MESSAGE;
        message.lParam = size;
        onPlayerStatus(message);
    }
    return size;
}
