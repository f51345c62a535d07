/*
 * Turns the player's events into the host's status, data and recording callbacks. PlaybackCB
 * passes an event to report, which translates it, measures buffering if data collection is on,
 * updates the last status and the first stop error, and then calls the host. JSON records are
 * built when rendering starts and when playback stops. Callbacks are copied under m_mutex and
 * called without it, so the host may call the engine from within them. Recording events take a
 * separate path that uses no other lock than m_mutex.
 */
#include "CMorvath.h"

#include <Onnery/Trace.h>

#include <nlohmann/json.hpp>

#include <algorithm>
#include <cmath>
#include <cstdio>

namespace {

using Json = nlohmann::ordered_json;

// Written to the prepared record as the version, beside the player's own, which addVersion stores
// as dcversion.
constexpr char engineVersion[] = "3.8.2.32_dc0fe1d28";

// These appear as the value of a status. FlushMessage comes from the player and triggers a data
// callback with empty text.
enum StatusValue : int {
    CodecUnsupported = 100300,
    SourceCompleted = 100018,
    FlushMessage = 90,
};

// The two codec entries bound an inclusive range that is compared with the event's value, not with
// its message id.
enum MessageId : uint32_t {
    SourceMessage = 0x102,
    BufferingBegan = 0x800C, // data of a SourceMessage
    BufferingEnded = 0x800D,
    NoCodecFirst = 0x8003,
    NoCodecLast = 0x8005,
};

// Maps the player's stop error to the host's number. HTTP 404 becomes 100404, 22 becomes 100008 by
// the table, and an error in neither, such as 12, is returned unchanged.
int translateStopError(int error)
{
    static constexpr std::pair<int, int> values[] = {
        {2, 100009},     {4, 100010},     {8, 100016},     {18, 100002},    {22, 100008},    {24, 100001},
        {26, 100011},    {27, 100012},    {28, 100013},    {29, 100016},    {31, 100019},    {53, 100014},
        {54, 100014},    {257, 100003},   {260, 100004},   {513, 100005},   {769, 100005},   {770, 100017},
        {16390, 100006}, {16406, 100007}, {16407, 100007}, {20488, 100300}, {28674, 100015},
    };
    if (error >= 400 && error < 700) // HTTP
        return error + 100000;
    const auto found = std::find_if(std::begin(values), std::end(values), [&](auto &v) { return v.first == error; });
    return found == std::end(values) ? error : found->second;
}

uint32_t statusOfMessage(const WJ2PlayerEvent &event)
{
    if (event.messageId == 0x5000078)
        return 8;
    if (event.messageId == 0x500008D)
        return 10;
    // A value from 0x8003 to 0x8005 counts as a stop, and translate then reports CodecUnsupported
    // for it. The two message ids tested above win over this range.
    if (event.value >= int(NoCodecFirst) && event.value <= int(NoCodecLast))
        return IBBERLY_STOPPED;
    if (event.messageId == 0x9000036)
        return IBBERLY_RENDERER_MESSAGE;
    return event.messageId == 0x900004B ? IBBERLY_EDGE_REACHED : IBBERLY_MESSAGE;
}

// T must have the width the player writes for that id, as just an address is passed. The value is
// zeroed first, so 0 results if the player writes nothing.
template <typename T = int32_t>
T statistic(IWJ2Player &player, WJ2PlayerOption id)
{
    T value{};
    player.GetConfig(id, &value);
    return value;
}

// Text that is not UTF-8 is replaced.
std::string toText(const Json &record)
{
    // An indent of -1 puts the record on one line. The default error handler would throw on
    // invalid text instead.
    return record.dump(-1, ' ', false, Json::error_handler_t::replace);
}

void addVersion(Json &record, IWJ2Player &player)
{
    char version[64] = {};
    player.GetConfig(WJ2_STAT_VERSION, version);
    // The key is left out when the player gives no version.
    if (version[0])
        record["dcversion"] = version;
}

} // namespace

void CMorvath::setStatusCallback(CIbberly::PlayerStatusCallback callback, unsigned long user)
{
    const std::lock_guard lock(m_mutex);
    // Function and user value change together under the lock, so an event never sees a mixed pair.
    // An event already being reported may still use the old pair after this returns.
    m_onStatus = {callback, user};
}

