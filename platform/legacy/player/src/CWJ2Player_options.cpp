/*
 * Maps the older option numbers to calls and options of the current engine, and reads values back.
 * SetConfig holds m_optionMutex for the whole call and hands view options and source options to a
 * function each; zoom, pan and volume wait in m_untilCreated until the window arrives. A new url
 * and a new timeline are collected until both are there, and then switchSource moves the open
 * source over. GetConfig answers from the engine, from members, or from the statistics gathered by
 * onDataCollection.
 */
#include "CWJ2Player.h"

#include <cmath>
#include <cstring>

namespace {

enum Result { Success = 0, BadArgument = 2, Unsupported = 4, NotAvailable = 5 };

// Nothing checks the type: the caller must pass a pointer to just the type that the option's entry
// in the enum names.
template <typename T>
const T &as(const void *value)
{
    return *static_cast<const T *>(value);
}

const char *text(const void *value)
{
    return static_cast<const char *>(value);
}

} // namespace

int CWJ2Player::SetConfig(uint32_t option, const void *value)
{
    if (!value)
        return BadArgument;
    const std::lock_guard lock(m_optionMutex);
    if (option == WJ2_OPT_PLAY_MODE) {
        const auto &mode = as<WJ2PlayMode>(value);
        // Mode 0 means speed 1 whatever the rate says: {0, 4.0} sets 1, {2, 0.5} sets 0.5. For the
        // options further down, the engine's answer is not passed on.
        return m_player.SetSpeed(mode.mode == 0 ? 1 : mode.rate) ? Success : Unsupported;
    }
    // The top byte picks the group: 0x9000056 gives 9, a view option, while 0x5000073 gives 5 and
    // 0x11000040 gives 17, both source options. A number that neither function knows has no effect
    // and still returns success.
    if (option >> 24 == 9)
        setViewOption(option, value);
    else
        setSourceOption(option, value);
    return Success;
}

// The player can be created, and take options, once its window is known.
void CWJ2Player::whenCreated(std::function<void()> action)
{
    // The caller must hold m_optionMutex. An action may run long after SetConfig has returned, so
    // it has to capture copies of the numbers and not the `value` pointer.
    if (m_isCreated)
        action();
    else
        m_untilCreated.push_back(std::move(action));
}

