/*
 * Controls one engine at a time on behalf of the client. Open builds an engine, connects it to the
 * configuration and to the status callback, and publishes it in m_pPlayer; the other calls take a
 * shared pointer from there and return a failure when it is null. Volume, speed, display
 * rectangles and stored options are kept outside the engine, so they survive its release and can
 * be set before Open. Dropping from high speed on a recording restarts the source at the current
 * position.
 */
#include "WinDrosk.h"

#include <Ardley/Results.h>
#include <Ardley/VoskLog.h>
#include <Drosk/MediaPlayerInstance.h>

#include <json/json.h>

#include <algorithm>
#include <cstring>
#include <optional>

namespace vosk {
namespace {

// Above this rate a source sends only a part of its frames.
constexpr float HighSpeedRate = 4.001f;

// These go to the configuration and not straight to the engine, so they can be set while no source
// is open.
constexpr OptionId StoredOptions[] = {
    Vosk_OPT_UTILITY_USE_SOUNDTOUCH,      Vosk_OPT_UTILITY_LOG_COLLECT,        Vosk_OPT_LOG_COLLECT_LEVEL,
    Vosk_OPT_UTILITY_AUDIO_OUTPUT_PARAM,  Vosk_OPT_ENGINE_CODEC_MODE,          Vosk_OPT_ENGINE_PLAYER_HANDLE,
    Vosk_OPT_SOURCE_IPCAMERA_TIMELINE,    Vosk_OPT_SOURCE_GOP_META_LIST,       Vosk_OPT_SOURCE_HTTPS_CERT_FILE,
    Vosk_OPT_SOURCE_REQUEST_ID,           Vosk_OPT_SOURCE_LIVE_DYNAMIC_BUFFER, Vosk_OPT_SOURCE_LIVE_MAX_DYNAMIC_BUF_LEN,
    Vosk_OPT_SOURCE_HTTP_HEADER,          Vosk_OPT_SOURCE_CONN_TIMEOUT,        Vosk_OPT_SOURCE_RECV_TIMEOUT,
    Vosk_OPT_SOURCE_RECONNECT_COUNT,      Vosk_OPT_SOURCE_REALTIME_FPS_ENABLE, Vosk_OPT_RENDERER_OPENGLES_SUPPORT,
    Vosk_OPT_RENDERER_FISHEYE_MODE,       Vosk_OPT_RENDERER_ROTATION_ANGLE,    Vosk_OPT_RENDERER_SCALE_RATIO,
    Vosk_OPT_RENDERER_LIMITED_EVALUATION, Vosk_OPT_RENDERER_FONT_PATH,
};

// Stored options that observers of the configuration are also told about at once. StoreOption is
// the only reader, so an id listed here has an effect only if StoredOptions has it too.
constexpr OptionId AnnouncedOptions[] = {
    Vosk_OPT_UTILITY_USE_SOUNDTOUCH, Vosk_OPT_SOURCE_IPCAMERA_TIMELINE, Vosk_OPT_SOURCE_GOP_META_LIST,
    Vosk_OPT_SOURCE_HTTP_HEADER,     Vosk_OPT_RENDERER_FISHEYE_MODE,    Vosk_OPT_RENDERER_SCALE_RATIO,
};

template <std::size_t N>
bool contains(const OptionId (&ids)[N], unsigned id)
{
    return std::find(ids, ids + N, id) != ids + N;
}

// An edge playback address carries its start time; nothing for any other address.
std::optional<std::string> ReorgnizeDataSource(const std::string &url, std::int64_t startTime)
{
    static const std::string scheme = "edgeplayback://";
    const std::size_t position = url.find(scheme);
    Json::Value parameters;
    try {
        // The object test must precede the assignment below, because JsonCpp does not allow a
        // member to be set on an array or a plain value.
        if (position == std::string::npos || !Json::Reader().parse(url.substr(position + scheme.size()), parameters) ||
            !parameters.isObject())
            return std::nullopt;
    } catch (const Json::Exception &) {
        return std::nullopt;
    }
    parameters["startTime"] = Json::Int64(startTime);
    return scheme + Json::FastWriter().write(parameters);
}

} // namespace

CVoskWinDrosk::CVoskWinDrosk(WindowHandle window, COssory *owner, std::shared_ptr<DisplayConfig> displayConfig)
    : pDisplayConfig(std::move(displayConfig)), pMediaPlayer(owner), displayParam(DisplayParam{window, {}, {}})
{
}

// The engine goes first because its callbacks hold a raw pointer to this object. Statuses that it
// reports while closing are then dropped together with the queue.
CVoskWinDrosk::~CVoskWinDrosk()
{
    VOSK_TRACE("CVoskWinDrosk(%p)[index:%d]::~CVoskWinDrosk, in. player handle(%p)\r\n", this, index(), pMediaPlayer);
    ReleaseEngine();
    m_dispatcher.stop();
    VOSK_TRACE("CVoskWinDrosk(%p)::~CVoskWinDrosk, out.\r\n", this);
}

// A null address returns before anything is touched, so the current source stays open. Otherwise
// the old engine is released first, even if the new source then fails to open.
int CVoskWinDrosk::Open(const char *url)
{
    if (!url)
        return 0;
    VOSK_TRACE("CVoskWinDrosk(%p)[index:%d]::Open, in. player handle(%p), szURL:%s\r\n", this, index(), pMediaPlayer,
               url);
    std::lock_guard lock(openMutex);
    ReleaseEngine();
    // Started before the engine exists, because post() drops statuses while there is no queue. A
    // dispatcher left running by an earlier Open is simply kept.
    m_dispatcher.start(index());

    IOssory *player = nullptr;
    if (CreateMediaPlayerInstance(&player) != VERR_NONE)
        return 0;
    player->SetConfig(Vosk_OPT_DISPLAY_CONFIG, pDisplayConfig.get());
    player->RegisterPlayerCallback(&PlayerStatusCallback, reinterpret_cast<std::int64_t>(this));
    player->SetConfig(Vosk_OPT_ENGINE_CONFIGER_OBJECT, pConfiger.get());
    pConfiger->GetConfigBaseData().bLiveNeedBuffer = 1;
    pConfiger->AttachObserver(player);
    WJ2LOGCONFIG logConfig{256, "c:"};
    pConfiger->SetConfig(Vosk_OPT_ENGINE_LOG_CONFIGURE, &logConfig);
    // SetConfig takes a pointer, so the engine is given a local copy and not the guarded member.
    DisplayParam display = displayParam.load();
    player->SetConfig(Vosk_OPT_RENDERER_DISPLAY_PARAM, &display);
    // Published before the engine opens the source, since HandleReport calls engine() for reports
    // that may arrive during the opening. Without it they would be posted with no engine to close.
    m_pPlayer = *player->getSharedSelf();
    player->SetStereoVolume(dwVolume, dwVolume);

    // On failure the engine stays in m_pPlayer until a later call releases it, and the address
    // stays empty as ReleaseEngine left it.
    if (player->Open(const_cast<char *>(url)) != VERR_NONE)
        return 0;
    pDataSourceUrl = std::string(url);
    VOSK_TRACE("CVoskWinDrosk(%p)::Open, out.\r\n", this);
    return 1;
}

// Open, Reset and Close call this with openMutex held. The local shared pointer keeps the engine
// alive after m_pPlayer is cleared, until its instance has been released. Without an engine only
// the state of the source is cleared.
void CVoskWinDrosk::ReleaseEngine()
{
    if (const auto player = engine()) {
        player->Close();
        m_pPlayer = std::shared_ptr<IOssory>();
        ReleaseMediaPlayerInstance(player.get());
    }
    bBuffering = false;
    szStartJson = std::string();
    szStopJson = std::string();
    pDataSourceUrl = std::string();
}

int CVoskWinDrosk::Reset()
{
    VOSK_TRACE("CVoskWinDrosk(%p)[index:%d]::Reset, in. player handle(%p)\r\n", this, index(), pMediaPlayer);
    std::lock_guard lock(openMutex);
    ReleaseEngine();
    // Cleared after the release, so that a status reported while the engine closes does not remain
    // as the last one.
    dwLastStatus = PLAYER_STATUS_NONE;
    return 1;
}

int CVoskWinDrosk::Close()
{
    VOSK_TRACE("CVoskWinDrosk(%p)[index:%d]::Close, in. player handle(%p)\r\n", this, index(), pMediaPlayer);
    {
        std::lock_guard lock(openMutex);
        ReleaseEngine();
    }
    // Without the mutex: the delivery that this waits for may call the player.
    m_dispatcher.stop();
    // The next Open delivers nothing to the client until a callback has been set again.
    m_dispatcher.setCallback(nullptr);
    return 1;
}

// Stops and closes the engine but leaves it in m_pPlayer. The result is that of closing; the
// result of stopping is only logged.
int CVoskWinDrosk::Stop(bool force)
{
    // Already stopped: the client gets another "stopped" status and the engine is not stopped
    // again. Passing force skips this shortcut.
    if (dwLastStatus == PLAYER_STATUS_STOPPED && !force) {
        HandleReport({ENGINE_STATUS_STOP});
        return 1;
    }
    std::lock_guard lock(openMutex);
    const auto player = engine();
    if (!player) {
        VOSK_TRACE("CVoskWinDrosk(%p)[index:%d]::Stop, out2. player handle(%p)\r\n", this, index(), pMediaPlayer);
        return 0;
    }
    std::int32_t isShown = 0;
    player->SetConfig(Vosk_OPT_RENDERER_STATUS, &isShown);
    int result = player->Stop(1);
    VOSK_TRACE("CVoskWinDrosk::Stop end res:%d, close begin\r\n", result);
    result = player->Close();
    VOSK_TRACE("CVoskWinDrosk::Stop end, close end:%d\r\n", result);
    // The client waits for this status, also after a clip that has ended by itself.
    if (dwLastStatus == PLAYER_STATUS_COMPLETED && !force)
        HandleReport({ENGINE_STATUS_STOP});
    return result == VERR_NONE;
}

int CVoskWinDrosk::Play()
{
    const auto player = engine();
    if (!player)
        return 0;
    const int result = player->Play();
    // Applies the mode last given to SetSpeed, which may have been called before there was an
    // engine.
    PlayerMode mode = playerMode.load();
    player->SetConfig(Vosk_OPT_ENGINE_MODE, &mode);
    return result == VERR_NONE;
}

int CVoskWinDrosk::Pause()
{
    const auto player = engine();
    return player && player->Pause() == VERR_NONE;
}

int CVoskWinDrosk::SetVolume(int volume)
{
    VOSK_TRACE("CVoskWinDrosk(%p)::SetVolume lVolume:%d.\r\n", this, volume);
    // A volume in range is remembered for the next Open even when there is no engine now and the
    // result is 0.
    if (volume >= 0 && volume <= 100)
        dwVolume = volume;
    const auto player = engine();
    return player && player->SetStereoVolume(volume, volume) == VERR_NONE;
}

// The wanted mode is stored first, so without an engine the call still succeeds and Play applies
// the mode later.
int CVoskWinDrosk::SetSpeed(PlayMode mode, float rate)
{
    PlayerMode wanted{mode, rate};
    playerMode = wanted;
    int result = VERR_NONE;
    if (const auto player = engine()) {
        result = player->SetConfig(Vosk_OPT_ENGINE_MODE, &wanted);
        // Going from 8 to 1 restarts the source, because 8 is above the limit and 1 is not. Going
        // from 4 to 1 does not, because 4 is still below 4.001 and no frames were left out.
        if (fLastRate > HighSpeedRate && rate <= HighSpeedRate && PlaysTimeline(*player)) {
            // Returning here leaves fLastRate at the high rate, so the next call with a low rate
            // tries the restart again.
            if (!RestartAtCurrentPosition(*player))
                return 0;
            // Switching the source has set the speed back to normal.
            player->SetConfig(Vosk_OPT_ENGINE_MODE, &wanted);
        }
    }
    fLastRate = rate;
    return result == VERR_NONE;
}

// A live stream has no timeline, and a file has no wall-clock time to continue from.
bool CVoskWinDrosk::PlaysTimeline(IOssory &player)
{
    // Starts at 0, so a source that does not answer the query is taken for a recording.
    std::int32_t isLive = 0;
    player.GetConfig(Vosk_OPT_SOURCE_IS_LIVE, &isLive);
    return !isLive && pConfiger->GetStartTime4WaterMarker() != 0 && !pDataSourceUrl.load().empty();
}

// Fetches the rest of the recording anew, with all of its frames.
bool CVoskWinDrosk::RestartAtCurrentPosition(IOssory &player)
{
    std::int64_t position = 0;
    if (player.GetPositionUTC(&position) != VERR_NONE) {
        VOSK_TRACE("CVoskWinDrosk(%p)::SetPlayerMode GetPositionUTC error\r\n", this);
        return false;
    }
    std::string url = pDataSourceUrl.load();
    // Holds a flag, the start and the end. Position 5000 with a known end of 9000 gives {1, 5000,
    // 9000}; with no known end (0) it gives {1, 5000, 5000}, so the end never lies before the
    // start.
    std::int64_t timeline[] = {1, position, std::max(position, llTimelineEndTime.load())};
    VOSK_TRACE("CVoskWinDrosk(%p)::SetPlayerMode high speed to low starttime:%lld, endtime:%lld, _dataSourceURL:%s\r\n",
               this, static_cast<long long>(timeline[1]), static_cast<long long>(timeline[2]), url.c_str());
    // Passes through StoreOption, which records the end time again and announces the new range to
    // the observers.
    SetOption(Vosk_OPT_SOURCE_IPCAMERA_TIMELINE, timeline);

    // Only an edge playback address has to be rewritten; for others the new range is carried by
    // the timeline option alone. The rewritten address is also stored, so a later restart begins
    // from it.
    if (const auto moved = ReorgnizeDataSource(url, position)) {
        VOSK_TRACE("CVoskWinDrosk(%p)::ReorgnizeDataSource new dataSource:%s\r\n", this, moved->c_str());
        InternalSetGopMetaList(gopMetaList.load());
        pDataSourceUrl = url = *moved;
    }
    player.SwitchDataSource(url.data());
    player.Seek(0);
    return true;
}

int CVoskWinDrosk::SwitchDataSource(const char *url)
{
    // The engine takes a writable buffer, so it gets a copy and not the caller's text.
    std::string copy = url;
    pDataSourceUrl = copy;
    const auto player = engine();
    return player && player->SwitchDataSource(copy.data()) == VERR_NONE;
}

int CVoskWinDrosk::StartRecord(const char *path, int withWaterMark)
{
    const auto player = engine();
    if (!player)
        return 0;
    // The watermark flag and the callback are set before recording begins, so they already apply
    // to its first events.
    pConfiger->GetConfigBaseData().bWithWaterMarker = withWaterMark;
    player->RegisterMp4MuxCallBack(&VoskMP4RecordCBEX, reinterpret_cast<std::int64_t>(this));
    return player->StartRecord(path) == VERR_NONE;
}

int CVoskWinDrosk::PushMediaData(unsigned char *data, unsigned length)
{
    if (const auto player = engine())
        return toClientCode(player->PushMediaData(data, length));
    VOSK_TRACE("CVoskWinDrosk::PushMediaData m_pPlayer not init\r\n");
    return toClientCode(VERR_PLAYER_NOT_INIT);
}

int CVoskWinDrosk::SetOption(unsigned id, void *value)
{
    // Values arrive as untyped pointers, and the id alone decides which type is read from them.
    // The caller must match the two.
    if (!value)
        return 0;
    if (contains(StoredOptions, id))
        return StoreOption(id, value);

    const auto player = engine();
    if (!player)
        return 0;
    DisplayParam display = displayParam.load();
    if (id == Vosk_OPT_RENDERER_DISPLAY_PARAM) {
        // Only the rectangles are taken from the caller; the window stays the one given to the
        // constructor. The merged value is kept, so the next engine starts with it too.
        display.rcDisplay = optionValue<DisplayParam>(value).rcDisplay;
        display.rcClip = optionValue<DisplayParam>(value).rcClip;
        displayParam = display;
        value = &display;
    }
    return player->SetConfig(id, value) == VERR_NONE;
}

int CVoskWinDrosk::StoreOption(unsigned id, void *value)
{
    if (id == Vosk_OPT_SOURCE_IPCAMERA_TIMELINE) {
        const auto *timeline = static_cast<const std::int64_t *>(value);
        // The array needs three elements if the first is positive: {1, 100, 900} stores an end of
        // 900, while a first element of 0 clears it.
        llTimelineEndTime = timeline[0] > 0 ? timeline[2] : 0;
        VOSK_TRACE("CVoskWinDrosk(%p)::SetOption Vosk_OPT_SOURCE_IPCAMERA_TIMELINE _llTimelineEndTime:%lld.\r\n", this,
                   static_cast<long long>(llTimelineEndTime));
    }
    // The list is a vector that is copied under the configuration's mutex, so it does not go
    // through SetConfig.
    if (id == Vosk_OPT_SOURCE_GOP_META_LIST)
        InternalSetGopMetaList(optionValue<std::vector<_GopMetaFile>>(value));
    else
        pConfiger->SetConfig(id, value);
    if (contains(AnnouncedOptions, id))
        pConfiger->NotifyObserver(id, value);
    return 1;
}

void CVoskWinDrosk::InternalSetGopMetaList(const std::vector<_GopMetaFile> &list)
{
    std::lock_guard lock(pConfiger->getMutex());
    VOSK_TRACE("CVoskWinDrosk::InternalSetGopMetaList goplist.size = %zu\r\n", list.size());
    pConfiger->GetConfigBaseData().vecGopMetaList = list;
    // This second copy lets RestartAtCurrentPosition put the list back into the configuration.
    gopMetaList = list;
}

int CVoskWinDrosk::GetOption(unsigned id, void *value)
{
    const auto player = engine();
    // An engine is required even for the values answered below from this object or its
    // configuration.
    if (!player || !value)
        return 0;
    switch (id) {
    // SendStatistics fills these texts and ReleaseEngine empties them, so they have to be read
    // before Reset, Close or the next Open.
    case Vosk_OPT_UTILITY_START_JSON:
    case Vosk_OPT_UTILITY_STOP_JSON:
        std::strcpy(static_cast<char *>(value),
                    (id == Vosk_OPT_UTILITY_START_JSON ? szStartJson : szStopJson).load().c_str());
        return 1;
    case Vosk_OPT_ENGINE_CODEC_MODE:
        optionValue<std::int32_t>(value) = pConfiger->GetConfigBaseData().bUseHWCodec;
        return 1;
    case Vosk_OPT_SOURCE_WATERMARK_START_TIME:
        optionValue<std::int64_t>(value) = pConfiger->GetStartTime4WaterMarker();
        return 1;
    default:
        return player->GetConfig(id, value) == VERR_NONE;
    }
}

// Writes to the configuration alone, so it needs no engine.
void CVoskWinDrosk::SetCorvaneIo(IExternalCorvaneIo *io)
{
    pConfiger->GetConfigBaseData().pCorvaneIo = io;
}

void CVoskWinDrosk::SetExternalLogCallback(IExternalLogCallback *callback)
{
    pConfiger->SetExternalLogCallback(callback);
}

void CVoskWinDrosk::SetOnMdcTraceInfo(void (*function)(MdcFilterResult &))
{
    pConfiger->GetConfigBaseData().pfnMdcTraceInfo = function;
}

} // namespace vosk
