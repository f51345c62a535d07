#include "Drosk.h"

#include "player/PlayerMain.h"

#include <Drosk/MediaPlayerInstance.h>

int CreateMediaPlayerInstance(vosk::IOssory **player)
{
    if (!player)
        return vosk::VERR_INVALID_PARAM;
    auto *owner = new std::shared_ptr<vosk::IOssory>(std::make_shared<vosk::CVoskDrosk>());
    *player = owner->get();
    (*player)->setSharedSelf(owner);
    return vosk::VERR_NONE;
}

int ReleaseMediaPlayerInstance(vosk::IOssory *player)
{
    if (!player)
        return vosk::VERR_INVALID_PARAM;
    const std::unique_ptr<std::shared_ptr<vosk::IOssory>> owner(player->getSharedSelf());
    player->setSharedSelf(nullptr);
    return vosk::VERR_NONE;
}

namespace vosk {
namespace {

constexpr char Module[] = "Drosk";

} // namespace

CVoskDrosk::CVoskDrosk() = default;

CVoskDrosk::~CVoskDrosk()
{
    ObserveDisplayMode(nullptr);
    CVoskDrosk::Close();
    if (GlobalConfiger *config = m_pConfiger)
        config->RemoveObserver(this);
}

int CVoskDrosk::Open(void *url)
{
    std::lock_guard lock(apiMutex);
    GlobalConfiger *config = m_pConfiger;
    if (!url || !config)
        return url ? VERR_NOT_INIT : VERR_INVALID_PARAM;
    if (unsigned state = 0; GetPlaybackStatus(&state) == VERR_NONE && state != WJ2_STATE_PLAYER_STOPPED)
        return VERR_NOT_READY;
    MODULE_TRACE("CVoskDrosk(%p)::Open  URL[%s]", this, static_cast<const char *>(url));

    CloseSource();
    // The configuration outlives its sources: the error and the times of the last one do not apply to this one.
    const std::int64_t openTime = monotonicMs();
    config->setPlayer(this);
    config->GetLogCollection().ClearLCData();
    config->GetLogCollection().GetLCData().llSessionId = openTime;
    config->GetConfigBaseData().dwBitrate = 0;
    config->SetStartTime4WaterMarker(0);
    config->SetStartTimeDiff(0);

    int result = CreateNewDemuxer(static_cast<const char *>(url));
    if (result != VERR_NONE)
        MODULE_TRACE("CVoskDrosk::Open(%d) [ERROR] CreateNewDemuxer res = %d", __LINE__, result);
    else if ((result = OpenPlayer(openTime)))
        MODULE_TRACE("CVoskDrosk::Open(%d) [ERROR]  m_pPlayer->Open res = %d", __LINE__, result);
    if (result != VERR_NONE) {
        MODULE_TRACE("CVoskDrosk(%p)::Open Failed, result = %d", this, result);
        Close();
    }
    return result;
}

int CVoskDrosk::CreateNewDemuxer(const char *url)
{
    GlobalConfiger *config = m_pConfiger;
    DisplayParam display = displayParam.load();
    auto demuxer = std::make_unique<CVoskDemuxer>();
    demuxer->SetConfig(Vosk_OPT_DISPLAY_CONFIG, m_pDisplayConfig);
    demuxer->SetConfig(Vosk_OPT_ENGINE_CONFIGER_OBJECT, config);
    demuxer->SetConfig(Vosk_OPT_RENDERER_DISPLAY_PARAM, &display);
    config->AttachObserver(demuxer.get());
    MODULE_TRACE("CVoskDrosk::CreateNewDemuxer successfully");

    const int result = demuxer->Open(url);
    demuxer->GetConfig(Vosk_OPT_DEMUXER_CODECERRSET, &codecErrSet);
    if (result == VERR_UNSUPPORTED)
        codecErrSet |= CODEC_ERROR_SOURCE;
    if (codecErrSet == (CODEC_ERROR_VIDEO | CODEC_ERROR_AUDIO))
        return VERR_MEDIACODEC_UNSUPPORT;
    if (result != VERR_NONE)
        return result;
    m_pVoskDemuxer = std::move(demuxer);
    m_publishedDemuxer.publish(m_pVoskDemuxer.get());
    return VERR_NONE;
}

int CVoskDrosk::OpenPlayer(std::int64_t openTime)
{
    GlobalConfiger *config = m_pConfiger;
    m_pPlayer = std::make_unique<CVoskPlayerMain>(*config, m_pDisplayConfig, openTime);
    const auto [callback, user] = pendingCallback.load();
    m_pPlayer->RegisterPlayerCallback(callback, user);
    m_pPlayer->SetStereoVolume(leftVolume, rightVolume);

    void *clock = nullptr;
    m_pPlayer->GetConfig(Vosk_OPT_UTILITY_TIME_MANAGER, &clock);
    m_pVoskDemuxer->SetConfig(Vosk_OPT_UTILITY_TIME_MANAGER, clock);
    m_pPlayer->NotifyCodecErrors(codecErrSet);
    if (const int result = m_pPlayer->Open(m_pVoskDemuxer.get()))
        return result;

    void *eventRecord = nullptr;
    m_pPlayer->GetConfig(Vosk_OPT_SOURCE_EVENT_CALLBACK, &eventRecord);
    config->SetConfig(Vosk_OPT_SOURCE_EVENT_CALLBACK, eventRecord);
    m_publishedPlayer.publish(m_pPlayer.get());
    // Only now: the client may answer the thread's first report with any call.
    m_pPlayer->StartThread();
    return VERR_NONE;
}

int CVoskDrosk::Close()
{
    std::lock_guard lock(apiMutex);
    if (GlobalConfiger *config = m_pConfiger; config && m_pVoskDemuxer) {
        const WJConfigerBaseData &options = config->GetConfigBaseData();
        MODULE_TRACE("CVoskDrosk(%p)[index:%d]::Close() player handle(%p) ", this, options.dwPlayerIndex.load(),
                     options.hPlayerHandle.load());
    }
    return CloseSource();
}

// Everybody who may still call the player or the demuxer is sent away before these are closed.
int CVoskDrosk::CloseSource()
{
    int result = VERR_NONE;
    if (m_pPlayer) {
        m_pPlayer->StopAndWait();
        m_pConfiger.load()->SetConfig(Vosk_OPT_SOURCE_EVENT_CALLBACK, nullptr);
        m_publishedPlayer.withdraw();
        result = m_pPlayer->Close();
    }
    if (m_pVoskDemuxer) {
        m_publishedDemuxer.withdraw();
        result = m_pVoskDemuxer->Close();
    }
    m_pPlayer.reset();
    m_pVoskDemuxer.reset();
    return result;
}

int CVoskDrosk::GetClipInfo(_tag_clip_info *info)
{
    const auto demuxer = m_publishedDemuxer.use();
    const int result = !info ? VERR_INVALID_PARAM : demuxer ? demuxer->GetClipInfo(info) : VERR_NOT_READY;
    if (result == VERR_NONE)
        MODULE_TRACE("CVoskDrosk::GetClipInfo duration:%u, bitrate:%u, bHasAudio:%d, bHasVideo:%d", info->dwDuration,
                     info->dwBitrate, info->bHasAudio, info->bHasVideo);
    return result;
}

int CVoskDrosk::GetAudioInfo(_tag_audio_info *info)
{
    const auto demuxer = m_publishedDemuxer.use();
    const int result = !info ? VERR_INVALID_PARAM : demuxer ? demuxer->GetAudioInfo(info) : VERR_NOT_READY;
    if (result == VERR_NONE)
        MODULE_TRACE("CVoskDrosk::GetAudioInfo type:0x%x, sample rate:%u, channels:%u, duration:%u", info->dwAudioType,
                     info->dwSamplingRate, info->dwChannel, info->dwDuration);
    return result;
}

int CVoskDrosk::GetVideoInfo(_tag_video_info *info)
{
    const auto demuxer = m_publishedDemuxer.use();
    const int result = !info ? VERR_INVALID_PARAM : demuxer ? demuxer->GetVideoInfo(info) : VERR_NOT_READY;
    if (result == VERR_NONE)
        MODULE_TRACE("CVoskDrosk::GetVideoInfo type:0x%x, size:%ux%u, bitrate:%u, frame rate:%f, rotation:%u",
                     info->dwVideoType, info->dwPicWidth, info->dwPicHeight, info->dwBitrate, info->fFrameRate,
                     info->dwRotationDegree);
    return result;
}

int CVoskDrosk::RegisterPlayerCallback(PlayerCallback callback, std::int64_t user)
{
    const auto player = m_publishedPlayer.use();
    if (!player)
        pendingCallback = std::pair(callback, user);
    return player && callback ? player->RegisterPlayerCallback(callback, user) : VERR_NONE;
}

int CVoskDrosk::RegisterMp4MuxCallBack(RecordCallback callback, std::int64_t user)
{
    const auto player = m_publishedPlayer.use();
    return player ? player->RegisterMp4MuxCallBack(callback, user) : VERR_NOT_INIT;
}

int CVoskDrosk::StartRecord(const char *path)
{
    std::lock_guard lock(apiMutex);
    if (!m_pPlayer)
        return VERR_NOT_INIT;
    m_pPlayer->SetConfig(Vosk_OPT_UTILITY_MP4MUX_REOCORD_FILEPATH, const_cast<char *>(path ? path : ""));
    return m_pPlayer->StartRecord(false, false);
}

int CVoskDrosk::StopRecord()
{
    std::lock_guard lock(apiMutex);
    return m_pPlayer ? m_pPlayer->StopRecord(true) : VERR_NOT_INIT;
}

int CVoskDrosk::Play()
{
    std::lock_guard lock(apiMutex);
    return m_pPlayer ? m_pPlayer->Play() : VERR_NOT_READY;
}

int CVoskDrosk::Pause()
{
    std::lock_guard lock(apiMutex);
    return m_pPlayer ? m_pPlayer->Pause() : VERR_NOT_READY;
}

int CVoskDrosk::Stop(int wait)
{
    std::unique_lock lock(apiMutex, std::defer_lock);
    if (wait)
        lock.lock();
    else if (!lock.try_lock())
        return VERR_NOT_READY;
    return m_pPlayer ? m_pPlayer->Stop() : VERR_NOT_READY;
}

int CVoskDrosk::Seek(unsigned position)
{
    std::lock_guard lock(apiMutex);
    if (!m_pPlayer)
        return VERR_NOT_READY;
    const int result = m_pPlayer->Seek(position);
    if (position == 0)
        m_pConfiger.load()->SetStartTimeDiff(0);
    return result;
}

int CVoskDrosk::Snapshot(_tagVoskSnapshotInfo **request)
{
    std::lock_guard lock(apiMutex);
    return m_pPlayer ? m_pPlayer->Snapshot(request) : VERR_NOT_READY;
}

int CVoskDrosk::SwitchDataSource(char *url)
{
    std::lock_guard lock(apiMutex);
    if (!url)
        return VERR_INVALID_PARAM;
    if (!m_pPlayer)
        return VERR_NOT_READY;
    PlayerMode normal;
    SetPlayerConfig(Vosk_OPT_ENGINE_MODE, &normal);
    return m_pVoskDemuxer->SwitchDataSource(url);
}

int CVoskDrosk::PushMediaData(unsigned char *data, unsigned length)
{
    if (const auto demuxer = m_publishedDemuxer.use())
        return demuxer->PushMediaData(data, length);
    VOSK_TRACE("CVoskDrosk::PushMediaData m_pVoskDemuxer not init\r\n");
    return VERR_PLAYER_NOT_INIT;
}

int CVoskDrosk::GetPlayerPosition(std::int64_t &position)
{
    const auto player = m_publishedPlayer.use();
    std::uint32_t played = 0;
    if (!player || player->GetPosition(&played) != VERR_NONE)
        return VERR_NOT_READY;
    position = std::int64_t(played) + m_pConfiger.load()->GetStartTimeDiff();
    return VERR_NONE;
}

int CVoskDrosk::GetPosition(int *position)
{
    std::int64_t played = 0;
    const int result = position ? GetPlayerPosition(played) : VERR_INVALID_PARAM;
    if (result == VERR_NONE)
        *position = int(std::max<std::int64_t>(0, played));
    return result;
}

int CVoskDrosk::GetPositionUTC(std::int64_t *time)
{
    std::int64_t played = 0;
    const int result = time ? GetPlayerPosition(played) : VERR_INVALID_PARAM;
    if (result == VERR_NONE)
        *time = played + m_pConfiger.load()->GetStartTime4WaterMarker();
    return result;
}

int CVoskDrosk::GetPlaybackStatus(unsigned *state)
{
    const auto player = m_publishedPlayer.use();
    return player ? player->GetPlaybackStatus(state) : VERR_NOT_READY;
}

int CVoskDrosk::GetBufferingPercent(unsigned *percent)
{
    const auto player = m_publishedPlayer.use();
    return player ? player->GetBufferingPercent(percent) : VERR_NOT_READY;
}

int CVoskDrosk::GetVolume(int *volume)
{
    const auto player = m_publishedPlayer.use();
    return player ? player->GetVolume(volume) : VERR_NOT_READY;
}

int CVoskDrosk::SetStereoVolume(int left, int right)
{
    if (!isVolume(left) || !isVolume(right))
        return VERR_INVALID_PARAM;
    leftVolume = left;
    rightVolume = right;
    if (const auto player = m_publishedPlayer.use())
        player->SetStereoVolume(left, right);
    return VERR_NONE;
}

void CVoskDrosk::GetLogCollectionStopped(char *buffer, int switched)
{
    if (GlobalConfiger *config = m_pConfiger)
        config->GetLogCollection().GetLogCollectionStopped(config, buffer, switched);
}

void CVoskDrosk::GetLogCollectionRenderingStart(char *buffer, unsigned kind)
{
    if (GlobalConfiger *config = m_pConfiger)
        config->GetLogCollection().GetLogCollectionRenderingStart(config, buffer, kind);
}

void CVoskDrosk::setUIDisplay()
{
    if (const auto player = m_publishedPlayer.use())
        player->RequestRedraw();
}

void CVoskDrosk::setLastError(int code)
{
    if (const auto player = m_publishedPlayer.use())
        player->SetLastError(code);
}

} // namespace vosk