void CMorvath::setRecordCallback(CIbberly::Mp4RecordCallback callback, unsigned long user)
{
    const std::lock_guard lock(m_mutex);
    m_onRecord = {callback, user};
}

void CMorvath::setDataCallback(CIbberly::DataCollectionCallback callback, unsigned long user)
{
    const std::lock_guard lock(m_mutex);
    m_onData = {callback, user};
}

// Once the last reference is gone, as during the destructor's Close, lock() gives null and the
// event is dropped.
void CMorvath::PlaybackCB(const WJ2PlayerEvent *event, void *self)
{
    // A callback of the host may drop the last reference.
    if (const auto engine = static_cast<CMorvath *>(self)->weak_from_this().lock())
        engine->report(*event);
}

// Builds the host's status without changing any state. It must be called without m_mutex, because
// the ready case takes that lock through player().
PLAYERSTATUSINFO CMorvath::translate(const WJ2PlayerEvent &event)
{
    const auto status = [this](uint32_t code, int32_t value, uint32_t extra1 = 0, uint32_t extra2 = 0) {
        return PLAYERSTATUSINFO{code, value, extra1, extra2, m_parent};
    };
    switch (event.type) {
    case 0:
        return status(0, event.value);
    case WJ2_EVENT_READY: {
        WJ2MediaInfo clip{};
        if (const auto current = player())
            current->GetClipInfo(0, &clip);
        // The value is the length of the clip, or 0 if the player has been taken out meanwhile.
        return status(IBBERLY_READY, int32_t(clip.duration));
    }
    case WJ2_EVENT_PLAY:
        return status(IBBERLY_PLAYING, event.data);
    case WJ2_EVENT_PAUSE:
        return status(IBBERLY_PAUSED, event.data);
    case WJ2_EVENT_BUFFERING:
        return status(IBBERLY_BUFFERING, event.data);
    case WJ2_EVENT_STOP:
        // Without an error, data 1 tells that the source played to its end; otherwise the value is
        // 0.
        if (event.value == 0)
            return status(IBBERLY_STOPPED, event.data == 1 ? SourceCompleted : 0);
        return status(IBBERLY_STOPPED, translateStopError(event.value));
    case WJ2_EVENT_OPENING:
        return status(IBBERLY_OPENING, 0);
    case WJ2_EVENT_STOPPING:
        return status(IBBERLY_STOPPING, 0);
    case WJ2_EVENT_RENDERING_START:
        return status(IBBERLY_RENDERING_START, event.value, event.width, event.height);
    case WJ2_EVENT_MESSAGE: {
        const uint32_t code = statusOfMessage(event);
        return status(code, code == IBBERLY_STOPPED ? int(CodecUnsupported) : event.value);
    }
    default:
        return status(0, 0);
    }
}

void CMorvath::measure(const WJ2PlayerEvent &event)
{
    const auto elapsed = [](Clock::time_point start) {
        return std::chrono::duration_cast<std::chrono::milliseconds>(Clock::now() - start).count();
    };
    const bool isBuffering = event.type == WJ2_EVENT_BUFFERING;
    const bool isMessage = event.type == WJ2_EVENT_MESSAGE && event.messageId == SourceMessage;
    // A stall can be announced in two ways, by buffering progress 0 and 100 or by a pair of source
    // messages.
    const bool hasBegun = (isBuffering && event.data == 0) || (isMessage && event.data == BufferingBegan);
    const bool hasEnded = (isBuffering && event.data == 100) || (isMessage && event.data == BufferingEnded);

    const std::lock_guard lock(m_mutex);
    // The start time doubles as a flag, so a stall announced twice counts once. Progress 0, 0, 40,
    // 100 over 800 ms adds one to the count and 800 to the time.
    if (hasBegun && !m_bufferingStart) {
        ++m_bufferingCount;
        m_bufferingStart = Clock::now();
    } else if (hasEnded && m_bufferingStart) {
        m_bufferingTime += elapsed(*m_bufferingStart);
        m_bufferingStart.reset();
    }
    // Taken once, from the first Open of this engine to the first picture; later sources do not
    // change it. It is -1 until then.
    if (event.type == WJ2_EVENT_RENDERING_START && m_timeToFirstVideo < 0 && m_firstOpen)
        m_timeToFirstVideo = elapsed(*m_firstOpen);
}

