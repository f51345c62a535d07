/*
 * Translates the host's settings into player options and hands them to the engine, which keeps
 * them and passes them to an open player. Most setters fetch the engine once, then send one or
 * more options by address. Return values differ: some give the engine's result, which is 0 while
 * no source is open, some tell just whether an engine exists, and several fish-eye calls return 1
 * in any case. Display options and the scale limit are also stored in this object under m_mutex,
 * and the display options can be set before CreatePlayer.
 */
#include <Ibberly/CIbberly.h>

#include "CMorvath.h"

#include <Onnery/Trace.h>

#include <utility>

// The host's struct is passed to the player as its fish-eye state and read back through a pointer,
// so the two layouts must agree. This checks the size alone; a reordered field would go unnoticed.
static_assert(sizeof(_tagWJ2FESaveStatusData) == sizeof(WJ2FishEyeState));

namespace {

// 0 for other options.
size_t sizeOfDisplayOption(unsigned option)
{
    switch (option) {
    case WJ2_CFG_DISPLAY_ZOOM:
        return sizeof(WJ2Zoom);
    case WJ2_CFG_DISPLAY_MAX_ZOOM:
        return sizeof(double);
    case WJ2_CFG_DISPLAY_PAN:
        // The same four floats that UpdateFishEyeTouchEvent sends for a drag: x1, y1, x2, y2.
        return 4 * sizeof(float);
    default:
        return 0;
    }
}

} // namespace

// Sends one option. A result of 0 may mean no engine, no open source or a refusal by the player;
// in the last two cases the engine has kept the value all the same.
int CIbberly::set(const char *caller, unsigned id, const void *value)
{
    const auto holder = engine(caller);
    return holder && holder->SetConfig(id, value);
}

int CIbberly::SetConfig(unsigned option, void *value)
{
    // Pairs the host's option with the player's. Display options are not listed, since they are
    // handled earlier and keep their number.
    static constexpr std::pair<IbberlyOption, WJ2PlayerOption> forwarded[] = {
        {WJ2_CFG_P2P_DISUSE_TURN, WJ2_OPT_DISUSE_TURN},
        {WJ2_CFG_ENABLE_DATA_COLLECT, WJ2_OPT_LOG_COLLECT},
        {WJ2_CFG_FE_PLATFORM, WJ2_OPT_FE_PLATFORM},
        {WJ2_CFG_SCALE_RATIO, WJ2_OPT_SCALE_RATIO},
        {WJ2_CFG_LIMITED_EVALUATION, WJ2_OPT_LIMITED_EVALUATION},
        {WJ2_CFG_MAX_SCALE, WJ2_OPT_MAX_SCALE},
        {WJ2_CFG_IS_LIVE_NEED_BUFFER, WJ2_OPT_LIVE_NEED_BUFFER},
        {WJ2_CFG_IS_LIVE_DYNAMIC_BUFFER, WJ2_OPT_LIVE_DYNAMIC_BUFFER},
        {WJ2_CFG_DISPLAY_FONT_PATH, WJ2_OPT_FONT_PATH},
        {WJ2_CFG_DISPLAY_FACE_OPTION, WJ2_OPT_FACE_OPTION},
        {WJ2_CFG_LIVE_MAX_DYNAMIC_BUF_LEN, WJ2_OPT_LIVE_MAX_DYNAMIC_BUFFER},
        {WJ2_CFG_VIDEO_ENABLE_PRECISE_REQUEST, WJ2_OPT_PRECISE_REQUEST},
        {WJ2_CFG_VIDEO_ENABLE_PLAYBACK_CACHE, WJ2_OPT_PLAYBACK_CACHE},
        {WJ2_CFG_ENABLE_DISPLAY_OPTIMIZE, WJ2_OPT_DISPLAY_OPTIMIZE},
    };
    const auto holder = engine("SetConfig");
    if (const size_t size = sizeOfDisplayOption(option); size && value) {
        const auto *bytes = static_cast<const unsigned char *>(value);
        // Guards just the stored copy. It is released before the engine is called, so that a call
        // into the player never runs under m_mutex from here.
        std::unique_lock lock(m_mutex);
        m_display[option].assign(bytes, bytes + size);
        lock.unlock();
        // Without an engine this returns 0 although the value is stored and will reach the engine
        // that CreatePlayer makes.
        return holder ? holder->SetConfig(option, value) : 0;
    }
    // A null value changes nothing and merely tells whether an engine exists.
    if (!holder || !value)
        return holder != nullptr;

    // Both options are checked against shared m_maxScale under the lock. With a maximum of 400, a
    // ratio of 400 passes and 401 is refused, so a larger maximum has to be set before a ratio
    // that needs it.
    if (option == WJ2_CFG_SCALE_RATIO || option == WJ2_CFG_MAX_SCALE) {
        const int scale = *static_cast<const int *>(value);
        const std::lock_guard lock(m_mutex);
        if (option == WJ2_CFG_SCALE_RATIO && (scale < 100 || scale > m_maxScale)) {
            WJ2Trace("CIbberly(%p)[index:%u]::SetConfig, display scale ratio range:100-%d.", static_cast<void *>(this),
                     m_index, m_maxScale);
            return 0;
        }
        if (option == WJ2_CFG_MAX_SCALE && scale < 100) {
            WJ2Trace("CIbberly(%p)[index:%u]::SetConfig error, max scale ratio range:>100.", static_cast<void *>(this),
                     m_index);
            return 0;
        }
        if (option == WJ2_CFG_MAX_SCALE)
            m_maxScale = scale;
    }
    // The engine's result is ignored, as it is 0 before a source is open. An option missing from
    // the table is dropped and the call still returns 1.
    for (const auto &[from, to] : forwarded) {
        if (from == option)
            holder->SetConfig(to, value);
    }
    return 1;
}

