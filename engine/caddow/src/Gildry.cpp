#include "Gildry.h"

#include <PlatformOs/Threads.h>

namespace vosk {
namespace {

// The details of a stream event, as one line of JSON.
std::string describe(const SourceMessage &event)
{
    const std::string time = "\"time\":" + std::to_string(event.llTime);
    switch (event.dwCode) {
    case Vosk_PLAYER_MESSAGE_GOP_LIST_NEAR_END:
    case Vosk_PLAYER_MESSAGE_EDGE_GOP_LIST_NEAR_END:
        return '{' + time + "}\n";
    case Vosk_PLAYER_MESSAGE_STREAMSDK_ERROR:
        VOSK_TRACE("CGildry::SpliterCallback(Vosk_PLAYER_MESSAGE_STREAMSDK_ERROR)\r\n");
        return "{\"errorCode\":" + std::to_string(event.lValue) + "}\n";
    case Vosk_PLAYER_MESSAGE_EDGE_CHANGED:
        return "{\"edgeId\":" + std::to_string(std::atoi(event.strText.c_str())) + ',' + time + "}\n";
    default:
        return "null\n";
    }
}

} // namespace

CGildry::CGildry()
{
    _tag_WJ2SPLITERCallback events{reinterpret_cast<std::intptr_t>(this), SpliterCallback};
    m_config.SetConfig(Vosk_OPT_SOURCE_EVENT_CALLBACK, &events);
}

CGildry::~CGildry()
{
    Close();
}

// The source is opened here rather than on the worker, so that data can be pushed as soon as this returns.
int CGildry::Open(const char *url, int with_water_marker)
{
    if (!url)
        return VERR_INVALID_PARAM;
    VOSK_TRACE("[Gildry] CGildry: Open Begine,url:%s, bWithWaterMarker:%d\r\n", url, with_water_marker);
    Close();
    m_withWaterMark = with_water_marker;
    m_isStoppedByUser = m_hasDataEnded = m_hasWrittenFile = m_hasFailed = false;
    m_lastError = m_progress = m_fileStart = 0;
    m_audio = m_video = {};

    IQuillanSplitter *created = nullptr;
    CreateSourceInstance(&created);
    if (!created)
        return VERR_NO_MEMORY;
    const std::shared_ptr<IQuillanSplitter> source(created, ReleaseSourceInstance);
    source->SetConfig(Vosk_OPT_ENGINE_CONFIGER_OBJECT, &m_config);
    if (const int result = source->Open(url); result != VERR_NONE && result != VERR_ASYNC) {
        VOSK_TRACE("CGildry::Executing, URL OPEN Failed! %d\r\n", result);
        postError(result);
        return VERR_NONE;
    }
    m_source = source;
    m_worker = os::startThread("mp4 converter", [this, source] { Executing(*source); });
    return VERR_NONE;
}

int CGildry::Close()
{
    {
        const std::lock_guard lock(m_waitMutex);
        m_isStoppedByUser = true;
    }
    m_stopped.notify_one();
    if (m_worker.joinable())
        m_worker.join();
    m_duration = -1;
    return VERR_NONE;
}

int CGildry::SetConfig(unsigned id, void *value)
{
    WJConfigerBaseData &options = m_config.GetConfigBaseData();
    const bool isOptional = id == Vosk_OPT_SOURCE_HTTPS_CERT_FILE || id == Vosk_OPT_RENDERER_FONT_PATH;
    if (!value)
        return isOptional ? VERR_NONE : VERR_INVALID_PARAM;
    switch (id) {
    case Vosk_OPT_MP4MUXER_BASE_FILENAME:
        m_baseName = static_cast<const char *>(value);
        break;
    case Vosk_OPT_MP4MUXER_WATERMARK_START:
        m_waterMarkStartTime = *static_cast<const std::int64_t *>(value);
        break;
    case Vosk_OPT_SOURCE_GOP_META_LIST: {
        const std::lock_guard lock(m_config.getMutex());
        options.vecGopMetaList = *static_cast<const std::vector<_GopMetaFile> *>(value);
        break;
    }
    case Vosk_OPT_SOURCE_EXTERNAL_LOG_CALLBACK:
        m_config.SetExternalLogCallback(value);
        break;
    case Vosk_OPT_SOURCE_IP_MODE:
        options.dwIpMode = *static_cast<const IPMode *>(value);
        break;
    case Vosk_OPT_SOURCE_HTTP_HEADER:
        m_config.SetConfig(id, value);
        m_config.NotifyObserver(id, value);
        break;
    default:
        m_config.SetConfig(id, value);
    }
    return VERR_NONE;
}

int CGildry::GetDuration(unsigned *duration) const
{
    const std::int64_t known = m_duration;
    if (!duration || known < 0)
        return duration ? VERR_NOT_READY : VERR_INVALID_PARAM;
    *duration = unsigned(known);
    return VERR_NONE;
}

int CGildry::SetMp4FileLength(float seconds)
{
    constexpr float longest = 4e6f; // fits into 32 bits as milliseconds
    if (seconds > 0.000001f)
        m_fileLength = std::uint32_t(std::min(seconds, longest)) * 1000;
    VOSK_TRACE("[Gildry] CGildry::SetMp4FileLength %f\r\n", double(seconds));
    return VERR_NONE;
}

int CGildry::SetMp4Path(const char *path)
{
    if (!path)
        return VERR_INVALID_PARAM;
    m_outputPath = path;
    if (m_outputPath.size() > 1 && m_outputPath.back() == '/')
        m_outputPath.pop_back();
    return VERR_NONE;
}

int CGildry::SwitchDataSource(const char *url)
{
    VOSK_TRACE("[Gildry] CGildry::SwitchDataSource dataSourceURL:%s\r\n", url ? url : "");
    const std::lock_guard lock(m_sourceMutex);
    const std::shared_ptr<IQuillanSplitter> source = m_source.load();
    return source ? source->SwitchDataSource(url) : VERR_PLAYER_NOT_INIT;
}

int CGildry::PushMediaData(const std::uint8_t *data, unsigned length)
{
    if (const std::shared_ptr<IQuillanSplitter> source = m_source.load())
        return source->PushMediaData(data, length);
    VOSK_TRACE("CGildry::PushMediaData Quillan not init\r\n");
    return VERR_PLAYER_NOT_INIT;
}

int CGildry::SpliterCallback(const SourceMessage *message, std::int64_t engine)
{
    if (!message || !engine)
        return VERR_INVALID_PARAM;
    GildryMessage information{GildryMessage::Information};
    information.infoCode = int(message->dwCode);
    if (message->dwType == MESSAGE_KIND_STREAM)
        information.infoJson = describe(*message);
    else if (message->dwCode != Vosk_PLAYER_MESSAGE_TIMELINE_NEAR_END)
        return VERR_NONE;
    reinterpret_cast<CGildry *>(engine)->m_messages.post(std::move(information));
    return VERR_NONE;
}

// A code is not posted twice in a row.
void CGildry::postError(int code)
{
    if (m_lastError.exchange(code) != code)
        m_messages.post({GildryMessage::Error, 0, 0, {}, code});
}

} // namespace vosk
