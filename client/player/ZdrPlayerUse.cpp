#include "player/ZdrPlayerUse.h"

#include "player/ZdrPlayerController.h"
#include "streams/PlayerLog.h"
#include "streams/PlayerModuleConfig.h"

#include <Brannock/PlayerConfig.h>

namespace {

constexpr unsigned fullDuplexTalkOption = 9;

} // namespace

ZdrPlayerUse::ZdrPlayerUse(int playerIndex, ZdrPlayerController *controller)
    : COssory(playerIndex), m_controller(controller)
{
}

ZdrPlayerUse::~ZdrPlayerUse()
{
    ReleasePlayer();
}

int ZdrPlayerUse::ReleasePlayer()
{
    if (!m_controller)
        return 1;
    // The controller's thread calls the engine, and the engine calls the controller until it is closed.
    m_controller->endCallbackThread();
    Close();
    DestroyPlayer();
    m_controller.reset();
    return 1;
}

void ZdrPlayerUse::SetDeviceInfo(const Qv_DEVICE_INFO &device)
{
    const std::lock_guard lock(m_mutex);
    m_device = device;
    linkPlan = ZdrLinkPlan(device, qv::GetStreamMode());
}

Qv_DEVICE_INFO ZdrPlayerUse::device() const
{
    const std::lock_guard lock(m_mutex);
    return m_device;
}

void ZdrPlayerUse::SetSeekParam(const QvSeekParam &param)
{
    const std::lock_guard lock(m_mutex);
    seekParam = param;
}

void ZdrPlayerUse::ApplyEngineSettings()
{
    constexpr char logName[] = "ZdrPlayerUse::ApplyEngineSettings";
    const std::string certificate = GetCertificatePath();
    PlayerLog::info(logName, "loglvel====={}", GetEngineLogLevel());
    PlayerLog::info(logName, "caPath====={}", certificate);
    SetSplitterHttpsCertFile(certificate.c_str());
    SetVolume(1);
    std::int32_t collectsLog = 1;
    SetOption(vosk::Vosk_OPT_ENABLE_LOG_COLLECT, &collectsLog);
    std::int32_t isFullDuplex = IsFullDuplexTalk();
    SetOption(fullDuplexTalkOption, &isFullDuplex);
}

std::string ZdrPlayerUse::GetCertificatePath() const
{
    return qv::GetCertificatePath();
}

std::string ZdrPlayerUse::GetCloudIniPath() const
{
    return qv::GetCloudIniPath();
}

int ZdrPlayerUse::GetEngineLogLevel() const
{
    return qv::GetPlayerModuleConfig().playerLogLevel;
}

int ZdrPlayerUse::GetReservedLevel() const
{
    return qv::GetPlayerModuleConfig().reservedLevel;
}

KESH::EuChannelMode ZdrPlayerUse::liveLinkKind() const
{
    const std::lock_guard lock(m_mutex);
    return linkPlan.current();
}

int ZdrPlayerUse::NextLinkPlanIndex()
{
    const std::lock_guard lock(m_mutex);
    return linkPlan.advance();
}

bool ZdrPlayerUse::isLive() const
{
    return m_controller && !m_controller->isPlayback();
}
