/*
 * Opens a media source through a splitter and decodes its tracks through a video and an audio
 * reader. Open creates the splitter; LoadReader makes the readers, either at once or, after an
 * asynchronous open, at the first query or seek that needs them. Reads, seeks and flushes then go
 * to the readers, which share the splitter and m_splitterMutex with this class. A hardware video
 * reader that fails is replaced by a software one while playing. The global config has to be set
 * before Open, and Clear brings everything back to the state before it.
 */
#include "demux/Demuxer.h"

#include "Support.h"

#include <Tessary/TessaryReader.h>
#include <Thessow/VoskAVReader.h>

#include <cstring>
#include <strings.h>

namespace vosk {
namespace {

constexpr char Module[] = "Demuxer";

// Schemes are compared without regard to case. A live scheme counts as playback once a playback
// timeline is known, and a URL with no listed scheme is playback too.
SourceType sourceTypeOf(const char *url, bool hasPlaybackTimeline)
{
    const auto hasScheme = [url](const char *scheme) { return strncasecmp(url, scheme, std::strlen(scheme)) == 0; };
    if (hasScheme("tcpliveview://") || hasScheme("rtpliveview://") || hasScheme("edgelivepreview://"))
        return hasPlaybackTimeline ? SOURCE_TYPE_PLAYBACK : SOURCE_TYPE_LIVE;
    return hasScheme("fastipcamera://") ? SOURCE_TYPE_FAST_PLAYBACK : SOURCE_TYPE_PLAYBACK;
}

int seekResultOf(int readerResult)
{
    // A seek that goes on asynchronously is passed on as it is. Both end-of-data codes become the
    // one for a position beyond the end, and other failures become a general seek error.
    if (readerResult == VERR_NONE || readerResult == VERR_ASYNC)
        return readerResult;
    const bool isPastEnd = readerResult == VERR_SPLITER_BEYOND_END || readerResult == VERR_SPLITER_DATA_END;
    return isPastEnd ? VERR_SPLITER_BEYOND_END : VERR_SOURCE_SEEK_FAILED;
}

} // namespace

CVoskDemuxer::CVoskDemuxer() = default;

CVoskDemuxer::~CVoskDemuxer()
{
    if (m_hGlobalConfig)
        m_hGlobalConfig->RemoveObserver(this);
    Clear();
}

int CVoskDemuxer::Open(const char *url)
{
    if (!url || !m_hGlobalConfig)
        return VERR_INVALID_PARAM;
    // Drops the readers and the splitter of an earlier source, so the same object can be opened
    // again.
    Clear();
    return LoadQuillan(url);
}

int CVoskDemuxer::LoadQuillan(const char *url)
{
    CreateSourceInstance(&m_splitter);
    if (!m_splitter)
        return VERR_CREATE_FAILED;
    // The splitter gets its config and time manager before it opens the URL.
    SetSplitterConfig(Vosk_OPT_ENGINE_CONFIGER_OBJECT, m_hGlobalConfig);
    m_hGlobalConfig->AttachObserver(m_splitter);
    if (m_timeManager)
        SetSplitterConfig(Vosk_OPT_UTILITY_TIME_MANAGER, m_timeManager);

    std::unique_lock lock(m_splitterMutex);
    const int result = m_splitter->Open(url);
    // LoadReader locks this mutex itself, so it must be free by then.
    lock.unlock();
    // The splitter stays in place after a failure, until the next Clear releases it.
    if (result != VERR_NONE && result != VERR_ASYNC)
        return result;
    m_isOpened = true;
    // An asynchronous open has no clip information yet. It is reported as success, and the info
    // queries call LoadReader again later.
    return result == VERR_NONE ? LoadReader() : VERR_NONE;
}

int CVoskDemuxer::Close()
{
    int result = VERR_NONE;
    m_isOpened = false;
    // The reader stops observing the config before it is closed. The result of Close is that of
    // the last part closed, so the splitter's replaces those of the readers.
    if (const VideoReader reader = m_videoReader.load()) {
        m_hGlobalConfig->RemoveObserver(reader.get());
        result = reader->Close();
    }
    if (ITessaryReader *reader = m_audioReader)
        result = reader->Close();
    // Without the splitter mutex: the splitter joins its thread here, and nobody else is left to call it.
    if (m_splitter)
        result = m_splitter->Close();
    Clear();
    return result;
}

void CVoskDemuxer::Clear()
{
    m_isOpened = false;
    // The readers go before the splitter they read from. The video reader is shared: its deleter
    // runs when the last copy is gone, so a read in progress keeps its reader alive.
    m_videoReader = VideoReader();
    if (ITessaryReader *reader = m_audioReader.exchange(nullptr))
        ReleaseTessaryInstance(kTessaryReaderId, reader);
    if (m_splitter) {
        m_hGlobalConfig->RemoveObserver(m_splitter);
        ReleaseSourceInstance(std::exchange(m_splitter, nullptr));
    }
    m_areReadersLoaded = false;
    m_isSeekable = false;
    m_dwCodecErrSet = 0;
    m_ClipInfo = _tag_clip_info();
    m_VideoParam = _tag_video_info();
    m_audioInfo = _tag_audio_info();
    m_isFirstFramePending = true;
    m_resLastReadVideoFrame = VERR_NONE;
}

int CVoskDemuxer::LoadReader()
{
    if (m_areReadersLoaded)
        return VERR_NONE;
    if (!m_splitter)
        return VERR_NOT_INIT;
    // The first test spares loaded demuxers the lock. The mutex keeps two callers from creating
    // readers at the same time, and the second test serves a caller that waited while another did
    // the work.
    std::lock_guard loadLock(m_loadMutex);
    if (m_areReadersLoaded)
        return VERR_NONE;

    _tag_clip_info clip;
    {
        std::lock_guard lock(m_splitterMutex);
        // After a failure m_areReadersLoaded stays false, so a later call tries again.
        if (const int result = m_splitter->GetClipInfo(&clip)) {
            MODULE_TRACE("CVoskDemuxer::LoadReader GetClipInfo failed, res = %d", result);
            return VERR_MEDIACODEC_UNSUPPORT;
        }
        m_isSeekable = m_splitter->IsSeekable();
    }
    m_ClipInfo = clip;

    // A missing track is noted but is no failure: a clip with video alone gets
    // CODEC_ERROR_NO_AUDIO and still loads. A track that exists but has no working reader fails
    // the load, as does a clip with neither track. The bits add up in m_dwCodecErrSet until Clear.
    std::uint32_t errors = 0;
    if (!clip.bHasVideo)
        errors |= CODEC_ERROR_NO_VIDEO;
    else if (LoadThessow() != VERR_NONE)
        errors |= CODEC_ERROR_VIDEO;
    if (!clip.bHasAudio)
        errors |= CODEC_ERROR_NO_AUDIO;
    else if (LoadTessary() != VERR_NONE)
        errors |= CODEC_ERROR_AUDIO;
    m_dwCodecErrSet |= errors;

    if (errors & (CODEC_ERROR_VIDEO | CODEC_ERROR_AUDIO) || !(clip.bHasVideo || clip.bHasAudio))
        return VERR_MEDIACODEC_UNSUPPORT;
    m_areReadersLoaded = true;
    return VERR_NONE;
}

int CVoskDemuxer::LoadThessow()
{
    // A retry of LoadReader keeps a reader that was made before, for instance when only the audio
    // had failed.
    if (m_videoReader.load())
        return VERR_NONE;
    _tag_video_info info;
    {
        std::lock_guard lock(m_splitterMutex);
        if (const int result = m_splitter->GetVideoInfo(&info))
            return result;
    }
    m_VideoParam = info;

    const VideoReader reader = CreateThessow();
    if (!reader)
        return VERR_CREATE_FAILED;
    if (const int result = ConfigThessow(*reader))
        return result;
    // Stored only after it has been configured and opened, so that ReadVideoFrame on another
    // thread finds no half-prepared reader here.
    m_videoReader = reader;
    return VERR_NONE;
}

CVoskDemuxer::VideoReader CVoskDemuxer::NewVideoReader(int kind)
{
    const bool isHardware = kind == WJ2_READER_TYPE_HW;
    IVoskAVReader *reader = nullptr;
    // The kind chooses the factory, and the deleter below must use the matching release function.
    // The deleter holds its own copies of the kind and the config pointer, so it does not depend
    // on this object's members.
    const int result = (isHardware ? CreateHWThessowInstance : CreateSWThessowInstance)(kind, &reader);
    if (!reader) {
        if (isHardware)
            MODULE_TRACE("CVoskDemuxer::CreateThessow create hw codec fail, res = %d", result);
        return nullptr;
    }
    reader->SetConfig(Vosk_OPT_ENGINE_CONFIGER_OBJECT, m_hGlobalConfig);
    if (m_displayConfig)
        reader->SetConfig(Vosk_OPT_DISPLAY_CONFIG, m_displayConfig);
    return {reader, [=, config = m_hGlobalConfig](IVoskAVReader *released) {
                config->RemoveObserver(released);
                (isHardware ? ReleaseHWThessowInstance : ReleaseSWThessowInstance)(kind, released);
            }};
}

CVoskDemuxer::VideoReader CVoskDemuxer::CreateThessow()
{
    // A reference into the shared config: setting it to 0 below turns hardware decoding off for
    // everyone who reads that config, ReadVideoFrame included.
    auto &useHardware = m_hGlobalConfig->GetConfigBaseData().bUseHWCodec;
    if (useHardware) {
        if (VideoReader reader = NewVideoReader(WJ2_READER_TYPE_HW)) {
            DisplayParam display = m_displayParam.load();
            reader->SetConfig(Vosk_OPT_RENDERER_DISPLAY_PARAM, &display);
            reader->SetConfig(Vosk_OPT_MEIDACODEC_SPLITTER_MUTEX, &m_splitterMutex);
            // The hardware reader is tried out with the splitter before it is accepted. If it
            // fails, it is released at the end of this block, before a software reader is created.
            if (reader->Initialize(m_splitter) == VERR_NONE && reader->CheckHardware())
                return reader;
            MODULE_TRACE("CVoskDemuxer::CreateThessow hw codec not support, need recreate sw codec");
        }
        useHardware = 0;
    }
    return NewVideoReader(WJ2_READER_TYPE_SW);
}

int CVoskDemuxer::ConfigThessow(IVoskAVReader &reader)
{
    _tag_video_info info = m_VideoParam.load();
    float forwardFactor = m_forwardFactor;
    DisplayParam display = m_displayParam.load();

    // The reader's deleter removes the observer again, so the error returns below need no cleanup
    // of their own.
    m_hGlobalConfig->AttachObserver(&reader);
    if (const int result = reader.SetConfig(Vosk_OPT_MEIDACODEC_VIDEOINFO, &info))
        return result;
    reader.SetConfig(Vosk_OPT_UTILITY_FORWARD_FACTOR, &forwardFactor);
    reader.SetConfig(Vosk_OPT_RENDERER_DISPLAY_PARAM, &display);
    // The reader gets the mutex itself, so that its use of the splitter can be kept apart from the
    // calls made here.
    reader.SetConfig(Vosk_OPT_MEIDACODEC_SPLITTER_MUTEX, &m_splitterMutex);

    if (const int result = reader.Open(m_splitter)) {
        if (result == VERR_VIDEOCODEC_UNSUPPORT)
            m_dwCodecErrSet |= CODEC_ERROR_VIDEO;
        // While the config still asks for hardware, ReadVideoFrame takes this flag as a reason to
        // change to a software reader.
        m_isHardwareUsable = false;
        return result;
    }
    RefreshVideoSize(reader);
    return VERR_NONE;
}

void CVoskDemuxer::RefreshVideoSize(IVoskAVReader &reader)
{
    _tag_video_info decoded;
    // Without a decoded size the one from the source stays. Otherwise the decoder's wins: if the
    // source says 1280x720 and the decoder 1920x1080, both the video and the clip info take
    // 1920x1080.
    if (reader.GetConfig(Vosk_OPT_MEIDACODEC_VIDEOINFO, &decoded) != VERR_NONE || !decoded.dwPicWidth ||
        !decoded.dwPicHeight)
        return;
    _tag_video_info video = m_VideoParam.load();
    _tag_clip_info clip = m_ClipInfo.load();
    clip.dwWidth = video.dwPicWidth = decoded.dwPicWidth;
    clip.dwHeight = video.dwPicHeight = decoded.dwPicHeight;
    m_VideoParam = video;
    m_ClipInfo = clip;
}

int CVoskDemuxer::LoadTessary()
{
    if (m_audioReader)
        return VERR_NONE;
    _tag_audio_info info;
    {
        std::lock_guard lock(m_splitterMutex);
        m_splitter->GetAudioInfo(&info);
    }
    m_audioInfo = info;

    ITessaryReader *reader = nullptr;
    if (CreateTessaryInstance(kTessaryReaderId, &reader) != VERR_NONE || !reader)
        return VERR_CREATE_FAILED;
    reader->SetConfig(Vosk_OPT_ENGINE_CONFIGER_OBJECT, m_hGlobalConfig);
    reader->SetConfig(Vosk_OPT_MEIDACODEC_SPLITTER_MUTEX, &m_splitterMutex);
    // The audio reader is a plain pointer without a deleter, so a failed open has to release it
    // here.
    if (const int result = reader->Open(m_splitter)) {
        ReleaseTessaryInstance(kTessaryReaderId, reader);
        return result;
    }
    // The format of the PCM may differ from that of the compressed track.
    if (reader->GetConfig(Vosk_OPT_MEIDACODEC_AUDIOINFO, &info) == VERR_NONE)
        m_audioInfo = info;
    // Set last, because other methods take a reader that is present as ready for use.
    m_audioReader = reader;
    return VERR_NONE;
}

int CVoskDemuxer::GetClipInfo(_tag_clip_info *info)
{
    if (!info)
        return VERR_INVALID_PARAM;
    // This query may be what loads the readers after an asynchronous open, so it can take a while
    // and can fail with a codec error.
    if (const int result = LoadReader())
        return result;
    *info = m_ClipInfo.load();
    return VERR_NONE;
}

int CVoskDemuxer::GetVideoInfo(_tag_video_info *info)
{
    if (!info)
        return VERR_INVALID_PARAM;
    if (const int result = LoadReader())
        return result;
    if (!m_ClipInfo.load().bHasVideo)
        return VERR_NOT_INIT;
    *info = m_VideoParam.load();
    return VERR_NONE;
}

int CVoskDemuxer::GetAudioInfo(_tag_audio_info *info)
{
    if (!info)
        return VERR_INVALID_PARAM;
    if (const int result = LoadReader())
        return result;
    if (!m_audioReader)
        return VERR_NOT_INIT;
    *info = m_audioInfo.load();
    return VERR_NONE;
}

QuillanRecordingFormat CVoskDemuxer::GetRecordingFormat()
{
    // Without the splitter mutex, which the thread of a source event may hold: this query is safe at any time.
    QuillanRecordingFormat format;
    // Without a splitter the caller gets a default format.
    if (m_splitter)
        m_splitter->GetConfig(QuillanRecordingFormatOption, &format);
    return format;
}

std::optional<QuillanArrival> CVoskDemuxer::GetArrival()
{
    QuillanArrival arrival;
    return GetSplitterConfig(QuillanArrivalOption, &arrival) == VERR_NONE ? std::optional(arrival) : std::nullopt;
}

int CVoskDemuxer::ReadVideoFrame(const std::shared_ptr<VideoFrame> &frame)
{
    // The local copy keeps the reader alive for the whole read, even if Close or Clear drops the
    // member meanwhile.
    VideoReader reader = m_videoReader.load();
    if (!frame || !reader)
        return VERR_INVALID_PARAM;

    const int result = reader->ReadVideoFrame(frame);
    if (m_hGlobalConfig->GetConfigBaseData().bUseHWCodec &&
        (result == VERR_MEDIACODEC_RESTART_EXCEPTION || !m_isHardwareUsable)) {
        // The local copy has to go first, or the hardware reader would still exist while its
        // software successor is created. What was read into the frame is thrown away with it.
        reader.reset();
        *frame = VideoFrame();
        return SwitchToSoftwareReader();
    }

    if (result == VERR_NONE) {
        // The first frame shows the size that the decoder really uses, and a new width shows that
        // it has changed. The exchange comes first in the condition, so the flag is cleared by any
        // successful read.
        if (std::exchange(m_isFirstFramePending, false) || frame->dwWidth != m_VideoParam.load().dwPicWidth)
            RefreshVideoSize(*reader);
    } else if (result == VERR_MEDIACODEC_RESTART || result == VERR_SPLITER_SOURCE_CHANGED) {
        RefreshVideoSize(*reader);
    }
    // An error is traced when it differs from the last one. VERR_NONE and VERR_NOT_READY do not
    // touch the stored value, so the same error returning after good frames is not traced again.
    if (result != VERR_NONE && result != VERR_NOT_READY && result != std::exchange(m_resLastReadVideoFrame, result))
        MODULE_TRACE("CVoskDemuxer::ReadVideoFrame res = %d", result);
    return result;
}

int CVoskDemuxer::SwitchToSoftwareReader()
{
    m_videoReader = VideoReader();
    // Keeps later reads out of the switching branch and lets later readers be created as software
    // ones.
    m_hGlobalConfig->GetConfigBaseData().bUseHWCodec = 0;
    const VideoReader reader = NewVideoReader(WJ2_READER_TYPE_SW);
    if (!reader)
        return VERR_CREATE_FAILED;

    MODULE_TRACE("CVoskDemuxer::ReadVideoFrame WJ2_READER_TYPE_SW");
    if (ConfigThessow(*reader) == VERR_VIDEOCODEC_UNSUPPORT)
        MODULE_TRACE("CVoskDemuxer::ReadVideoFrame unsupport video type");
    m_videoReader = reader;
    // Tells the caller whether pictures were already delivered: the direct code means that none
    // had come from the hardware reader, the other that playback was interrupted.
    return m_isFirstFramePending ? VERR_MEDIACODEC_HW2SW_DIRECT : VERR_MEDIACODEC_RESTART_EXCEPTION;
}

int CVoskDemuxer::ReadAudioFrame(std::uint8_t *buffer, std::int32_t capacity, std::int32_t *size, std::uint32_t *time,
                                 std::uint32_t *span)
{
    ITessaryReader *reader = m_audioReader;
    if (!buffer || capacity <= 0 || !size || !time || !span || !reader)
        return VERR_INVALID_PARAM;
    const int result = reader->ReadFrame(buffer, capacity, size, time, span);
    // The PCM format may change in mid-stream. It is stored here, and the restart code still goes
    // to the caller, who has to fetch the new format.
    if (_tag_audio_info info;
        result == VERR_MEDIACODEC_RESTART && reader->GetConfig(Vosk_OPT_MEIDACODEC_AUDIOINFO, &info) == VERR_NONE)
        m_audioInfo = info;
    return result;
}

int CVoskDemuxer::CheckSeek(std::uint32_t time, bool isVideo)
{
    const _tag_clip_info clip = m_ClipInfo.load();
    if (!(isVideo ? clip.bHasVideo : clip.bHasAudio))
        return VERR_UNSUPPORTED;
    // A source that cannot seek accepts only time 0 and the next key frame.
    if (!m_isSeekable && time != 0 && time != SeekNextKeyFrame)
        return VERR_SOURCE_SEEK_FAILED;
    if (const int result = LoadReader())
        return result;

    const std::uint32_t duration = isVideo ? m_VideoParam.load().dwDuration : m_audioInfo.load().dwDuration;
    const bool isTime = time != SeekNextKeyFrame && time != SeekPreviousKeyFrame;
    // The key frame values are commands, not times, and are not compared with the duration. A
    // duration of 0 is taken as unknown. With 60000 ms, a seek to 60000 is beyond the end and one
    // to 59999 is not.
    return isTime && duration != 0 && time >= duration && m_isSeekable ? VERR_SPLITER_BEYOND_END : VERR_NONE;
}

int CVoskDemuxer::SeekVideo(std::uint32_t *time)
{
    const VideoReader reader = m_videoReader.load();
    if (!time || !reader)
        return VERR_INVALID_PARAM;
    if (const int result = CheckSeek(*time, true))
        return result;
    return seekResultOf(reader->Seek(time));
}

int CVoskDemuxer::SeekAudio(std::uint32_t *time)
{
    if (!time || !m_splitter)
        return VERR_INVALID_PARAM;
    if (const int result = CheckSeek(*time, false))
        return result;
    // The reader exists here: CheckSeek has made sure that the clip has audio and that LoadReader
    // succeeded, which includes creating it. It is flushed only after an accepted seek, so a
    // failed one leaves it as it was.
    const int result = seekResultOf(m_audioReader.load()->Seek(time));
    if (result == VERR_NONE || result == VERR_ASYNC)
        m_audioReader.load()->Flush();
    return result;
}

int CVoskDemuxer::FlushReaders()
{
    if (!m_splitter)
        return VERR_NOT_INIT;
    if (const VideoReader reader = m_videoReader.load())
        reader->Flush();
    if (ITessaryReader *reader = m_audioReader)
        reader->Flush();
    return VERR_NONE;
}

int CVoskDemuxer::Reset()
{
    // The readers are flushed before the mutex is taken, because they were given the same one and
    // may lock it themselves.
    if (const int result = FlushReaders())
        return result;
    std::lock_guard lock(m_splitterMutex);
    return m_splitter->Reset();
}

int CVoskDemuxer::IsSeekable()
{
    std::lock_guard lock(m_splitterMutex);
    return m_splitter ? m_splitter->IsSeekable() : 0;
}

int CVoskDemuxer::GetSourceControl(IQuillanSourceControl **control)
{
    std::lock_guard lock(m_splitterMutex);
    return m_splitter ? m_splitter->GetSourceControl(control) : VERR_NOT_INIT;
}

int CVoskDemuxer::PushMediaData(const std::uint8_t *data, std::uint32_t length)
{
    if (!m_splitter) {
        VOSK_TRACE("CVoskDemuxer::PushMediaData Quillan not init\r\n");
        return VERR_PLAYER_NOT_INIT;
    }
    // Without the splitter mutex: a full queue makes this wait for the readers.
    return m_splitter->PushMediaData(data, length);
}

int CVoskDemuxer::SwitchDataSource(const char *url)
{
    if (!url)
        return VERR_INVALID_PARAM;
    // Without a splitter only the source type is noted. With one, the new source may differ in
    // whether it can seek, so that is asked again under the same lock.
    if (m_splitter) {
        std::lock_guard lock(m_splitterMutex);
        m_splitter->SwitchDataSource(url);
        m_isSeekable = m_splitter->IsSeekable();
    }
    m_SourceType = sourceTypeOf(url, m_bIsPlaybackTimeline);
    return VERR_NONE;
}

int CVoskDemuxer::Snapshot(_tagVoskSnapshotInfo **request)
{
    const VideoReader reader = m_videoReader.load();
    return reader ? reader->Snapshot(request) : VERR_NO_VIDEO_READER;
}

void CVoskDemuxer::GlobalConfigObserverUpdate(unsigned id, void *value)
{
    if (id != Vosk_OPT_SOURCE_IPCAMERA_TIMELINE)
        return;
    const auto *timeline = static_cast<const std::int64_t *>(value);
    // The value is a pair of numbers that must both be above 0. A null value, a zero in either
    // place or a demuxer that is not open clears the flag, which SwitchDataSource uses to tell
    // live from playback.
    m_bIsPlaybackTimeline = m_isOpened && timeline && timeline[0] > 0 && timeline[1] > 0;
}

} // namespace vosk
