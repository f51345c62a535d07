// Gildry and Ulvering each have a class CUlvering. This file is compiled into both, with the header of each.
#include CULVERING_HEADER

#include <Gildry/IWJ2Gildry.h>
#include <Onnery/Trace.h>

CUlvering::CUlvering(unsigned index) : m_index(index)
{
    trace("CUlvering");
}

// Closes an engine that is still there. Its release waits until the last call that holds it has
// returned.
CUlvering::~CUlvering()
{
    trace("~CUlvering");
    Destroy();
}

int CUlvering::Create(unsigned logLevel)
{
    WJ2TraceSetLevel(int(logLevel));
    trace("Create");
    // The earlier engine goes first, so a failed Create leaves none behind.
    Destroy();
    IWJ2Gildry *created = nullptr;
    if (CreateGildryInstance(WJ2_GILDRY_ID, &created) != 0)
        return 0;
    // The engine comes from a factory and goes back to it under the same id, on whichever thread
    // lets go of it last.
    const std::shared_ptr<IWJ2Gildry> engine(
        created, [](IWJ2Gildry *converter) { ReleaseGildryInstance(WJ2_GILDRY_ID, converter); });

    int level = int(logLevel);
    engine->SetConfig(IWJ2Gildry::WJ2_CFG_SPLITER_LOG_OUTPUT_LEVEL, &level);
    // The callbacks get this object as a number, which relay turns back into a pointer. That needs
    // an unsigned long as wide as a pointer, as on LP64 systems.
    const auto self = reinterpret_cast<unsigned long>(this);
    engine->RegisterProgressCallback(GildryProgressCallback, self);
    engine->RegisterFilePathCallback(GildryFilePathCallback, self);
    engine->RegisterErrorCallback(GildryErrorCallback, self);
    engine->RegisterInfoCallback(GildryInfoCallback, self);
    // The engine is published last, so a call from another thread finds it only with its log level
    // and callbacks in place.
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
        // New calls find no engine from here on, while running ones keep their own reference.
        // Close comes after the lock is released, because relay takes the same lock: a callback
        // that Close might wait for could otherwise not finish.
        const std::lock_guard lock(m_mutex);
        m_engine = nullptr;
    }
    converter->Close();
    return 1;
}

void CUlvering::trace(const char *method) const
{
    WJ2Trace("CUlvering(%p)[index:%u]::%s in.\r\n", static_cast<const void *>(this), m_index, method);
}

// A call holds the engine, which another thread may destroy meanwhile.
std::shared_ptr<IWJ2Gildry> CUlvering::engine(const char *caller)
{
    trace(caller);
    const std::lock_guard lock(m_mutex);
    // Empty before Create and after Destroy; the methods that ask for the engine then return 0.
    return m_engine;
}

// The engine reports success as 0, this class as 1. A missing engine counts as a failure.
int CUlvering::setOption(const char *caller, unsigned option, void *value)
{
    const std::shared_ptr<IWJ2Gildry> converter = engine(caller);
    return converter && converter->SetConfig(option, value) == 0;
}

// Header and timeline are optional and are set before Open. Their results do not affect the return
// value.
int CUlvering::open(IWJ2Gildry &converter, char *address, char *header, long long *timeline)
{
    if (header)
        converter.SetConfig(IWJ2Gildry::WJ2_CFG_HTTPHEADERS, header);
    if (timeline) {
        WJ2Trace("CUlvering(%p)[index:%u]::Start timeline count:%lld\r\n", static_cast<void *>(this), m_index,
                 *timeline);
        converter.SetConfig(IWJ2Gildry::WJ2_CFG_SPLITTER_IPCAMERA_TIMELINE, timeline);
    }
    // Without an address the options are only stored in the engine, which counts as success.
    return !address || converter.Open(address) == 0;
}

// Keeps the engine, unlike Destroy, so Start can follow without another Create.
int CUlvering::Stop()
{
    const std::shared_ptr<IWJ2Gildry> converter = engine("Stop");
    if (converter)
        converter->Close();
    return converter != nullptr;
}

// Both values are passed on even when null, and the engine decides. When it refuses the address,
// the timeline is not touched.
int CUlvering::UpdateRegion(char *address, long long *timeline)
{
    const std::shared_ptr<IWJ2Gildry> converter = engine("UpdateRegion");
    return converter && converter->SetConfig(IWJ2Gildry::WJ2_CFG_SPLITTER_UPDATE_TIMELINE_URL, address) == 0 &&
           converter->SetConfig(IWJ2Gildry::WJ2_CFG_SPLITTER_IPCAMERA_TIMELINE, timeline) == 0;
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
void CUlvering::store(const char *caller, Callback<Function> &callback, Function function, unsigned long user)
{
    // Function and user value change together under the lock, so relay cannot pair the new one
    // with the old other. They live in this object, not in the engine: they can be set before
    // Create and outlast Destroy.
    trace(caller);
    const std::lock_guard lock(m_mutex);
    callback = {function, user};
}

void CUlvering::RegisterGildryProgressCallback(ProgressCallback callback, unsigned long user)
{
    store("RegisterGildryProgressCallback", m_onProgress, callback, user);
}

void CUlvering::RegisterGildryFilePathCallback(FilePathCallback callback, unsigned long user)
{
    store("RegisterGildryFilePathCallback", m_onFilePath, callback, user);
}

void CUlvering::RegisterGildryErrorCallback(CodeCallback callback, unsigned long user)
{
    store("RegisterGildryErrorCallback", m_onError, callback, user);
}

void CUlvering::RegisterGildryInfoCallback(CodeCallback callback, unsigned long user)
{
    store("RegisterGildryInfoCallback", m_onInfo, callback, user);
}

// Copies the callback under the lock and calls it without, so that the callback may call this
// object again. An earlier callback can therefore still run just after another has been stored. A
// null function means that nobody listens.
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

// relay appends the user value, so the client gets (milliseconds, completed, user).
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
