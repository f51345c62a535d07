/*
 * Forwards the host's playback, query, snapshot and recording calls to a CMorvath engine, which in
 * turn owns the player of the current source. CreatePlayer must come first: without an engine the
 * other calls change nothing and report failure or a default value. Calls take their own shared
 * reference through engine() or player(), so m_mutex is held just for the copy and not during slow
 * work. Calls that touch state kept by the engine go through it. The others ask the player
 * directly, and its 0 for success is turned into 1 here.
 */
#include <Ibberly/CIbberly.h>

#include "CMorvath.h"

#include <Onnery/Trace.h>

#include <cstring>
#include <utility>

namespace {

// GetSnapshot leaves this in its result when there was no player to ask.
constexpr int noPlayer = 5;

} // namespace

CIbberly::CIbberly(unsigned index) : m_index(index) {}

CIbberly::~CIbberly()
{
    // The engine holds a raw pointer to this object and hands it out in status events, so it is
    // shut down before the members go.
    DestroyPlayer();
}

// A call holds the engine, which another thread may destroy meanwhile.
std::shared_ptr<CMorvath> CIbberly::engine(const char *caller)
{
    WJ2Trace("CIbberly(%p)[index:%u]::%s in.\r\n", static_cast<void *>(this), m_index, caller);
    const std::lock_guard lock(m_mutex);
    return m_engine;
}

std::shared_ptr<IWJ2Player> CIbberly::player(const char *caller)
{
    // The returned player has a reference of its own, so it stays valid after this one on the
    // engine is gone. Null means either no engine or no open source.
    const auto holder = engine(caller);
    return holder ? holder->player() : nullptr;
}

int CIbberly::CreatePlayer(void *window)
{
    if (!window) {
        WJ2Trace("CIbberly(%p)[index:%u]::CreateMorvath hVideoDisplay is NULL. \r\n", static_cast<void *>(this),
                 m_index);
        return 0;
    }
    const std::lock_guard lock(m_mutex);
    // A second call succeeds but keeps the existing engine and its window.
    if (m_engine)
        return 1;
    // The engine must be owned by a shared_ptr, because its event callback gets a reference to
    // itself through weak_from_this.
    m_engine = std::make_shared<CMorvath>(window, this);
    // Display options that SetConfig stored, perhaps before an engine existed, are replayed here.
    // No source is open yet, so the engine just keeps them for the player that Open will create.
    for (const auto &[option, value] : m_display)
        m_engine->SetConfig(option, value.data());
    return 1;
}

// Closes the source but leaves the engine in place, so OpenWithPath can be called again. The
// result is that of the close alone; a failed stop is ignored.
int CIbberly::Close()
{
    const auto holder = engine("Close");
    if (!holder)
        return 0;
    holder->Stop(true);
    return holder->Close();
}

void CIbberly::DestroyPlayer()
{
    const auto holder = engine("DestroyPlayer");
    if (!holder)
        return;
    {
        // The engine is detached first, so later calls find none. The comparison keeps an engine
        // that another thread may have created since the reference was taken.
        const std::lock_guard lock(m_mutex);
        if (m_engine == holder)
            m_engine = nullptr;
    }
    // Runs without m_mutex, since stopping and closing may wait for callbacks, and a callback that
    // calls this object would need that mutex.
    holder->Stop(true);
    holder->End();
}

int CIbberly::OpenWithPath(const char *path, const char *headers, int live)
{
    const auto holder = engine("OpenWithPath");
    if (!holder || !path || !*path)
        return 0;
    // Headers must be set before Open, which applies the kept settings to the new player. The
    // result is ignored, as it is 0 while no source is open.
    if (headers)
        holder->SetConfig(WJ2_OPT_HTTP_HEADERS, headers);
    return holder->Open(path, live);
}

int CIbberly::Play()
{
    const auto holder = engine("Play");
    return holder && holder->Play();
}

int CIbberly::Pause()
{
    const auto current = player("Pause");
    return current && current->Pause() == 0;
}

int CIbberly::Seek(unsigned milliseconds)
{
    const auto holder = engine("Seek");
    return holder && holder->Seek(milliseconds);
}

int CIbberly::RefreshDisplay()
{
    const auto current = player("RefreshDisplay");
    return current && current->RefreshDisplay() == 0;
}

int CIbberly::Stop()
{
    const auto holder = engine("Stop");
    return holder && holder->Stop(false);
}