void CMorvath::report(const WJ2PlayerEvent &event)
{
    PLAYERSTATUSINFO info = translate(event);
    // Released before measuring and calling the host, so neither happens under the settings lock.
    std::unique_lock settingsLock(m_settingsMutex);
    const bool collectsData = m_settings.number(WJ2_OPT_LOG_COLLECT) != 0;
    settingsLock.unlock();
    if (collectsData)
        measure(event);

    std::unique_lock lock(m_mutex);
    const uint32_t previous = m_lastStatus;
    // Just a repeat directly after another playing status is dropped. If a message came between,
    // the second one is passed on.
    if (info.status == IBBERLY_PLAYING && previous == IBBERLY_PLAYING)
        return;
    m_lastStatus = info.status;
    // Keeps the first real error. A stop with value 0 leaves the field at 0, so a later error can
    // still be stored, and reaching the end is not an error.
    if (info.status == IBBERLY_STOPPED && m_stopError == 0 && info.value != SourceCompleted)
        m_stopError = info.value;
    // Copied so that the host can be called after unlocking, even if it registers another callback
    // meanwhile.
    const auto onStatus = m_onStatus;
    const auto onData = m_onData;
    lock.unlock();

    const bool hasStarted = info.status == IBBERLY_RENDERING_START, hasStopped = info.status == IBBERLY_STOPPED;
    const bool isFlush = info.status == IBBERLY_MESSAGE && info.value == FlushMessage;
    if (collectsData && onData.function && (hasStarted || hasStopped || isFlush)) {
        DATACOLLECTIONINFO data{};
        // A stop that follows directly on a stop gets no second record. It still leads to a data
        // callback, with empty text, as does a flush message.
        const std::string record = hasStarted                                  ? preparedRecord()
                                   : hasStopped && previous != IBBERLY_STOPPED ? stopRecord()
                                                                               : std::string();
        // The struct is zeroed and one byte is left free, so the text is always terminated; a
        // longer record is cut off.
        record.copy(data.json, sizeof data.json - 1);
        WJ2Trace("CMorvath(%p) %s\r\n", static_cast<void *>(this), data.json);
        onData.function(&data, onData.user);
    }
    // Called after the data callback, so the host has the stop record before it reacts to the
    // stop.
    if (onStatus.function)
        onStatus.function(&info, onStatus.user);
}

// Describes how the source was opened. The text is empty if the player has been taken out
// meanwhile.
std::string CMorvath::preparedRecord()
{
    const std::shared_ptr<IWJ2Player> current = player();
    if (!current)
        return {};
    Json record;
    record["action"] = "playerprepared";
    record["sessionid"] = std::to_string(statistic<int64_t>(*current, WJ2_STAT_SESSION));
    record["version"] = engineVersion;
    addVersion(record, *current);
    record["iocon"] = statistic(*current, WJ2_STAT_CONNECT_TIME);
    record["opencost"] = statistic(*current, WJ2_STAT_OPEN_TIME);
    record["playtyp"] = statistic(*current, WJ2_STAT_PLAY_TYPE);
    record["codecmod"] = statistic(*current, WJ2_STAT_CODEC_MODE);
    record["openglmod"] = statistic(*current, WJ2_STAT_OPENGL_MODE);
    {
        // Held for this field alone, so the player is not queried under m_mutex. The measurement
        // ran earlier in report, so it includes the present event.
        const std::lock_guard lock(m_mutex);
        record["firstvid"] = m_timeToFirstVideo;
    }
    record["videores"] = statistic(*current, WJ2_STAT_VIDEO_SIZE);
    record["videotyp"] = statistic(*current, WJ2_STAT_VIDEO_TYPE);
    record["audiotyp"] = statistic(*current, WJ2_STAT_AUDIO_TYPE);
    return toText(record);
}

