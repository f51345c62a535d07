/*
 * Runs the life and playback of one player by passing client calls on to a shared CVoskWinDrosk,
 * or straight to the engine that it owns. Methods first take their own reference through loader(),
 * so DestroyPlayer on another thread can empty m_pMorvath without freeing the object under a
 * running call. CreatePlayer has to come first: until then operations report failure and getters
 * return a default. Opening follows a fixed order in which the old source is reset, the options of
 * the new one are set, and only then is it opened.
 */
#include <Ossory/Ossory.h>

#include "OssoryTrace.h"
#include "WinDrosk.h"

#include <Ardley/Results.h>

namespace vosk {
namespace {

// Keeps the loader alive for as long as its engine is used: the engine refers to the loader's configuration.
struct EngineAccess
{
    // The test reads the member `loader`, not the parameter, which has been moved from by then.
    // Without a player, or with a player that has no engine, the object converts to false and must
    // not be dereferenced.
    explicit EngineAccess(std::shared_ptr<CVoskWinDrosk> owner)
        : loader(std::move(owner)), engine(loader ? loader->engine() : nullptr)
    {
    }
    explicit operator bool() const { return engine != nullptr; }
    IOssory *operator->() const { return engine.get(); }

    // The order of these two members matters: the loader is initialised first, since the engine
    // comes from it, and is released last.
    const std::shared_ptr<CVoskWinDrosk> loader;
    const std::shared_ptr<IOssory> engine;
};

bool isSourceOpen(unsigned status)
{
    // Any other status counts as open, including PLAYER_STATUS_COMPLETED, so a recording that has
    // run to its end is switched in place.
    return status != PLAYER_STATUS_NONE && status != PLAYER_STATUS_STOPPED;
}

} // namespace

// The display configuration is made here and not in CreatePlayer, so view settings made earlier
// are kept, and a player created after DestroyPlayer gets the same ones.
COssory::COssory(unsigned index) : pDisplayConfig(std::make_shared<DisplayConfig>()), dwIndex(index) {}

COssory::~COssory()
{
    // Does nothing further if the client has already called DestroyPlayer, since the pointer is
    // empty then.
    DestroyPlayer();
}

std::string COssory::GetVersion()
{
    return EngineVersion;
}

std::shared_ptr<CVoskWinDrosk> COssory::loader() const
{
    return std::atomic_load(&m_pMorvath);
}

int COssory::CreatePlayer(WindowHandle window, LogLevel level, LogFunction log)
{
    // Comes before the first trace, so that the lines below already follow the new level and
    // function.
    VoskLog::instance().init(level, log);
    OSSORY_TRACE("CreatePlayer in. playerversion:%s", EngineVersion);
    auto player = loader();
    // A repeated call keeps the existing player and only renews the window, the handle and the
    // index below.
    if (!player) {
        player = std::make_shared<CVoskWinDrosk>(window, this, pDisplayConfig);
        std::atomic_store(&m_pMorvath, player);
    }
    pDisplayConfig->setPlain(DISPLAY_CONFIG_WINDOW, window);
    player->SetOption(Vosk_OPT_ENGINE_PLAYER_HANDLE, this);
    player->config().GetConfigBaseData().dwPlayerIndex = dwIndex;
    return 1;
}

void COssory::DestroyPlayer()
{
    OSSORY_TRACE_ENTRY();
    // The exchange hands the pointer to one caller only, so two simultaneous calls cannot both
    // close the player. Calls still running hold their own references, and the last of them frees
    // it.
    if (const auto player = std::atomic_exchange(&m_pMorvath, {}))
        player->Close();
}

void COssory::SetMediaPlayerCallback(IOssoryCallback *callback)
{
    OSSORY_TRACE_ENTRY();
    if (const auto player = loader())
        player->SetMediaPlayerCallback(callback);
}

void COssory::SetCorvaneIo(IExternalCorvaneIo *io)
{
    OSSORY_TRACE_ENTRY();
    if (const auto player = loader())
        player->SetCorvaneIo(io);
}

void COssory::SetExternalLogCallback(IExternalLogCallback *callback)
{
    OSSORY_TRACE_ENTRY();
    if (const auto player = loader())
        player->SetExternalLogCallback(callback);
}

void COssory::SetOnMdcTraceInfo(void (*function)(MdcFilterResult &))
{
    OSSORY_TRACE_ENTRY();
    if (const auto player = loader())
        player->SetOnMdcTraceInfo(function);
}

int COssory::PrepareAsync(const char *url, const char *headers)
{
    OSSORY_TRACE_ENTRY();
    const auto player = loader();
    if (!player || !url || !*url)
        return 0;
    player->Reset();
    SetEngineOption(Vosk_OPT_SOURCE_HTTP_HEADER, headers);
    return player->Open(url);
}

int COssory::SwitchDataSource(const char *url, std::int64_t *timeline)
{
    const auto player = loader();
    if (!player || !url)
        return 0;
    const unsigned status = player->GetPlayerStatus();
    OSSORY_TRACE("SwitchDataSource uiStatus:%u.", status);
    // The first element is the number of pairs. A null timeline is let through, an empty one is
    // refused before the current source is touched.
    if (timeline && timeline[0] == 0) {
        OSSORY_TRACE("SwitchDataSource timelineList error.");
        return 0;
    }
    SwitchSource(*player, url, isSourceOpen(status), Vosk_OPT_SOURCE_IPCAMERA_TIMELINE, timeline);
    return 1;
}

int COssory::SwitchDataSource(const char *url, const std::vector<_GopMetaFile> &gopMetaList)
{
    const auto player = loader();
    if (!player)
        return 0;
    if (!url || !*url) {
        OSSORY_TRACE("SwitchDataSource out dataSourceURL is null.");
        return 0;
    }
    const unsigned status = player->GetPlayerStatus();
    OSSORY_TRACE("SwitchDataSource uiStatus:%u.", status);
    return SwitchSource(*player, url, isSourceOpen(status), Vosk_OPT_SOURCE_GOP_META_LIST, &gopMetaList);
}

// Shared end of both overloads. While playing, the list is replaced and the source switched
// without a reset; after PLAYER_STATUS_STOPPED the player is reset and opened anew. The list is
// set after Reset and before the source is used, so that it belongs to the new source.
int COssory::SwitchSource(CVoskWinDrosk &player, const char *url, bool inPlace, unsigned listOption, const void *list)
{
    if (inPlace) {
        OSSORY_TRACE("SwitchDataSource dataSourceURL:%s.", url);
    } else {
        OSSORY_TRACE("SwitchDataSource reset and reopen.");
        player.Reset();
    }
    SetEngineOption(listOption, list);
    return inPlace ? player.SwitchDataSource(url) : player.Open(url);
}

int COssory::PushMediaData(unsigned char *data, unsigned length)
{
    const auto player = loader();
    // Here 0 means accepted, so a missing player has to yield an error code and not 0.
    return player ? player->PushMediaData(data, length) : toClientCode(VERR_PLAYER_NOT_INIT);
}

int COssory::Start()
{
    OSSORY_TRACE_ENTRY();
    const auto player = loader();
    return player && player->Play();
}

int COssory::Pause()
{
    OSSORY_TRACE_ENTRY();
    const auto player = loader();
    return player && player->Pause();
}

int COssory::Stop()
{
    OSSORY_TRACE_ENTRY();
    const auto player = loader();
    return player && player->Stop(false);
}

void COssory::CancelOpening()
{
    OSSORY_TRACE_ENTRY();
    // Only raises a flag in the option data, without going through a player operation. It stays
    // raised until Close lowers it.
    if (const auto player = loader())
        player->config().GetConfigBaseData().bOpenCancelled = 1;
}

int COssory::Close()
{
    OSSORY_TRACE_ENTRY();
    const auto player = loader();
    if (!player)
        return 0;
    player->Stop(true);
    const int result = player->Close();
    // Lowered last, so that an opening still under way during the stop and the close keeps seeing
    // the request to give up.
    player->config().GetConfigBaseData().bOpenCancelled = 0;
    return result;
}

int COssory::SeekToTime(unsigned position)
{
    OSSORY_TRACE_ENTRY();
    const EngineAccess engine(loader());
    // The engine answers with result codes; the comparison turns them into the 1 or 0 that clients
    // expect.
    return engine && engine->Seek(position) == VERR_NONE;
}

int COssory::SetSpeed(float rate)
{
    OSSORY_TRACE_ENTRY();
    const auto player = loader();
    // Written as a negated range so that NaN, for which both comparisons are false, is refused
    // too. 0 is allowed.
    if (!player || !(rate >= 0 && rate <= 64.000001))
        return 0;
    // A rate within a millionth of 1 counts as normal speed, so a value such as 0.9999995 from a
    // client's arithmetic does not select rate mode.
    return player->SetSpeed(rate > 0.999999 && rate < 1.000001 ? PLAY_MODE_NORMAL : PLAY_MODE_RATE, rate);
}

int COssory::SetVolume(int volume)
{
    OSSORY_TRACE_ENTRY();
    const auto player = loader();
    return player && player->SetVolume(volume);
}

int COssory::GetVolume()
{
    OSSORY_TRACE_ENTRY();
    const EngineAccess engine(loader());
    // -1 tells that there is no player; a player whose engine does not exist yet gives 0.
    int volume = engine.loader ? 0 : -1;
    if (engine)
        engine->GetVolume(&volume);
    return volume;
}

int COssory::GetPosition()
{
    int position = 0;
    if (const EngineAccess engine{loader()})
        engine->GetPosition(&position);
    OSSORY_TRACE("GetPosition, dwPosition:%d.", position);
    return position;
}

int COssory::GetPositionUTC(std::int64_t *time)
{
    OSSORY_TRACE_ENTRY();
    const EngineAccess engine(loader());
    return engine && engine->GetPositionUTC(time) == VERR_NONE;
}

unsigned COssory::GetDuration()
{
    OSSORY_TRACE_ENTRY();
    _tag_clip_info clip;
    if (const EngineAccess engine{loader()})
        engine->GetClipInfo(&clip);
    return clip.dwDuration;
}

__tag_vosk_rect COssory::GetVideoSize()
{
    OSSORY_TRACE_ENTRY();
    _tag_video_info video;
    if (const EngineAccess engine{loader()})
        engine->GetVideoInfo(&video);
    return {0, 0, std::int32_t(video.dwPicWidth), std::int32_t(video.dwPicHeight)};
}

unsigned COssory::GetPlayerStatus()
{
    OSSORY_TRACE_ENTRY();
    const auto player = loader();
    // The 0 is PLAYER_STATUS_NONE, which isSourceOpen also treats as closed.
    return player ? player->GetPlayerStatus() : 0;
}

int COssory::StartRecord(const char *path, int withWaterMark)
{
    OSSORY_TRACE("StartRecord, in bWithWaterMarker:%d. ", withWaterMark);
    const auto player = loader();
    return player && player->StartRecord(path, withWaterMark);
}

int COssory::StopRecord()
{
    OSSORY_TRACE_ENTRY();
    const EngineAccess engine(loader());
    return engine && engine->StopRecord() == VERR_NONE;
}

} // namespace vosk