int CIbberly::SetPlaybackSpeed(float rate)
{
    const auto holder = engine("SetPlaybackSpeed");
    // Written as a negated range so that NaN, which fails both comparisons, is refused too.
    if (!holder || !(rate >= 0 && rate <= 64.000001))
        return 0;
    // Rates within a millionth of 1 use mode 0 and others mode 2: 1.0 gives {0, 1.0}, 0.5 gives
    // {2, 0.5}.
    const bool isNormal = rate > 0.999999 && rate < 1.000001;
    return holder->SetPlayMode({isNormal ? 0 : 2, rate});
}

// Returns 0 when no source is open, yet the engine keeps the volume for the next one.
int CIbberly::SetVolume(int volume)
{
    const auto holder = engine("SetVolume");
    return holder && holder->SetVolume(volume);
}

int CIbberly::GetVolume()
{
    // Stays -1 if there is no player.
    int volume = -1;
    if (const auto current = player("GetVolume"))
        current->GetVolume(&volume);
    return volume;
}

int CIbberly::GetAudioOutputHandle(void **output)
{
    if (!output || !engine("GetAudioOutputHandle"))
        return 0;
    *output = nullptr;
    // With an engine but no open source the call still returns 1, so the caller has to check the
    // handle for null.
    if (const auto current = player("GetAudioOutputHandle"))
        current->GetConfig(WJ2_OPT_AUDIO_OUTPUT, output);
    return 1;
}

int CIbberly::GetPosition()
{
    int position = 0;
    if (const auto current = player("GetPosition"))
        current->GetPosition(&position);
    WJ2TraceI("CIbberly(%p)[index:%u]::GetPosition, dwPosition:%d.\r\n", static_cast<void *>(this), m_index, position);
    return position;
}

unsigned CIbberly::GetVideoDuration()
{
    // Zeroed, so that the duration is 0 without a player.
    WJ2MediaInfo video{};
    if (const auto current = player("GetVideoDuration"))
        current->GetVideoInfo(0, &video);
    return video.duration;
}

__tag_rect CIbberly::GetVideoSize()
{
    WJ2MediaInfo video{};
    if (const auto current = player("GetVideoSize"))
        current->GetVideoInfo(0, &video);
    return {0, 0, int32_t(video.width), int32_t(video.height)};
}

unsigned CIbberly::GetBitrate()
{
    uint32_t rate = 0;
    if (const auto current = player("GetBitrate"))
        current->GetConfig(WJ2_OPT_BITRATE, &rate);
    return rate;
}

unsigned CIbberly::GetPlayFPS()
{
    uint32_t rate = 0;
    if (const auto current = player("GetPlayFPS"))
        current->GetConfig(WJ2_OPT_FRAME_RATE, &rate);
    return rate;
}

int CIbberly::GetSnapshot(const char *path, int &result, int withWaterMarker, int originalPic)
{
    result = noPlayer;
    const auto current = player("GetSnapshot");
    // On success the result is 0 and the return value 1; on failure the result holds the player's
    // own code.
    return current && (result = current->Snapshot(path, withWaterMarker, originalPic)) == 0;
}

int CIbberly::StartRecord(const char *path, int withWaterMarker)
{
    const auto holder = engine("StartRecord");
    return holder && holder->StartRecord(path, withWaterMarker);
}

int CIbberly::StopRecord()
{
    const auto current = player("StopRecord");
    return current && current->StopRecord() == 0;
}

// The callback is stored in the engine, so it must be registered after CreatePlayer and again
// after DestroyPlayer. A null callback turns the reports off.
int CIbberly::RegisterPlayerStatusCallback(PlayerStatusCallback callback, unsigned long user)
{
    const auto holder = engine("RegisterPlayerStatusCallback");
    if (holder)
        holder->setStatusCallback(callback, user);
    return holder != nullptr;
}

int CIbberly::RegisterMp4RecordCallback(Mp4RecordCallback callback, unsigned long user)
{
    const auto holder = engine("RegisterMp4RecordCallback");
    if (holder)
        holder->setRecordCallback(callback, user);
    return holder != nullptr;
}

int CIbberly::RegisterDataCollectionCallback(DataCollectionCallback callback, unsigned long user)
{
    const auto holder = engine("RegisterDataCollectionCallback");
    if (holder)
        holder->setDataCallback(callback, user);
    return holder != nullptr;
}
