/*
 * Translates the public options and setters into engine options or into fields of the player's
 * option data. SetEngineOption and GetEngineValue carry single values to and from the player,
 * while changeOptions edits the text parameters under the configuration's mutex. SetOption picks a
 * route for each public number, and GetOption looks its routes up in a table. Settings are not
 * stored without a player, so they have to follow CreatePlayer.
 */
#include <Ossory/Ossory.h>

#include "OssoryTrace.h"
#include "WinDrosk.h"

namespace vosk {
namespace {

// Runs `change` on the option values under the configuration's mutex.
template <typename Change>
int changeOptions(const std::shared_ptr<CVoskWinDrosk> &player, Change change)
{
    if (!player)
        return 0;
    // Held for the whole change, so that a reader who takes the same mutex never sees a new length
    // beside an old text.
    std::lock_guard lock(player->config().getMutex());
    change(player->config().GetConfigBaseData());
    return 1;
}

} // namespace

int COssory::SetEngineOption(unsigned id, const void *value)
{
    const auto player = loader();
    // The cast only fits the parameter type. Callers pass constant data, such as the array in
    // ViewTouchEvent, so the player must not write through this pointer.
    return player && player->SetOption(id, const_cast<void *>(value));
}

unsigned COssory::GetEngineValue(unsigned id)
{
    // Stays 0 when there is no player or when the player leaves it unwritten, so callers cannot
    // tell a real 0 from a missing value.
    std::uint32_t value = 0;
    if (const auto player = loader())
        player->GetOption(id, &value);
    return value;
}

// `value` must point to the type that the option expects, because the number alone decides how the
// memory is read. A number without a case here, which includes the options marked "get only",
// changes nothing and still returns 1.
int COssory::SetOption(unsigned option, void *value)
{
    const auto player = loader();
    if (!player || !value)
        return 0;
    WJConfigerBaseData &options = player->config().GetConfigBaseData();
    // Reads the value as a 32-bit integer and logs it on the way, so a case can assign the result
    // directly.
    const auto number = [&](const char *name) {
        OSSORY_TRACE("SetOption, %s %d ", name, optionValue<std::int32_t>(value));
        return optionValue<std::int32_t>(value);
    };
    // Calls number() for its trace line only; the player gets the client's pointer and reads the
    // value itself.
    const auto forward = [&](const char *name, OptionId id) {
        number(name);
        player->SetOption(id, value);
    };

    switch (option) {
    case Vosk_OPT_VIDEO_ENABLE_PLAYBACK_CACHE:
        // Flags are reduced to 0 or 1 here, so a client's 5 also switches the cache on.
        options.bEnablePlaybackCache = number("Vosk_OPT_VIDEO_ENABLE_PLAYBACK_CACHE") != 0;
        break;
    case Vosk_OPT_ENABLE_LOG_COLLECT:
        forward("Vosk_OPT_ENABLE_LOG_COLLECT", Vosk_OPT_UTILITY_LOG_COLLECT);
        break;
    case Vosk_OPT_DISPLAY_MULTI:
        dwDisplayMulti = number("Vosk_OPT_DISPLAY_MULTI");
        break;
    case Vosk_OPT_SCALE_RATIO:
        OSSORY_TRACE("setOption, DISPLAY_CONFIG_SCALE ");
        // The client gives percent and the display takes a factor: 150 becomes 1.5.
        pDisplayConfig->setPlain(DISPLAY_CONFIG_SCALE, optionValue<std::int32_t>(value) / 100.0f);
        break;
    case Vosk_OPT_LIMITED_EVALUATION:
        forward("Vosk_OPT_LIMITED_EVALUATION", Vosk_OPT_RENDERER_LIMITED_EVALUATION);
        break;
    case Vosk_OPT_MAX_SCALE:
        OSSORY_TRACE("setOption, DISPLAY_CONFIG_MAX_SCALE ");
        // The mode in force decides the type behind the pointer: an integer for a fish-eye view, a
        // float for the plain one. SetFishEyeMode therefore has to come before this option.
        if (nFishEyeMode != 0) {
            pDisplayConfig->setPlain(DISPLAY_CONFIG_MAX_SCALE, optionValue<std::int32_t>(value));
        } else if (optionValue<float>(value) > 0) {
            // The pinch gesture reads this limit under the same mutex. A zoom already above the
            // new limit is not reduced here; the limit takes effect at the next pinch. Zero,
            // negative values and NaN fail the test above and leave the old limit.
            std::lock_guard lock(options.viewState.viewMutex);
            options.viewState.dMaxZoomScale = optionValue<float>(value);
        }
        break;
    case Vosk_OPT_IS_LIVE_NEED_BUFFER:
        forward("Vosk_OPT_IS_LIVE_NEED_BUFFER", Vosk_OPT_SOURCE_LIVE_NEED_BUFFER);
        break;
    case Vosk_OPT_IS_LIVE_DYNAMIC_BUFFER:
        forward("Vosk_OPT_IS_LIVE_DYNAMIC_BUFFER", Vosk_OPT_SOURCE_LIVE_DYNAMIC_BUFFER);
        break;
    case Vosk_OPT_LIVE_MAX_DYNAMIC_BUF_LEN:
        forward("Vosk_OPT_LIVE_MAX_DYNAMIC_BUF_LEN", Vosk_OPT_SOURCE_LIVE_MAX_DYNAMIC_BUF_LEN);
        break;
    case Vosk_OPT_VIDEO_ENABLE_PRECISE_REQUEST:
        options.bEnablePreciseRequest = number("Vosk_OPT_VIDEO_ENABLE_PRECISE_REQUEST") != 0;
        break;
    case Vosk_OPT_VIDEO_SMALL_OPTIMIZE:
        options.bVideoSmallOptimize = number("Vosk_OPT_VIDEO_SMALL_OPTIMIZE") != 0;
        break;
    case Vosk_OPT_IP_MODE:
        options.dwIpMode = number("Vosk_OPT_IP_MODE");
        break;
    case Vosk_OPT_FEATURE_TRACKING:
        options.bFeatureTracking = number("Vosk_OPT_FEATURE_TRACKING") != 0;
        break;
    case Vosk_OPT_FEATURE_TRACKING_SMOOTH_PARAM:
        options.dwFeatureTrackingSmoothParam = number("Vosk_OPT_FEATURE_TRACKING_SMOOTH_PARAM");
        break;
    case Vosk_OPT_VOLUME_BOOST_MULTIPLE:
        OSSORY_TRACE("SetOption, Vosk_OPT_VOLUME_BOOST_MULTIPLE %f ", optionValue<float>(value));
        options.fVolumeBoostMultiple = optionValue<float>(value);
        break;
    }
    return 1;
}

int COssory::GetOption(unsigned option, void *value)
{
    // Only the options listed here can be read. For others, or without a player, the result is 0
    // and the client's memory is left alone. The client must provide enough room for the option it
    // asks for: the watermark's start time needs 64 bits.
    static constexpr struct
    {
        PublicOption option;
        OptionId id;
        const char *name;
    } routes[] = {
        {Vosk_OPT_VIDEO_TYPE, Vosk_OPT_SOURCE_VIDEO_TYPE, "Vosk_OPT_VIDEO_TYPE"},
        {Vosk_OPT_AUDIO_TYPE, Vosk_OPT_SOURCE_AUDIO_TYPE, "Vosk_OPT_AUDIO_TYPE"},
        {Vosk_OPT_SCALE_RATIO, Vosk_OPT_RENDERER_SCALE_RATIO, "Vosk_OPT_SCALE_RATIO"},
        {Vosk_OPT_MAX_SCALE, Vosk_OPT_RENDERER_MAX_SCALE, "Vosk_OPT_MAX_SCALE"},
        {Vosk_OPT_WATERMARK_START_TIME, Vosk_OPT_SOURCE_WATERMARK_START_TIME, "Vosk_OPT_MAX_SCALE"},
    };
    const auto player = loader();
    for (const auto &route : routes) {
        if (player && route.option == option) {
            OSSORY_TRACE("GetOption, %s ", route.name);
            return player->GetOption(route.id, value);
        }
    }
    return 0;
}

unsigned COssory::GetBitrate()
{
    OSSORY_TRACE_ENTRY();
    return GetEngineValue(Vosk_OPT_STATISTICS_BITRATE);
}

unsigned COssory::GetPlayFPS()
{
    OSSORY_TRACE_ENTRY();
    return GetEngineValue(Vosk_OPT_STATISTICS_REALTIME_FPS);
}

int COssory::GetAudioOutputHandle(void **handle)
{
    OSSORY_TRACE_ENTRY();
    // The handle is cleared before the player is looked up, so the client reads null and not an
    // old pointer when there is nothing to give.
    if (!handle)
        return 0;
    *handle = nullptr;
    const auto player = loader();
    if (player)
        player->GetOption(Vosk_OPT_GET_AUDIO_OUTPUT_HANDLE, handle);
    // Tells whether a player exists. The handle itself may still be null after a 1, so clients
    // have to check it.
    return player != nullptr;
}

int COssory::EnableHardwareDecoder(int enable)
{
    OSSORY_TRACE_ENTRY();
    return SetEngineOption(Vosk_OPT_ENGINE_CODEC_MODE, &enable);
}

int COssory::IsHardwareDecoder()
{
    OSSORY_TRACE_ENTRY();
    const auto player = loader();
    // Reads the atomic flag from the option data without a lock, and does not ask the engine.
    return player ? player->config().GetConfigBaseData().bUseHWCodec.load() : 0;
}

int COssory::SetConnRecvTimeOut(unsigned connect, unsigned receive)
{
    OSSORY_TRACE_ENTRY();
    // Each time-out is set on its own: (0, 5000) changes the receiving one and keeps the
    // connecting one. With two zeros nothing is set, yet the call succeeds if there is a player.
    if (connect != 0)
        SetEngineOption(Vosk_OPT_SOURCE_CONN_TIMEOUT, &connect);
    if (receive != 0)
        SetEngineOption(Vosk_OPT_SOURCE_RECV_TIMEOUT, &receive);
    return loader() != nullptr;
}

int COssory::EnableStatisticInfo(int enable)
{
    OSSORY_TRACE_ENTRY();
    return SetEngineOption(Vosk_OPT_SOURCE_REALTIME_FPS_ENABLE, &enable);
}

int COssory::SetTimeline(std::int64_t *timeline)
{
    OSSORY_TRACE_ENTRY();
    // Adds a trace line only; the failure itself is reported by SetEngineOption, which looks for
    // the player again.
    if (!loader())
        OSSORY_TRACE("SetTimeline, m_pMorvath is null.");
    return SetEngineOption(Vosk_OPT_SOURCE_IPCAMERA_TIMELINE, timeline);
}

int COssory::SetGopMetaList(const std::vector<_GopMetaFile> &gopMetaList)
{
    OSSORY_TRACE_ENTRY();
    // The player receives the address of the vector object, not of its first element, so both
    // sides have to agree on that type.
    return SetEngineOption(Vosk_OPT_SOURCE_GOP_META_LIST, &gopMetaList);
}

int COssory::UpdateHeaders(const char *headers)
{
    OSSORY_TRACE_ENTRY();
    return SetEngineOption(Vosk_OPT_SOURCE_HTTP_HEADER, headers);
}

int COssory::SetRequestId(const char *id)
{
    OSSORY_TRACE_ENTRY();
    return SetEngineOption(Vosk_OPT_SOURCE_REQUEST_ID, id);
}

int COssory::SetSplitterHttpsCertFile(const char *path)
{
    OSSORY_TRACE_ENTRY();
    return SetEngineOption(Vosk_OPT_SOURCE_HTTPS_CERT_FILE, path);
}

int COssory::SetFontPath(const char *path)
{
    // Formatting a null pointer with %s is undefined, so the trace shows an empty text for it; the
    // player still gets the null.
    OSSORY_TRACE("SetFontPath, in pFontPath:%s. ", path ? path : "");
    return SetEngineOption(Vosk_OPT_RENDERER_FONT_PATH, path);
}

int COssory::SetCacheParam(const char *text, unsigned length)
{
    OSSORY_TRACE_ENTRY();
    // A null text gives 0 before the mutex is taken. Otherwise the result is that of
    // changeOptions, which is 0 only without a player.
    return text && changeOptions(loader(), [&](WJConfigerBaseData &options) {
               options.dwCacheParamLen = length;
               options.strCacheParam = text;
           });
}

int COssory::SetCloudParam(const char *text)
{
    OSSORY_TRACE_ENTRY();
    return text && changeOptions(loader(), [&](WJConfigerBaseData &options) { options.strCloudParam = text; });
}

int COssory::SetFaceParam(const char *text, unsigned length)
{
    OSSORY_TRACE_ENTRY();
    // Follows the same pattern as SetCacheParam, with the length and the text changed under one
    // lock.
    return text && changeOptions(loader(), [&](WJConfigerBaseData &options) {
               options.dwFaceParamLen = length;
               options.strFaceParam = text;
           });
}

} // namespace vosk