void CWJ2Player::setViewOption(uint32_t option, const void *value)
{
    const auto *point = static_cast<const float *>(value);
    switch (option) {
    case WJ2_OPT_WINDOW:
        // Here `value` is the window itself, not a pointer to a variable that holds it.
        m_player.CreatePlayer(const_cast<void *>(value), vosk::VoskLog::instance().level(), nullptr);
        m_isCreated = true;
        // The actions run in the order in which they were set. The exchange leaves the list empty,
        // so setting another window does not repeat them.
        for (const auto &action : std::exchange(m_untilCreated, {}))
            action();
        break;
    case WJ2_OPT_ZOOM:
        whenCreated([this, zoom = as<WJ2Zoom>(value)] { m_player.ViewTouchPinch(float(zoom.scale), zoom.x, zoom.y); });
        break;
    case WJ2_OPT_MAX_ZOOM:
        // The mode is tested when the action runs, not when it is queued, so a mode set before the
        // window counts. In mode 0 this option sets the engine's limit; in other modes
        // WJ2_OPT_MAX_SCALE does.
        whenCreated([this, scale = float(as<double>(value))]() mutable {
            if (m_fishEyeMode == 0)
                m_player.SetOption(vosk::Vosk_OPT_MAX_SCALE, &scale);
        });
        break;
    case WJ2_OPT_PAN:
        whenCreated([this, a = point[0], b = point[1], c = point[2], d = point[3]] {
            m_player.ViewTouchEvent(vosk::TOUCH_DRAG, a, b, c, d);
        });
        break;
    // A touch concerns the picture that is shown, not the one of a later source.
    case WJ2_OPT_FE_TOUCH_DOWN:
    case WJ2_OPT_FE_TOUCH_UP:
    case WJ2_OPT_FE_TOUCH_DOUBLE:
        // Without an open source the touch is dropped, not queued.
        if (m_isOpen)
            m_player.ViewTouchEvent(option == WJ2_OPT_FE_TOUCH_DOWN ? vosk::TOUCH_DOWN
                                    : option == WJ2_OPT_FE_TOUCH_UP ? vosk::TOUCH_UP
                                                                    : vosk::TOUCH_DOUBLE,
                                    point[0], point[1], 0, 0);
        break;
    case WJ2_OPT_FE_MOVE_VELOCITY:
        if (m_isOpen)
            m_player.ViewTouchMoveVelocity(point[0], point[1]);
        break;
    case WJ2_OPT_FE_MODE:
        // Has to come before the two scale limits, which look at the mode; a limit set earlier is
        // not sent again when the mode changes.
        m_fishEyeMode = as<int>(value);
        m_player.SetFishEyeMode(m_fishEyeMode);
        break;
    case WJ2_OPT_FE_CRUISE:
    case WJ2_OPT_FE_CRUISE_VELOCITY:
    case WJ2_OPT_FE_RESTORE_STATE:
        // The engine takes both cruise values in one call, so the stored state supplies the one
        // that the option does not carry. From the initial state, cruise 1 sends (1, 0), and a
        // velocity of 2.5 after it sends (1, 2.5).
        if (option == WJ2_OPT_FE_CRUISE)
            m_fishEyeState.isCruising = as<int>(value);
        else if (option == WJ2_OPT_FE_CRUISE_VELOCITY)
            m_fishEyeState.cruiseVelocity = as<float>(value);
        else
            m_fishEyeState = as<WJ2FishEyeState>(value);
        m_player.ViewCuriseModeVelocity(m_fishEyeState.isCruising, m_fishEyeState.cruiseVelocity);
        break;
    case WJ2_OPT_FE_BASIC_ANIMATION:
        m_player.SetFishEyeBasicAnimation(as<int>(value));
        break;
    // These two also go together, and both start as 1: switching only the stars off sends (0, 1).
    case WJ2_OPT_FE_STAR:
    case WJ2_OPT_FE_CLOUD:
        (option == WJ2_OPT_FE_STAR ? m_star : m_cloud) = as<int>(value);
        m_player.SetStarCloudBackground(m_star, m_cloud);
        break;
    case WJ2_OPT_SCALE_RATIO:
        // Kept because GetConfig answers from the member. It is atomic since GetConfig does not
        // take m_optionMutex.
        m_scaleRatio = as<int>(value);
        m_player.SetOption(vosk::Vosk_OPT_SCALE_RATIO, const_cast<void *>(value));
        break;
    case WJ2_OPT_MAX_SCALE:
        m_maxScale = as<int>(value);
        if (m_fishEyeMode != 0)
            m_player.SetOption(vosk::Vosk_OPT_MAX_SCALE, const_cast<void *>(value));
        break;
    case WJ2_OPT_LIMITED_EVALUATION:
        m_player.SetOption(vosk::Vosk_OPT_LIMITED_EVALUATION, const_cast<void *>(value));
        break;
    case WJ2_OPT_FONT_PATH:
        m_player.SetFontPath(text(value));
        break;
    }
}