// Sums up playback from the player's statistics, the kept settings and the measured buffering. It
// takes both locks itself, one after the other, so the caller must hold neither.
std::string CMorvath::stopRecord()
{
    const std::shared_ptr<IWJ2Player> current = player();
    if (!current)
        return {};
    const int duration = statistic(*current, WJ2_STAT_DURATION);
    Json record;
    record["action"] = "playerstop";
    record["sessionid"] = std::to_string(statistic<int64_t>(*current, WJ2_STAT_SESSION));
    addVersion(record, *current);
    record["playtyp"] = statistic(*current, WJ2_STAT_PLAY_TYPE);
    record["iotyp"] = statistic(*current, WJ2_STAT_SOURCE_TYPE);
    // Dividing by 1000.0 keeps the fraction: 2500 becomes 2.5.
    record["videodec"] = statistic(*current, WJ2_STAT_DECODE_TIME) / 1000.0;
    record["livedelay"] = statistic(*current, WJ2_STAT_LIVE_DELAY);
    record["fetype"] = statistic(*current, WJ2_STAT_FISH_EYE_TYPE);
    record["duration"] = duration / 1000.0;
    record["fps"] = statistic(*current, WJ2_STAT_FRAME_RATE) / 1000.0;
    {
        const std::lock_guard lock(m_settingsMutex);
        const int usesCache = m_settings.number(WJ2_OPT_PLAYBACK_CACHE);
        record["livedynbuf"] = m_settings.number(WJ2_OPT_LIVE_DYNAMIC_BUFFER);
        record["playbackcach"] = usesCache;
        // With the playback cache on, precise requests are recorded as 1 whatever their own
        // setting.
        record["precisereq"] = usesCache ? 1 : m_settings.number(WJ2_OPT_PRECISE_REQUEST);
    }
    {
        const std::lock_guard lock(m_mutex);
        // A stall that has not ended is counted here, but its time is not yet included.
        record["bufcnt"] = m_bufferingCount;
        record["buftimelen"] = double(m_bufferingTime) / 1000;
        // Share of time spent buffering, to two decimals: 1500 of 60000 gives 2.5, rounded to 3,
        // so 0.03. A duration of 0 gives 0 instead of a division by zero.
        record["bufrate"] = duration ? std::round(double(m_bufferingTime) * 100 / duration) / 100 : 0;
    }
    // Whole-number division, unlike the times above: 1999 becomes 1.
    record["staticvidlen"] = statistic(*current, WJ2_STAT_STATIC_VIDEO) / 1000;
    record["reqdatasize"] = statistic<int64_t>(*current, WJ2_STAT_REQUESTED_BYTES) / 1000;
    record["recvdatasize"] = statistic<int64_t>(*current, WJ2_STAT_RECEIVED_BYTES) / 1000;
    const std::lock_guard lock(m_mutex);
    // report stores the error before it asks for this record, so that of the present stop is
    // included if it was the first.
    record["stoperror"] = m_stopError;
    return toText(record);
}

// On a thread of the player, which must not need a lock that is held during a call to it.
void CMorvath::MP4RecordCBEx(int kind, const void *data, void *self)
{
    auto *const engine = static_cast<CMorvath *>(self);
    MP4RECORDINFO info{};
    std::unique_lock lock(engine->m_mutex);
    const auto callback = engine->m_onRecord;
    switch (kind) {
    case WJ2_RECORD_PROGRESS:
        // Remembered, because the completion event carries just the path.
        info.progress = engine->m_recordProgress = *static_cast<const int32_t *>(data);
        break;
    case WJ2_RECORD_COMPLETED:
        std::snprintf(info.path, sizeof info.path, "%s", static_cast<const char *>(data));
        // Reports the last known progress and resets it for the next recording.
        info.progress = std::exchange(engine->m_recordProgress, 0);
        break;
    case WJ2_RECORD_FAILED:
        // On failure the progress in the report stays 0, as info was zeroed.
        info.error = *static_cast<const int32_t *>(data);
        engine->m_recordProgress = 0;
        break;
    }
    // Unlocked before the host is called, so the callback may use the engine.
    lock.unlock();
    WJ2Trace("CMorvath(%p)::MP4RecordCBEx recordinfo.progress:%d\r\n", self, info.progress);
    if (callback.function)
        callback.function(&info, callback.user);
}
