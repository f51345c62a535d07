#include "Settings.h"

#include <algorithm>
#include <cstring>

namespace {

using Bytes = std::vector<uint8_t>;

template <typename T>
Bytes bytesOf(const T &value)
{
    const auto *begin = reinterpret_cast<const uint8_t *>(&value);
    return {begin, begin + sizeof value};
}

Bytes number(int32_t value)
{
    return bytesOf(value);
}

Bytes logConfiguration()
{
    Bytes record = number(256);
    record.resize(1292);
    return record;
}

enum Kind {
    Value,         // a number or record
    OptionalValue, // the same; not passed on until it is set
    Text,
    LongText, // counts as empty below two characters
    Timeline,
    Pointer
};

struct Setting
{
    uint32_t id;
    Kind kind;
    Bytes initial;
};

// In the order in which a player gets them.
const std::vector<Setting> &allSettings()
{
    // Never destroyed: a player that is closed within its callback may still be ending when the program does.
    static const auto &settings = *new std::vector<Setting>{
        {WJ2_OPT_PARENT, Pointer, {}},
        {WJ2_OPT_LOG_LEVEL, OptionalValue, number(0)},
        {WJ2_OPT_LOG_CONFIGURE, Value, logConfiguration()},
        {WJ2_OPT_ZOOM, Value, bytesOf(WJ2Zoom{1, 0, 0, {}})},
        {WJ2_OPT_MAX_ZOOM, Value, bytesOf(8.0)},
        {WJ2_OPT_PAN, Value, Bytes(16)},
        {WJ2_OPT_WINDOW, Pointer, {}},
        {WJ2_OPT_FE_SUPPORT, Value, number(0)},
        {WJ2_OPT_FE_PINCH, Value, Bytes(12)},
        {WJ2_OPT_FE_MOVE_VELOCITY, Value, Bytes(8)},
        {WJ2_OPT_FE_CRUISE, Value, number(0)},
        {WJ2_OPT_FE_CRUISE_VELOCITY, Value, bytesOf(0.0f)},
        {WJ2_OPT_FE_TOUCH_DOUBLE, Value, Bytes(8)},
        {WJ2_OPT_FE_RESERVED, Value, number(0)},
        {WJ2_OPT_FE_MODE, Value, number(0)},
        {WJ2_OPT_FE_BASIC_ANIMATION, Value, number(0)},
        {WJ2_OPT_FE_RESTORE_STATE, OptionalValue, Bytes(sizeof(WJ2FishEyeState))},
        {WJ2_OPT_FE_CLOUD, Value, number(1)},
        {WJ2_OPT_FE_STAR, Value, number(1)},
        {WJ2_OPT_SOURCE_RECORD, Value, Bytes(36)},
        {WJ2_OPT_CODEC_MODE, Value, number(1)},
        {WJ2_OPT_STATISTIC_INFO, Value, number(0)},
        {WJ2_OPT_VOLUME_BOOST, Value, bytesOf(1.0f)},
        {WJ2_OPT_CONNECT_TIMEOUT, Value, number(15000)},
        {WJ2_OPT_USE_SOUNDTOUCH, Value, number(1)},
        {WJ2_OPT_DISUSE_TURN, Value, number(0)},
        {WJ2_OPT_LOG_COLLECT, Value, number(0)},
        {WJ2_OPT_FE_PLATFORM, Value, number(0)},
        {WJ2_OPT_LIMITED_EVALUATION, Value, number(0)},
        {WJ2_OPT_SCALE_RATIO, Value, number(100)},
        {WJ2_OPT_MAX_SCALE, Value, number(400)},
        {WJ2_OPT_LIVE_NEED_BUFFER, Value, number(0)},
        {WJ2_OPT_RECEIVE_TIMEOUT, Value, number(30000)},
        {WJ2_OPT_RECONNECT_COUNT, Value, number(0)},
        {WJ2_OPT_LIVE_DYNAMIC_BUFFER, Value, number(0)},
        {WJ2_OPT_FONT_PATH, LongText, {}},
        {WJ2_OPT_FACE_OPTION, Value, number(0)},
        {WJ2_OPT_LIVE_MAX_DYNAMIC_BUFFER, Value, number(3000)},
        {WJ2_OPT_CACHE_PATH, LongText, {}},
        {WJ2_OPT_CLOUD_SESSION, LongText, {}},
        {WJ2_OPT_CACHE_SIZE, Value, number(500)},
        {WJ2_OPT_PLAYBACK_CACHE, Value, number(0)},
        {WJ2_OPT_PRECISE_REQUEST, Value, number(0)},
        {WJ2_OPT_DISPLAY_OPTIMIZE, Value, number(0)},
        {WJ2_OPT_FE_YUV_BUFFER, Pointer, {}},
        {WJ2_OPT_FE_YUV_BUFFER_SIZE, OptionalValue, number(0)},
        {WJ2_OPT_FE_YUV_CONTEXT, Pointer, {}},
        {WJ2_OPT_HTTP_HEADERS, LongText, {}},
        {WJ2_OPT_TIMELINE, Timeline, {}},
        {WJ2_OPT_HTTPS_CERT_FILE, Text, {}},
        {WJ2_OPT_REQUEST_ID, LongText, {}},
    };
    return settings;
}

bool belongsToPictureBuffer(uint32_t id)
{
    return id == WJ2_OPT_FE_YUV_BUFFER || id == WJ2_OPT_FE_YUV_BUFFER_SIZE || id == WJ2_OPT_FE_YUV_CONTEXT;
}

const Setting *find(uint32_t id)
{
    const auto &settings = allSettings();
    const auto found = std::find_if(settings.begin(), settings.end(), [id](const Setting &s) { return s.id == id; });
    return found == settings.end() ? nullptr : &*found;
}

size_t sizeOf(const Setting &setting, const void *value)
{
    switch (setting.kind) {
    case Text:
        return std::strlen(static_cast<const char *>(value)) + 1;
    case Timeline:
        return size_t(1 + 2 * std::max<int64_t>(*static_cast<const int64_t *>(value), 0)) * sizeof(int64_t);
    default:
        return setting.initial.size();
    }
}

} // namespace

