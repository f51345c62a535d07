#include <Caddow/Caddow.h>

#include "Gildry.h"

namespace vosk {
namespace {

// Logs the entry to and exit from an operation.
struct Trace
{
    Trace(const void *converter, const char *operation) : converter(converter), operation(operation)
    {
        VOSK_TRACE("CCaddow(%p)::%s in.\r\n", converter, operation);
    }
    ~Trace() { VOSK_TRACE("CCaddow(%p)::%s out.\r\n", converter, operation); }

    const void *const converter;
    const char *const operation;
};

} // namespace

CCaddow::CCaddow() = default;

CCaddow::~CCaddow()
{
    Destroy();
}

int CCaddow::Create(LogLevel level, LogFunction log)
{
    VoskLog::instance().init(level, log);
    const Trace trace(this, __func__);
    if (m_engine.load()) {
        VOSK_TRACE("CCaddow(%p)::Create Gildry has create, need destroy first.\r\n", static_cast<void *>(this));
        Destroy();
    }
    m_engine = std::make_shared<CGildry>();
    SetGildryCallback(m_callback);
    return 1;
}

void CCaddow::Destroy()
{
    const Trace trace(this, __func__);
    Stop();
    std::unique_lock lock(m_stopMutex);
    const auto engine = m_engine.load();
    m_engine = nullptr;
    lock.unlock(); // a running callback may be calling Stop
    if (engine)
        engine->StopMessages();
}

void CCaddow::SetGildryCallback(ICaddowCallback *callback)
{
    m_callback = callback;
    if (const auto engine = m_engine.load())
        engine->SetGildryCallback(callback);
}

int CCaddow::SetMp4Path(const char *path)
{
    const Trace trace(this, __func__);
    const auto engine = m_engine.load();
    return engine && engine->SetMp4Path(path) != VERR_NONE;
}

int CCaddow::SetMp4BaseFileName(const char *name)
{
    const Trace trace(this, __func__);
    return m_engine.load() && !setOption(Vosk_OPT_MP4MUXER_BASE_FILENAME, name);
}

int CCaddow::SetHttpsCertFile(const char *path)
{
    const Trace trace(this, __func__);
    return m_engine.load() && !setOption(Vosk_OPT_SOURCE_HTTPS_CERT_FILE, path);
}

int CCaddow::SetMp4FileLength(float seconds)
{
    const Trace trace(this, __func__);
    const auto engine = m_engine.load();
    return engine && engine->SetMp4FileLength(seconds) == VERR_NONE;
}

int CCaddow::SetFontPath(const char *path)
{
    const Trace trace(this, __func__);
    return setOption(Vosk_OPT_RENDERER_FONT_PATH, path);
}

int CCaddow::SetStartTime4WaterMarker(std::int64_t time)
{
    const Trace trace(this, __func__);
    return setOption(Vosk_OPT_MP4MUXER_WATERMARK_START, &time);
}

int CCaddow::SetIPMode(IPMode mode)
{
    const Trace trace(this, __func__);
    return setOption(Vosk_OPT_SOURCE_IP_MODE, &mode);
}

void CCaddow::SetExternalLogCallback(IExternalLogCallback *callback)
{
    setOption(Vosk_OPT_SOURCE_EXTERNAL_LOG_CALLBACK, callback);
}

int CCaddow::Start(const char *url, const char *extraParameter, std::int64_t *timeline, int with_water_marker)
{
    const Trace trace(this, __func__);
    const auto engine = m_engine.load();
    if (!engine || !url)
        return 0;
    if (extraParameter)
        setOption(Vosk_OPT_SOURCE_HTTP_HEADER, extraParameter);
    if (timeline)
        setOption(Vosk_OPT_SOURCE_IPCAMERA_TIMELINE, timeline);
    return engine->Open(url, with_water_marker) == VERR_NONE;
}

int CCaddow::Start(const char *url, const std::vector<_GopMetaFile> &gops, int with_water_marker)
{
    const Trace trace(this, __func__);
    const auto engine = m_engine.load();
    if (!engine || !url)
        return 0;
    setOption(Vosk_OPT_SOURCE_GOP_META_LIST, &gops);
    engine->Open(url, with_water_marker);
    return 1;
}

int CCaddow::Stop()
{
    const Trace trace(this, __func__);
    const std::lock_guard lock(m_stopMutex);
    const auto engine = m_engine.load();
    return engine && engine->Close() == VERR_NONE;
}

int CCaddow::UpdateRegion(const char *url, std::int64_t *timeline)
{
    const Trace trace(this, __func__);
    const auto engine = m_engine.load();
    return engine && setOption(Vosk_OPT_SOURCE_IPCAMERA_TIMELINE, timeline) &&
           engine->SwitchDataSource(url) == VERR_NONE;
}

int CCaddow::UpdateEdge(const char *url, const std::vector<_GopMetaFile> &gops)
{
    const Trace trace(this, __func__);
    const auto engine = m_engine.load();
    return engine && setOption(Vosk_OPT_SOURCE_GOP_META_LIST, &gops) && engine->SwitchDataSource(url) == VERR_NONE;
}

int CCaddow::PushMediaData(const std::uint8_t *data, unsigned length)
{
    const auto engine = m_engine.load();
    return engine && engine->PushMediaData(data, length) == VERR_NONE;
}

int CCaddow::GetDuration(unsigned *duration)
{
    const auto engine = m_engine.load();
    return engine && engine->GetDuration(duration) == VERR_NONE;
}

bool CCaddow::setOption(unsigned id, const void *value)
{
    const auto engine = m_engine.load();
    return engine && engine->SetConfig(id, const_cast<void *>(value)) == VERR_NONE;
}

} // namespace vosk