int CIbberly::GetConfig(unsigned option, void *value)
{
    static constexpr std::pair<IbberlyOption, WJ2PlayerOption> forwarded[] = {
        {WJ2_CFG_VIDEO_TYPE, WJ2_OPT_VIDEO_TYPE},
        {WJ2_CFG_AUDIO_TYPE, WJ2_OPT_AUDIO_TYPE},
        {WJ2_CFG_SCALE_RATIO, WJ2_OPT_SCALE_RATIO},
        {WJ2_CFG_MAX_SCALE, WJ2_OPT_MAX_SCALE},
        {WJ2_CFG_WATERMARK_START_TIME, WJ2_OPT_WATERMARK_START_TIME},
    };
    // The table is searched after this check, so 0 means a null value, no engine or an unlisted
    // option.
    if (!value || !engine("GetConfig"))
        return 0;
    for (const auto &[from, to] : forwarded) {
        if (from == option) {
            // Without an open source the value is left untouched and 1 is returned, so the caller
            // should initialise it.
            if (const auto current = player("GetConfig"))
                current->GetConfig(to, value);
            return 1;
        }
    }
    return 0;
}

// Zero leaves that timeout as it was, so either can be changed alone. The result tells just
// whether there is an engine.
int CIbberly::SetConnRecvTimeOut(unsigned connectMs, unsigned receiveMs)
{
    const auto holder = engine("SetConnRecvTimeOut");
    if (holder && connectMs)
        holder->SetConfig(WJ2_OPT_CONNECT_TIMEOUT, &connectMs);
    if (holder && receiveMs)
        holder->SetConfig(WJ2_OPT_RECEIVE_TIMEOUT, &receiveMs);
    return holder != nullptr;
}

int CIbberly::SetSplitterHttpsCertFile(const char *path)
{
    // A null path counts as success and keeps the present setting.
    return !path || set("SetSplitterHttpsCertFile", WJ2_OPT_HTTPS_CERT_FILE, path);
}

int CIbberly::UpdateHeaders(const char *headers)
{
    return set("UpdateHeaders", WJ2_OPT_HTTP_HEADERS, headers);
}

// Returns 1 even when the engine or player did not take the address.
int CIbberly::UpdateTimelineURL(const char *url)
{
    set("UpdateTimelineURL", WJ2_OPT_UPDATE_TIMELINE_URL, url);
    return 1;
}

int CIbberly::SetTimeline(int64_t *timeline)
{
    const auto holder = engine("SetTimeline");
    if (!holder)
        WJ2Trace("CIbberly::SetTimeline, m_pMorvath is null");
    return holder && holder->SetConfig(WJ2_OPT_TIMELINE, timeline);
}

int CIbberly::SetRequestId(const char *id)
{
    return set("SetRequestId", WJ2_OPT_REQUEST_ID, id);
}

// An empty or null path leaves the cache size unchanged too.
void CIbberly::setCacheParam(const char *path, unsigned maxSize)
{
    if (!path || !*path)
        return;
    set("setCacheParam", WJ2_OPT_CACHE_PATH, path);
    set("setCacheParam", WJ2_OPT_CACHE_SIZE, &maxSize);
}

void CIbberly::setCloudParam(const char *sessionId)
{
    if (sessionId && *sessionId)
        set("setCloudParam", WJ2_OPT_CLOUD_SESSION, sessionId);
}

int CIbberly::SetPlayerCodecMode(int hardware)
{
    return set("SetPlayerCodecMode", WJ2_OPT_CODEC_MODE, &hardware);
}

int CIbberly::EnableStatisticInfo(int on)
{
    return set("EnableStatisticInfo", WJ2_OPT_STATISTIC_INFO, &on);
}

int CIbberly::SetLogLevel(unsigned level)
{
    const auto holder = engine("SetLogLevel");
    if (holder)
        holder->SetConfig(WJ2_OPT_LOG_LEVEL, &level);
    // Level 0 reaches the engine but does not alter the level of the trace log.
    if (holder && level)
        WJ2TraceSetLevel(int(level));
    return holder != nullptr;
}