void Settings::keep(uint32_t id, const void *value)
{
    const Setting *const setting = find(id);
    if (!setting || (setting->kind == Timeline && m_values.count(id)))
        return;
    if (!value) {
        if (setting->kind == Pointer)
            forget(id);
        return;
    }
    if (setting->kind == Pointer) {
        m_values[id] = bytesOf(value);
        return;
    }
    if (setting->kind == LongText) {
        const auto *text = static_cast<const char *>(value);
        const size_t length = std::strlen(text);
        m_values[id].assign(text, length < 2 ? text : text + length);
        m_values[id].push_back(0);
        return;
    }
    const auto *bytes = static_cast<const uint8_t *>(value);
    m_values[id].assign(bytes, bytes + sizeOf(*setting, value));
}

void Settings::forgetTexts()
{
    for (const Setting &setting : allSettings()) {
        if (setting.kind == Text || setting.kind == LongText || setting.kind == Timeline)
            forget(setting.id);
    }
}

int Settings::number(uint32_t id) const
{
    const auto kept = m_values.find(id);
    int32_t value = 0;
    std::memcpy(&value, (kept == m_values.end() ? find(id)->initial : kept->second).data(), sizeof value);
    return value;
}

bool Settings::hasPictureBuffer() const
{
    return m_values.count(WJ2_OPT_FE_YUV_BUFFER) && m_values.count(WJ2_OPT_FE_YUV_CONTEXT) &&
           number(WJ2_OPT_FE_YUV_BUFFER_SIZE) != 0;
}

void Settings::apply(IWJ2Player &player) const
{
    for (const Setting &setting : allSettings()) {
        if (belongsToPictureBuffer(setting.id) && !hasPictureBuffer())
            continue;
        const auto kept = m_values.find(setting.id);
        if (kept == m_values.end()) {
            if (setting.kind == Value)
                player.SetConfig(setting.id, setting.initial.data());
        } else if (setting.kind == Pointer) {
            const void *pointer = nullptr;
            std::memcpy(&pointer, kept->second.data(), sizeof pointer);
            player.SetConfig(setting.id, pointer);
        } else {
            player.SetConfig(setting.id, kept->second.data());
        }
    }
}