void CWJ2Player::setSourceOption(uint32_t option, const void *value)
{
    // For these only the number changes; the pointer goes through as it is, so both sides must
    // agree on the type behind it.
    static constexpr std::pair<WJ2PlayerOption, vosk::PublicOption> numbers[] = {
        {WJ2_OPT_LOG_COLLECT, vosk::Vosk_OPT_ENABLE_LOG_COLLECT},
        {WJ2_OPT_LIVE_NEED_BUFFER, vosk::Vosk_OPT_IS_LIVE_NEED_BUFFER},
        {WJ2_OPT_LIVE_DYNAMIC_BUFFER, vosk::Vosk_OPT_IS_LIVE_DYNAMIC_BUFFER},
        {WJ2_OPT_LIVE_MAX_DYNAMIC_BUFFER, vosk::Vosk_OPT_LIVE_MAX_DYNAMIC_BUF_LEN},
        {WJ2_OPT_PRECISE_REQUEST, vosk::Vosk_OPT_VIDEO_ENABLE_PRECISE_REQUEST},
        {WJ2_OPT_PLAYBACK_CACHE, vosk::Vosk_OPT_VIDEO_ENABLE_PLAYBACK_CACHE},
        {WJ2_OPT_VOLUME_BOOST, vosk::Vosk_OPT_VOLUME_BOOST_MULTIPLE},
    };
    for (const auto &[from, to] : numbers) {
        if (from == option)
            m_player.SetOption(to, const_cast<void *>(value));
    }

    switch (option) {
    case WJ2_OPT_CODEC_MODE:
        m_player.EnableHardwareDecoder(as<int>(value));
        break;
    case WJ2_OPT_TIMELINE: {
        const auto *timeline = static_cast<const int64_t *>(value);
        // The count itself is copied too: for 2 spans that is 1 + 2 * 2 = 5 numbers. A negative
        // count copies just the count, so the vector is not empty once a timeline has been set,
        // which switchSource relies on.
        m_nextTimeline.assign(timeline, timeline + 1 + 2 * std::max<int64_t>(*timeline, 0));
        // Before Open there is nothing to switch, so the engine gets the timeline directly and
        // none is left over for a later switch.
        if (m_isOpen)
            switchSource();
        else
            m_player.SetTimeline(std::exchange(m_nextTimeline, {}).data());
        break;
    }
    case WJ2_OPT_UPDATE_TIMELINE_URL:
        m_nextUrl = text(value);
        switchSource();
        break;
    case WJ2_OPT_HTTPS_CERT_FILE:
        m_player.SetSplitterHttpsCertFile(text(value));
        break;
    case WJ2_OPT_REQUEST_ID:
        m_player.SetRequestId(text(value));
        break;
    case WJ2_OPT_CLOUD_SESSION:
        m_player.SetCloudParam(text(value));
        break;
    case WJ2_OPT_HTTP_HEADERS:
        m_player.UpdateHeaders(text(value));
        break;
    case WJ2_OPT_CONNECT_TIMEOUT:
        m_player.SetConnRecvTimeOut(as<uint32_t>(value), 0);
        break;
    case WJ2_OPT_RECEIVE_TIMEOUT:
        m_player.SetConnRecvTimeOut(0, as<uint32_t>(value));
        break;
    case WJ2_OPT_STATISTIC_INFO:
        m_player.EnableStatisticInfo(as<int>(value));
        break;
    }
}

void CWJ2Player::switchSource()
{
    // Called after either option, in whichever order they come; the second one to arrive makes the
    // switch.
    if (!m_isOpen || m_nextUrl.empty() || m_nextTimeline.empty())
        return;
    {
        const std::lock_guard lock(m_restartMutex);
        // A restart after the end must open the new source, not the one given to Open.
        m_url = m_nextUrl;
    }
    // Both are emptied, so the next switch needs a new url and a new timeline. The temporaries
    // live until the call has returned.
    m_player.SwitchDataSource(std::exchange(m_nextUrl, {}).c_str(), std::exchange(m_nextTimeline, {}).data());
    m_player.SeekToTime(0);
}

int CWJ2Player::GetConfig(uint32_t option, void *value)
{
    static constexpr std::pair<WJ2PlayerOption, vosk::PublicOption> options[] = {
        {WJ2_OPT_VIDEO_TYPE, vosk::Vosk_OPT_VIDEO_TYPE},
        {WJ2_OPT_AUDIO_TYPE, vosk::Vosk_OPT_AUDIO_TYPE},
        {WJ2_OPT_WATERMARK_START_TIME, vosk::Vosk_OPT_WATERMARK_START_TIME},
    };
    if (!value)
        return BadArgument;
    for (const auto &[from, to] : options) {
        if (from == option)
            return m_player.GetOption(to, value) ? Success : NotAvailable;
    }
    switch (option) {
    case WJ2_OPT_AUDIO_OUTPUT:
        return m_player.GetAudioOutputHandle(static_cast<void **>(value)) ? Success : NotAvailable;
    case WJ2_OPT_BITRATE:
        *static_cast<uint32_t *>(value) = m_player.GetBitrate();
        return Success;
    case WJ2_OPT_FRAME_RATE:
        *static_cast<uint32_t *>(value) = m_player.GetPlayFPS();
        return Success;
    case WJ2_OPT_SCALE_RATIO:
        *static_cast<int *>(value) = m_scaleRatio;
        return Success;
    case WJ2_OPT_MAX_SCALE:
        *static_cast<int *>(value) = m_maxScale;
        return Success;
    // Hands out the address and not a copy, so later cruise options change what the caller sees.
    case WJ2_OPT_FE_STATE:
        *static_cast<WJ2FishEyeState **>(value) = &m_fishEyeState;
        return Success;
    default:
        return getStatistic(option, value) ? Success : Unsupported;
    }
}