int CIbberly::UpdateFishEyeTouchEvent(unsigned type, float x1, float y1, float x2, float y2)
{
    // Indexed by the host's touch type: 0 is down, 1 up, 2 drag and 3 double touch. The order must
    // not change; types from 4 on are ignored.
    constexpr unsigned options[] = {WJ2_OPT_FE_TOUCH_DOWN, WJ2_OPT_FE_TOUCH_UP, WJ2_OPT_FE_DRAG,
                                    WJ2_OPT_FE_TOUCH_DOUBLE};
    constexpr unsigned drag = 2;
    const auto holder = engine("UpdateFishEyeTouchEvent");
    if (!holder)
        return 1;
    const float points[] = {x1, y1, x2, y2};
    if (type < std::size(options))
        holder->SetConfig(options[type], points);
    // A drag is sent twice, as fish-eye movement and as panning of the picture.
    if (type == drag)
        holder->SetConfig(WJ2_OPT_PAN, points);
    return 1;
}

int CIbberly::UpdateFishEyeTouchMoveVelocity(float vx, float vy)
{
    const auto holder = engine("UpdateFishEyeTouchMoveVelocity");
    const float velocity[] = {vx, vy};
    if (holder)
        holder->SetConfig(WJ2_OPT_FE_MOVE_VELOCITY, velocity);
    return 1;
}

int CIbberly::UpdateFishEyeTouchPinch(float rate, float x, float y)
{
    const auto holder = engine("UpdateFishEyeTouchPinch");
    if (!holder)
        return 1;
    const float pinch[] = {rate, x, y};
    holder->SetConfig(WJ2_OPT_FE_PINCH, pinch);
    // The same pinch is also sent as a zoom, with the last member of the struct zeroed.
    const WJ2Zoom zoom{rate, x, y, {}};
    holder->SetConfig(WJ2_OPT_ZOOM, &zoom);
    return 1;
}

int CIbberly::SetFishEyeCuriseModeVelocity(int cruise, float velocity)
{
    const auto holder = engine("SetFishEyeCuriseModeVelocity");
    if (holder) {
        holder->SetConfig(WJ2_OPT_FE_CRUISE, &cruise);
        holder->SetConfig(WJ2_OPT_FE_CRUISE_VELOCITY, &velocity);
    }
    return 1;
}

int CIbberly::SetFEMode(int mode)
{
    const auto holder = engine("SetFEMode");
    const int isSupported = 1;
    if (holder) {
        // Fish-eye support is switched on before the mode is chosen.
        holder->SetConfig(WJ2_OPT_FE_SUPPORT, &isSupported);
        holder->SetConfig(WJ2_OPT_FE_MODE, &mode);
    }
    return holder != nullptr;
}

// Sets the animation and, if a state is given, restores it. CMorvath::Stop forgets both options,
// so they are not applied to a source opened after a stop.
int CIbberly::SetFEBasicAnimation(int needAnimation, _tagWJ2FESaveStatusData *state)
{
    const auto holder = engine("SetFEBasicAnimation");
    if (!holder)
        return 0;
    holder->SetConfig(WJ2_OPT_FE_BASIC_ANIMATION, &needAnimation);
    if (!state)
        return 1;
    const _tagWJ2FESaveStatusData saved = *state; // it may be the player's own, which changes
    holder->SetConfig(WJ2_OPT_FE_RESTORE_STATE, &saved);
    const int isCruising = 0;
    const float velocity = 1;
    // Follows the restore, so a state saved while cruising comes back with the cruise switched
    // off.
    if (saved.isCruising)
        holder->SetConfig(WJ2_OPT_FE_CRUISE, &isCruising);
    // A saved velocity other than 0 is replaced by 1, for example 2.5 becomes 1, while 0 is left
    // alone.
    if (saved.cruiseVelocity != 0)
        holder->SetConfig(WJ2_OPT_FE_CRUISE_VELOCITY, &velocity);
    return 1;
}

int CIbberly::SetStarCloudBackground(int star, int cloud)
{
    const auto holder = engine("SetStarCloudBackground");
    if (holder) {
        holder->SetConfig(WJ2_OPT_FE_STAR, &star);
        holder->SetConfig(WJ2_OPT_FE_CLOUD, &cloud);
    }
    return holder != nullptr;
}

int CIbberly::SetFEYUVBuffer(unsigned char *buffer, unsigned size, void *context)
{
    const auto holder = engine("SetFEYUVBuffer");
    if (holder) {
        // Buffer and context are passed as the pointers themselves, the size by address.
        // CMorvath::Close forgets the three options, so they must be given again after a close.
        holder->SetConfig(WJ2_OPT_FE_YUV_BUFFER, buffer);
        holder->SetConfig(WJ2_OPT_FE_YUV_BUFFER_SIZE, &size);
        holder->SetConfig(WJ2_OPT_FE_YUV_CONTEXT, context);
    }
    return holder != nullptr;
}

// Gives a pointer that may be to the player's own changing state, so a caller who wants to keep
// the state should copy it. With an engine but no source, the pointer is null and the result 1.
int CIbberly::GetFECurrentStatus(_tagWJ2FESaveStatusData **state)
{
    if (!state || !engine("GetFECurrentStatus"))
        return 0;
    *state = nullptr;
    if (const auto current = player("GetFECurrentStatus"))
        current->GetConfig(WJ2_OPT_FE_STATE, state);
    return 1;
}
