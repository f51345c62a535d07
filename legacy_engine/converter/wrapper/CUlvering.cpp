// Gildry and Ulvering each have a class CUlvering. This file is compiled into both, with the header of each.
#include CULVERING_HEADER

#include <Gildry/IWJ2Gildry.h>
#include <Onnery/Trace.h>

CUlvering::CUlvering(unsigned index) : m_index(index) {}

CUlvering::~CUlvering()
{
    Destroy();
}

int CUlvering::Create(unsigned logLevel)
{
    WJ2TraceSetLevel(int(logLevel));
    Destroy();
    IWJ2Gildry *created = nullptr;
    if (CreateGildryInstance(WJ2_GILDRY_ID, &created) != 0)
        return 0;
    const std::shared_ptr<IWJ2Gildry> engine(
        created, [](IWJ2Gildry *converter) { ReleaseGildryInstance(WJ2_GILDRY_ID, converter); });

    int level = int(logLevel);
    engine->SetConfig(IWJ2Gildry::WJ2_CFG_SPLITER_LOG_OUTPUT_LEVEL, &level);
    const auto self = reinterpret_cast<unsigned long>(this);
    engine->RegisterProgressCallback(GildryProgressCallback, self);
    engine->RegisterFilePathCallback(GildryFilePathCallback, self);
    engine->RegisterErrorCallback(GildryErrorCallback, self);
    engine->RegisterInfoCallback(GildryInfoCallback, self);
    const std::lock_guard lock(m_mutex);
    m_engine = engine;
    return 1;
}

int CUlvering::Destroy()
{
    const std::shared_ptr<IWJ2Gildry> converter = engine("Destroy");
    if (!converter)
        return 0;
    {
        const std::lock_guard lock(m_mutex);
        m_engine = nullptr;
    }
    converter->Close();
    return 1;
}

// A call holds the engine, which another thread may destroy meanwhile.
std::shared_ptr<IWJ2Gildry> CUlvering::engine(const char *caller)
{
    WJ2Trace("CUlvering(%p)[index:%u]::%s in.\r\n", static_cast<void *>(this), m_index, caller);
    const std::lock_guard lock(m_mutex);
    return m_engine;
}

int CUlvering::setOption(const char *caller, unsigned option, void *value)
{
    const std::shared_ptr<IWJ2Gildry> converter = engine(caller);
    return converter && converter->SetConfig(option, value) == 0;
}

int CUlvering::open(char *address, char *header, long long *timeline)
{
    const std::shared_ptr<IWJ2Gildry> converter = engine("Start");
    if (!converter)
        return 0;
    if (header)
        converter->SetConfig(IWJ2Gildry::WJ2_CFG_HTTPHEADERS, header);
    if (timeline)
        converter->SetConfig(IWJ2Gildry::WJ2_CFG_SPLITTER_IPCAMERA_TIMELINE, timeline);
    return !address || converter->Open(address) == 0;
}

int CUlvering::Stop()
{
    const std::shared_ptr<IWJ2Gildry> converter = engine("Stop");
    if (converter)
        converter->Close();
    return converter != nullptr;
}

int CUlvering::UpdateRegion(char *address, long long *timeline)
{
    const int hasAddress = setOption("UpdateRegion", IWJ2Gildry::WJ2_CFG_SPLITTER_UPDATE_TIMELINE_URL, address);
    const int hasTimeline = setOption("UpdateRegion", IWJ2Gildry::WJ2_CFG_SPLITTER_IPCAMERA_TIMELINE, timeline);
    return hasAddress && hasTimeline;
}

int CUlvering::GetDuration(unsigned *duration)
{
    const std::shared_ptr<IWJ2Gildry> converter = engine("GetDuration");
    return converter && converter->GetConfig(IWJ2Gildry::WJ2_CFG_SPLITTER_DURATION, duration) == 0;
}

int CUlvering::SetMp4Path(char *folder)
{
    const std::shared_ptr<IWJ2Gildry> converter = engine("SetMp4Path");
    return converter && converter->SetMp4Path(folder) == 0;
}

int CUlvering::SetMp4FileLength(float seconds)
{
    const std::shared_ptr<IWJ2Gildry> converter = engine("SetMp4FileLength");
    return converter && converter->SetMp4FileLength(seconds) == 0;
}

int CUlvering::SetMp4BaseFileName(char *name)
{
    return setOption("SetMp4BaseFileName", IWJ2Gildry::WJ2_CFG_MP4MUXER_BASE_FILENAME, name);
}

int CUlvering::SetHttpsCertFile(char *file)
{
    return setOption("SetHttpsCertFile", IWJ2Gildry::WJ2_CFG_SPLITTER_HTTPS_CERT_FILE, file);
}

template <typename Function>
void CUlvering::store(Callback<Function> &callback, Function function, unsigned long user)
{
    const std::lock_guard lock(m_mutex);
    callback = {function, user};
}

void CUlvering::RegisterGildryProgressCallback(ProgressCallback callback, unsigned long user)
{
    store(m_onProgress, callback, user);
}

void CUlvering::RegisterGildryFilePathCallback(FilePathCallback callback, unsigned long user)
{
    store(m_onFilePath, callback, user);
}

void CUlvering::RegisterGildryErrorCallback(CodeCallback callback, unsigned long user)
{
    store(m_onError, callback, user);
}

void CUlvering::RegisterGildryInfoCallback(CodeCallback callback, unsigned long user)
{
    store(m_onInfo, callback, user);
}

template <typename Function, typename... Arguments>
void CUlvering::relay(unsigned long self, Callback<Function> CUlvering::*member, Arguments... arguments)
{
    auto *const converter = reinterpret_cast<CUlvering *>(self);
    if (!converter)
        return;
    std::unique_lock lock(converter->m_mutex);
    const Callback<Function> callback = converter->*member;
    lock.unlock();
    if (callback.function)
        callback.function(arguments..., callback.user);
}

void CUlvering::GildryProgressCallback(int milliseconds, int completed, unsigned long self)
{
    relay(self, &CUlvering::m_onProgress, milliseconds, completed);
}

void CUlvering::GildryFilePathCallback(char *path, unsigned long self)
{
    relay(self, &CUlvering::m_onFilePath, path);
}

void CUlvering::GildryErrorCallback(int code, unsigned long self)
{
    relay(self, &CUlvering::m_onError, code);
}

void CUlvering::GildryInfoCallback(int code, unsigned long self)
{
    relay(self, &CUlvering::m_onInfo, code);
}