// They come from the engine's last statistics documents, which have other units.
bool CWJ2Player::getStatistic(uint32_t id, void *value)
{
    static constexpr struct
    {
        WJ2PlayerOption id;
        const char *key;
        // Turns the engine's unit into the one promised by the enum: a duration of 12.5 becomes
        // 12500 ms, and 25 frames a second become 25000.
        int factor;
    } numbers[] = {
        {WJ2_STAT_CONNECT_TIME, "iocon", 1},
        {WJ2_STAT_CODEC_MODE, "codecmod", 1},
        {WJ2_STAT_OPENGL_MODE, "openglmod", 1},
        {WJ2_STAT_DECODE_TIME, "videodec", 1000},
        {WJ2_STAT_LIVE_DELAY, "livedelay", 1},
        {WJ2_STAT_FISH_EYE_TYPE, "fetype", 1},
        {WJ2_STAT_DURATION, "duration", 1000},
        {WJ2_STAT_FRAME_RATE, "fps", 1000},
        {WJ2_STAT_VIDEO_SIZE, "videores", 1},
        {WJ2_STAT_VIDEO_TYPE, "videotyp", 1},
        {WJ2_STAT_AUDIO_TYPE, "audiotyp", 1},
        {WJ2_STAT_SOURCE_TYPE, "iotyp", 1},
        {WJ2_STAT_OPEN_TIME, "opencost", 1},
        {WJ2_STAT_STATIC_VIDEO, "staticvidlen", 1000},
        {WJ2_STAT_PLAY_TYPE, "playtyp", 1},
        {WJ2_STAT_REQUESTED_BYTES, "reqdatasize", 1000},
        {WJ2_STAT_RECEIVED_BYTES, "recvdatasize", 1000},
    };
    const std::lock_guard lock(m_callbackMutex);
    if (id == WJ2_STAT_VERSION) {
        constexpr size_t size = 64;
        // Writes at most 63 characters and the closing zero, so the caller's buffer needs all 64
        // bytes. Without a version the text is empty.
        std::snprintf(static_cast<char *>(value), size, "%s", m_statistics.value("dcversion", "").c_str());
        return true;
    }
    if (id == WJ2_STAT_SESSION) {
        // A number in one document, and a text in the other.
        const auto session = m_statistics.find("sessionid");
        *static_cast<int64_t *>(value) =
            session == m_statistics.end() ? 0
            : session->is_string()        ? std::strtoll(session->get_ref<const std::string &>().c_str(), nullptr, 10)
                                          : session->get<int64_t>();
        return true;
    }
    for (const auto &number : numbers) {
        if (number.id != id)
            continue;
        // A key that has not arrived yet counts as 0 and is still a success. Rounding keeps 29.97
        // * 1000 at 29970 even if the product falls just below it.
        const int64_t result = std::llround(m_statistics.value(number.key, 0.0) * number.factor);
        // Only the two byte counts are written with 64 bits; a caller provides just 32 for the
        // others, and a wider write would run past them.
        if (id == WJ2_STAT_REQUESTED_BYTES || id == WJ2_STAT_RECEIVED_BYTES)
            *static_cast<int64_t *>(value) = result;
        else
            *static_cast<int32_t *>(value) = int32_t(result);
        return true;
    }
    return false;
}
