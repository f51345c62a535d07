#include "Drosk.h"

#include "player/PlayerMain.h"

#include <Brakka/VoskDisplay.h>

namespace vosk {
namespace {

constexpr char Module[] = "Drosk";

enum class OptionGroup { None, Common, Player, Media, Display, Codec };

OptionGroup groupOf(unsigned id)
{
    switch (id >> 24) {
    case 0x00:
        return id != 0 ? OptionGroup::Common : OptionGroup::None;
    case 0x01:
        return OptionGroup::Player;
    case 0x03:
    case 0x04:
    case 0x05:
    case 0x06:
        return OptionGroup::Media;
    case 0x09:
        return OptionGroup::Display;
    case 0x11:
        return OptionGroup::Codec;
    default:
        return OptionGroup::None;
    }
}

} // namespace

void CVoskDrosk::GlobalConfigObserverUpdate(unsigned id, void *value)
{
    if (GlobalConfiger *config = m_pConfiger; config && value && id == Vosk_OPT_RENDERER_FISHEYE_MODE)
        config->GetLogCollection().GetLogCollection_FishEyeType(optionValue<std::uint32_t>(value));
}

int CVoskDrosk::SetConfig(unsigned id, void *value)
{
    if (id == Vosk_OPT_DISPLAY_CONFIG)
        ObserveDisplayMode(static_cast<DisplayConfig *>(value));

    switch (groupOf(id)) {
    case OptionGroup::Player:
        return SetPlayerConfig(id, value);
    case OptionGroup::Media: {
        const auto demuxer = m_publishedDemuxer.use();
        return demuxer ? demuxer->SetConfig(id, value) : VERR_NOT_READY;
    }
    case OptionGroup::Display:
        return SetDisplayOption(id, value);
    case OptionGroup::Common:
        return SetCommonConfig(id, value);
    case OptionGroup::Codec:
        return SetCodecConfig(id, value);
    default:
        return VERR_UNSUPPORTED;
    }
}

int CVoskDrosk::SetPlayerConfig(unsigned id, void *value)
{
    if (id == Vosk_OPT_ENGINE_CONFIGER_OBJECT) {
        auto *config = static_cast<GlobalConfiger *>(value);
        if (!config)
            return VERR_INVALID_PARAM;
        m_pConfiger = config;
        config->setPlayer(this);
        MODULE_TRACE("CVoskDrosk::SetPlayerConfig Vosk_OPT_ENGINE_CONFIGER_OBJECT (%p) ", config);
        // The fish-eye renderer needs the configuration, and its mode may be set already.
        ObserveDisplayMode(m_pDisplayConfig);
        return VERR_NONE;
    }

    const auto player = m_publishedPlayer.use();
    if (!player)
        return id == Vosk_OPT_ENGINE_MODE ? VERR_NONE : VERR_UNSUPPORTED;
    const int result = player->SetConfig(id, value);
    if (id == Vosk_OPT_ENGINE_MODE)
        player->SetConfig(Vosk_OPT_ENGINE_MODE_ORIGINAL, value);
    return result;
}

int CVoskDrosk::SetDisplayOption(unsigned id, void *value)
{
    if (!value)
        return VERR_INVALID_PARAM;
    if (id == Vosk_OPT_RENDERER_DISPLAY_PARAM)
        displayParam = optionValue<DisplayParam>(value);
    const auto player = m_publishedPlayer.use();
    return player ? player->SetConfig(id, value) : VERR_NONE;
}

int CVoskDrosk::SetCommonConfig(unsigned id, void *value)
{
    const bool isForPlayer = id == Vosk_OPT_UTILITY_COMMON || id == Vosk_OPT_UTILITY_SEEK_MODE ||
                             id == Vosk_OPT_UTILITY_SHAREDMEM || id == Vosk_OPT_UTILITY_AUDIO_DEVICE_CONFIG ||
                             id == Vosk_OPT_UTILITY_MP4MUX_REOCORD_FILEPATH;
    const auto player = m_publishedPlayer.use();
    return isForPlayer && player ? player->SetConfig(id, value) : VERR_NONE;
}

int CVoskDrosk::SetCodecConfig(unsigned id, void *value)
{
    if (id == Vosk_OPT_MEIDACODEC_VOLUME_BOOST_MULTIPLE) {
        if (!value)
            return VERR_INVALID_PARAM;
        MODULE_TRACE("CVoskDrosk::SetCodecConfig Vosk_OPT_MEIDACODEC_VOLUME_BOOST_MULTIPLE m_fBoostMultiple = %f",
                     optionValue<float>(value));
    }
    const auto demuxer = m_publishedDemuxer.use();
    return demuxer ? demuxer->SetConfig(id, value) : VERR_NONE;
}

// Answers the options whose value the configuration holds.
bool CVoskDrosk::GetStatistic(unsigned id, void *value)
{
    GlobalConfiger *config = m_pConfiger;
    if (!config)
        return false;
    WJConfigerBaseData &options = config->GetConfigBaseData();
    const LogCollectionData &collected = config->GetLogCollection().GetLCData();

    switch (id) {
    case Vosk_OPT_SOURCE_VIDEO_TYPE:
        optionValue<std::int32_t>(value) = collected.dwVideoCodecType;
        return true;
    case Vosk_OPT_SOURCE_AUDIO_TYPE:
        optionValue<std::int32_t>(value) = collected.dwAudioCodecType;
        return true;
    case Vosk_OPT_STATISTICS_BITRATE:
        optionValue<std::uint32_t>(value) = options.dwBitrate;
        return true;
    case Vosk_OPT_STATISTICS_REALTIME_FPS:
        optionValue<std::uint32_t>(value) = options.dwRealtimeFps;
        return true;
    case Vosk_OPT_RENDERER_SCALE_RATIO:
        optionValue<std::int32_t>(value) = options.dwScaleRatio;
        return true;
    case Vosk_OPT_RENDERER_MAX_SCALE: {
        std::lock_guard lock(options.viewState.viewMutex);
        optionValue<std::int32_t>(value) = std::int32_t(options.viewState.dMaxZoomScale);
        return true;
    }
    default:
        return false;
    }
}

int CVoskDrosk::GetConfig(unsigned id, void *value)
{
    if (!value)
        return VERR_INVALID_PARAM;
    if (GetStatistic(id, value))
        return VERR_NONE;

    if (groupOf(id) == OptionGroup::Player || id == Vosk_OPT_GET_AUDIO_OUTPUT_HANDLE) {
        const auto player = m_publishedPlayer.use();
        return player ? player->GetConfig(id, value) : VERR_UNSUPPORTED;
    }
    const auto demuxer = m_publishedDemuxer.use();
    if (!demuxer || (groupOf(id) != OptionGroup::Media && id != Vosk_OPT_UTILITY_SHAREDMEM))
        return VERR_UNSUPPORTED;
    if (id != Vosk_OPT_SOURCE_IS_SEEKABLE)
        return demuxer->GetConfig(id, value);
    optionValue<std::int32_t>(value) = demuxer->IsSeekable();
    return VERR_NONE;
}

void CVoskDrosk::ObserveDisplayMode(DisplayConfig *config)
{
    if (DisplayConfig *previous = m_pDisplayConfig.exchange(config))
        previous->unRegistObserver(m_displayModeObserver);
    if (!config)
        return;
    m_displayModeObserver = config->registObserver(
        DISPLAY_CONFIG_FISHEYE_MODE,
        [this](DisplayConfig &, DisplayConfigUserData &registration) { return onDisplayModeChange(registration); },
        nullptr, DISPLAY_EVENT_CHANGED | DISPLAY_EVENT_PRESENT);
}

int CVoskDrosk::onDisplayModeChange(DisplayConfigUserData &registration)
{
    if (registration.getPlain<int>() > 0 && m_pConfiger && m_pDisplayConfig && !displayKit)
        displayKit = CreateVoskDisplay(m_pDisplayConfig, m_pConfiger);
    return VERR_NONE;
}

} // namespace vosk
