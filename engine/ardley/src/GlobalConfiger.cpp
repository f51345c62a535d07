/*
 * Holds the options of one player and carries events between its components and the client.
 * SetConfig sorts an option by id: callback records first, then the integer table, then strings
 * and other records. SendSourceMessage and SendRecordPacket call the stored records under the same
 * mutexes that SetConfig takes to replace them. Fatal errors go through onErrorCallback, which
 * records them and stops the player that setPlayer registered. Observers are kept as plain
 * pointers and called under configMutex, so each must be removed before it is destroyed.
 */
#include <Ardley/GlobalConfiger.h>

#include <Ardley/IOssory.h>
#include <Ardley/LogCallbackWrapper.h>
#include <Ardley/VoskLog.h>

#include <algorithm>
#include <cstring>
#include <utility>

namespace vosk {
namespace {

constexpr char Module[] = "GlobalConfig";

struct IntegerOption
{
    OptionId id;
    // A pointer to member, so that one loop can write any of these fields.
    WJConfigerBaseData::Int WJConfigerBaseData::*field;
    const char *logName; // null: the option is not logged
};

// Ids must be unique, because the search takes the first match. A log name starts with its own
// separator, since the trace format puts it straight after "SetConfig".
constexpr IntegerOption IntegerOptions[] = {
    {Vosk_OPT_ENGINE_CODEC_MODE, &WJConfigerBaseData::bUseHWCodec, ":: Vosk_OPT_ENGINE_CODEC_MODE"},
    {Vosk_OPT_UTILITY_USE_SOUNDTOUCH, &WJConfigerBaseData::bUseSoundTouch, " Vosk_OPT_UTILITY_USE_SOUNDTOUCH"},
    {Vosk_OPT_UTILITY_AUDIO_INIT_PARAM, &WJConfigerBaseData::dwAudioInitParam, " Vosk_OPT_UTILITY_AUDIO_INIT_PARAM"},
    {Vosk_OPT_UTILITY_LOG_COLLECT, &WJConfigerBaseData::bLogCollect, nullptr},
    {Vosk_OPT_LOG_COLLECT_LEVEL, &WJConfigerBaseData::dwLogCollectLevel, " Vosk_OPT_LOG_COLLECT_LEVEL"},
    {Vosk_OPT_UTILITY_AUDIO_OUTPUT_PARAM, &WJConfigerBaseData::dwAudioOutputParam, nullptr},
    {Vosk_OPT_SOURCE_LIVE_NEED_BUFFER, &WJConfigerBaseData::bLiveNeedBuffer, " Vosk_OPT_SOURCE_LIVE_NEED_BUFFER"},
    {Vosk_OPT_SOURCE_LIVE_DYNAMIC_BUFFER, &WJConfigerBaseData::bLiveDynamicBuffer,
     " Vosk_OPT_SOURCE_LIVE_DYNAMIC_BUFFER"},
    {Vosk_OPT_SOURCE_LIVE_MAX_DYNAMIC_BUF_LEN, &WJConfigerBaseData::dwLiveMaxDynamicBufLen,
     " Vosk_OPT_SOURCE_LIVE_MAX_DYNAMIC_BUF_LEN"},
    {Vosk_OPT_SOURCE_CONN_TIMEOUT, &WJConfigerBaseData::dwConnTimeout, " Vosk_OPT_SOURCE_CONN_TIMEOUT"},
    {Vosk_OPT_SOURCE_RECV_TIMEOUT, &WJConfigerBaseData::dwRecvTimeout, " Vosk_OPT_SOURCE_RECV_TIMEOUT"},
    {Vosk_OPT_SOURCE_RECONNECT_COUNT, &WJConfigerBaseData::dwReconnectCount, " Vosk_OPT_SOURCE_RECONNECT_COUNT"},
    {Vosk_OPT_SOURCE_REALTIME_FPS_ENABLE, &WJConfigerBaseData::bRealtimeFpsEnable, nullptr},
    {Vosk_OPT_RENDERER_OPENGLES_SUPPORT, &WJConfigerBaseData::bOpenGLESSupport, " Vosk_OPT_RENDERER_OPENGLES_SUPPORT"},
    {Vosk_OPT_RENDERER_FISHEYE_MODE, &WJConfigerBaseData::dwFishEyeMode, " Vosk_OPT_RENDERER_FISHEYE_MODE"},
    {Vosk_OPT_RENDERER_ROTATION_ANGLE, &WJConfigerBaseData::dwRotationAngle, ":: Vosk_OPT_RENDERER_ROTATION_ANGLE"},
    {Vosk_OPT_RENDERER_SCALE_RATIO, &WJConfigerBaseData::dwScaleRatio, " Vosk_OPT_RENDERER_SCALE_RATIO"},
    {Vosk_OPT_RENDERER_LIMITED_EVALUATION, &WJConfigerBaseData::bLimitedEvaluation,
     " Vosk_OPT_RENDERER_LIMITED_EVALUATION"},
};

SharedString copyString(const void *value)
{
    return std::make_shared<const std::string>(static_cast<const char *>(value));
}

} // namespace

std::vector<std::int64_t> copyTimeline(const std::int64_t *list)
{
    if (list[0] <= 0)
        return {0};
    // Takes the count and its pairs: a count of 2 gives 2 * 2 + 1 = 5 numbers. The caller's list
    // must really be that long, as nothing here can check it.
    return {list, list + 2 * list[0] + 1};
}

GlobalConfiger::GlobalConfiger()
{
    InitGlobalErrorMap();
}

GlobalConfiger::~GlobalConfiger()
{
    // Only forgets the observers; the configer does not own them.
    ClearData();
    logCallback.reset();
}

void GlobalConfiger::ClearData()
{
    std::lock_guard lock(configMutex);
    observerList.clear();
}

void GlobalConfiger::InitGlobalErrorMap()
{
    errorMap = {
        {60003, "scheme don't support"},
        {60004, "network connect fail"},
        {60005, "streaming open error"},
        {60006, "streaming seek error"},
        {60007, "receive data timeout"},
        {60008, "streaming format unsupport"},
        {60009, "DNS resolve faile"},
        {60010, "invalid pointer"},
        {60011, "invalid operation"},
        {60012, "tcpbuffer error"},
        {60013, "audio or video config error"},
        {60014, "data format error"},
        {60015, "create plugin fail"},
        {60016, "display init error"},
        {60017, "playback or live data source error"},
        {60018, "p2p timeout"},
        {60019, "no view for diaplay"},
        {60020, "audio device error"},
        {60021, "data source error"},
        {60022, "player not init"},
        {60301, "codec unsupport"},
        {28683, "(msg)gop list near end"},
        {28680, "(msg)time line near end"},
        {28682, "(msg)audio device init failed"},
        {28681, "(msg)video codec unsupport or renderer init failed"},
        {28689, "(msg)http edge gop list near end"},
        {60602, "mp4 muxer init failed"},
        {60603, "mp4 muxer not init"},
        {60605, "mp4 muxer invalid param"},
        {60606, "mp4 muxer uninit error"},
        {60607, "mp4 muxer init filter for watermark failed"},
        {60608, "mp4 muxer invalid font path"},
    };
}

const char *GlobalConfiger::GetErrorText(int code) const
{
    // The text belongs to errorMap, which the constructor fills, so the pointer is good for as
    // long as the configer lives.
    const auto found = errorMap.find(code);
    return found == errorMap.end() ? "" : found->second.c_str();
}

void GlobalConfiger::SetConfig(unsigned id, void *value)
{
    if (id == Vosk_OPT_SOURCE_RECORD_CALLBACK) {
        // SendRecordPacket holds this mutex during its callback, so once SetConfig returns, the
        // old recorder is no longer called. The mutex is not recursive: a recorder must not set
        // this option from inside its callback.
        std::lock_guard lock(recordCallbackMutex);
        spliterRecordCallBack = value ? optionValue<WJ2SPLITTERRECORDCALLBACK>(value) : WJ2SPLITTERRECORDCALLBACK();
        // Cleared under the same lock as the record, so no packet can be delivered between the two
        // changes.
        if (!spliterRecordCallBack.pCallback)
            baseData.dwLastRecord = 0;
        return;
    }
    if (id == Vosk_OPT_SOURCE_EVENT_CALLBACK) {
        // Exclusive, so it waits for every SendSourceMessage that holds the mutex shared. A
        // message callback must not set this option itself, or it would wait for its own call.
        std::lock_guard lock(eventCallbackMutex);
        spliterCallBack = value ? optionValue<_tag_WJ2SPLITERCallback>(value) : _tag_WJ2SPLITERCallback();
        return;
    }
    // Null is tested first because SetIntegerOption reads through the pointer. From here on the
    // value is not null.
    if (!value || SetIntegerOption(id, value))
        return;

    switch (id) {
    case Vosk_OPT_ENGINE_PLAYER_HANDLE:
        // Here the pointer is itself the value; nothing is read through it.
        baseData.hPlayerHandle = value;
        break;
    case Vosk_OPT_ENGINE_LOG_CONFIGURE: {
        std::lock_guard lock(configMutex);
        logCfg = optionValue<WJ2LOGCONFIG>(value);
        // The client's path may fill all 260 bytes; the zero in the last one keeps the trace below
        // inside the array.
        logCfg.sPath[sizeof logCfg.sPath - 1] = 0;
        VOSK_TRACE("[%s]GlobalConfiger::SetConfig Vosk_OPT_ENGINE_LOG_CONFIGURE m_logCfg.sPath:%s\n", Module,
                   logCfg.sPath);
        break;
    }
    case Vosk_OPT_SOURCE_IPCAMERA_TIMELINE:
        pTimelineList =
            std::make_shared<const std::vector<std::int64_t>>(copyTimeline(static_cast<std::int64_t *>(value)));
        break;
    case Vosk_OPT_SOURCE_HTTPS_CERT_FILE:
        pHttpsCertFile = copyString(value);
        break;
    case Vosk_OPT_SOURCE_REQUEST_ID:
        // An id shorter than two characters is stored as an empty string: "7" becomes "", while
        // "42" is kept.
        pRequestId = copyString(std::strlen(static_cast<char *>(value)) >= 2 ? static_cast<char *>(value) : "");
        break;
    case Vosk_OPT_SOURCE_HTTP_HEADER:
        pHttpHeader = copyString(value);
        break;
    case Vosk_OPT_RENDERER_FONT_PATH:
        pFontPath = copyString(value);
        break;
    }
}

bool GlobalConfiger::SetIntegerOption(unsigned id, void *value)
{
    for (const IntegerOption &option : IntegerOptions) {
        if (option.id != id)
            continue;
        // Every option in the table is passed as a pointer to a 32-bit integer.
        baseData.*option.field = optionValue<std::int32_t>(value);
        if (option.logName)
            VOSK_TRACE("[%s]GlobalConfiger::SetConfig%s %d\n", Module, option.logName,
                       optionValue<std::int32_t>(value));
        return true;
    }
    return false;
}

void GlobalConfiger::SendSourceMessage(const SourceMessage &message)
{
    // Shared, so several threads can deliver messages at the same time; the client's callback must
    // cope with that.
    std::shared_lock lock(eventCallbackMutex);
    if (spliterCallBack.pCallback)
        spliterCallBack.pCallback(&message, spliterCallBack.llUserData);
}

bool GlobalConfiger::SendRecordPacket(const StreamPacket &packet)
{
    // Exclusive, so the recorder gets one packet at a time, and a slow recorder holds up whoever
    // sends the next one.
    std::lock_guard lock(recordCallbackMutex);
    if (!spliterRecordCallBack.pCallback)
        return false;
    spliterRecordCallBack.pCallback(&packet, spliterRecordCallBack.llUserData);
    // Tells only that a recorder was there; the callback's own result is dropped.
    return true;
}

void GlobalConfiger::SetStartTime4WaterMarker(std::int64_t time)
{
    llStartTime4WaterMarker = time;
    VOSK_TRACE("[%s]GlobalConfiger::SetStartTime4WaterMarker m_llStartTime4WaterMarker:%lld\n", Module,
               static_cast<long long>(time));
}

void GlobalConfiger::setPlayer(IOssory *player)
{
    // The player hands out a pointer to its owning shared_ptr. A null player, or one without an
    // owner, clears the registration.
    const std::shared_ptr<IOssory> *owner = player ? player->getSharedSelf() : nullptr;
    std::lock_guard lock(configMutex);
    // Held weakly, so the configer does not keep its player alive; onErrorCallback has to lock it
    // before use.
    baseData.pPlayer = owner ? *owner : nullptr;
}

int GlobalConfiger::onErrorCallback(int code, std::string where, std::string what, int detail)
{
    std::shared_ptr<IOssory> player;
    {
        std::lock_guard lock(configMutex);
        logCollection.GetLCData().dwLastError = code;
        // With "open", "failed" and 5 this gives "open failed:5".
        logCollection.GetLCData().strErrorMsg = where + ' ' + what + ':' + std::to_string(detail);
        // Taking the player out makes the stop happen once: a later error still updates the
        // statistics but finds no player, until setPlayer registers one again. The strong pointer
        // keeps the player alive through the calls below.
        player = std::exchange(baseData.pPlayer, {}).lock();
    }
    // Reached with configMutex released, so other threads can use the configer while the player
    // stops. The error code is set before the stop, and the 0 asks Stop not to wait for another
    // operation.
    if (player) {
        player->setLastError(code);
        player->Stop(0);
    }
    return 0;
}

void GlobalConfiger::SetExternalLogCallback(void *callback)
{
    auto *typed = static_cast<IExternalLogCallback *>(callback);
    std::lock_guard lock(configMutex);
    baseData.pExternalLogCallback = typed;
    // Whoever still holds the previous wrapper keeps that wrapper alive, but not the client's
    // object behind it.
    logCallback = typed ? std::make_shared<CLogCallbackWrapper>(typed) : nullptr;
}

void GlobalConfiger::AttachObserver(GlobalConfigObserver *observer)
{
    std::lock_guard lock(configMutex);
    // Each observer is listed at most once, so it hears of a change once and a single
    // RemoveObserver is enough.
    if (!observer || std::find(observerList.begin(), observerList.end(), observer) != observerList.end())
        return;
    observerList.push_back(observer);
    VOSK_TRACE("[%s] GlobalConfiger::AttachObserver observer:(%p) size:%zu\n", Module, observer, observerList.size());
}

void GlobalConfiger::RemoveObserver(GlobalConfigObserver *observer)
{
    if (!observer)
        return;
    VOSK_TRACE("[%s] GlobalConfiger::RemoveObserver in (%p) \r\n", Module, this);
    // NotifyObserver holds this mutex throughout its loop, so a removal from another thread waits
    // for it, and the observer is not called after that.
    std::lock_guard lock(configMutex);
    for (auto each = observerList.begin(); each != observerList.end(); ++each) {
        VOSK_TRACE("[%s] GlobalConfiger::RemoveObserver iter:(%p) observer:(%p) \r\n", Module, *each, observer);
        if (*each == observer) {
            observerList.erase(each);
            VOSK_TRACE("[%s] GlobalConfiger::RemoveObserver suc %zu\n", Module, observerList.size());
            // The erased iterator must not be advanced, and there is no second entry to look for.
            break;
        }
    }
    VOSK_TRACE("[%s] GlobalConfiger::RemoveObserver out (%p) \r\n", Module, this);
}

void GlobalConfiger::NotifyObserver(unsigned id, void *value)
{
    // The mutex is recursive, so an observer may call functions of the configer that lock it again
    // on this thread.
    std::lock_guard lock(configMutex);
    if (observerList.empty())
        return;
    VOSK_TRACE("[%s] GlobalConfiger::NotifyObserver in (%p) \r\n", Module, this);
    VOSK_TRACE("[%s] GlobalConfiger::NotifyObserver m_observerList.size() (0x%zx) \r\n", Module, observerList.size());
    for (GlobalConfigObserver *const &observer : observerList) {
        VOSK_TRACE("[%s] GlobalConfiger::NotifyObserver auto  iter:(%p) observer:(%p) \r\n", Module, &observer,
                   observer);
        observer->GlobalConfigObserverUpdate(id, value);
    }
    VOSK_TRACE("[%s] GlobalConfiger::NotifyObserver out (%p) \r\n", Module, this);
}

} // namespace vosk
