/*
 * Turns the splitter interface's calls into calls on one Source, a file or a stream depending on
 * the URL. SetConfig() has to supply the configuration object before Open() can succeed. Calls
 * take their own shared pointer to the source under the mutex and use it unlocked, and Close()
 * waits for them before it lets the source end. A frame that was fetched but not handed out yet
 * waits in m_pending, ahead of the source, so position and key frame queries look there first, and
 * a seek drops it.
 */
#include "Splitter.h"

#include "FileSource.h"
#include "StreamSource.h"

#include <Ardley/Results.h>

#include <algorithm>
#include <thread>
#include <utility>

namespace quillan {

using namespace vosk;

Splitter::~Splitter()
{
    Close();
    if (m_config)
        m_config->RemoveObserver(this);
}

std::shared_ptr<Source> Splitter::source()
{
    const std::lock_guard lock(m_mutex);
    return m_source;
}

int Splitter::Open(const char *url)
{
    if (!url || !m_config)
        return VERR_INVALID_PARAM;
    // The old source is gone even when the new one then fails to open. SwitchDataSource() leaves
    // this step out and keeps the old source on failure.
    Close();
    return replaceSource(url);
}

int Splitter::replaceSource(const char *url)
{
    constexpr std::string_view fileScheme = "file://";
    const bool isStream = StreamSource::handles(url);
    std::shared_ptr<Source> opened;
    if (isStream) {
        auto stream = std::make_shared<StreamSource>(*m_config);
        if (stream->open(url))
            opened = std::move(stream);
    } else {
        const bool hasScheme = std::string_view(url).substr(0, fileScheme.size()) == fileScheme;
        const auto isCancelled = [this] { return m_config->GetConfigBaseData().bOpenCancelled != 0; };
        if (auto file = media::FileDemuxer::open(hasScheme ? url + fileScheme.size() : url, isCancelled))
            opened = std::make_shared<FileSource>(std::move(file));
    }
    if (!opened)
        return VERR_SOURCE_OPEN_FAILED;

    Stop();
    forgetPendingFrames();
    const std::lock_guard lock(m_mutex);
    // The old source moves into `opened`, which is declared before the lock and so destroyed after
    // it: a stream's destructor, which joins a thread, does not run under the mutex. On a switch
    // m_tracks keeps the old formats, so that adoptFormat() notices different ones.
    m_source.swap(opened);
    return isStream ? VERR_ASYNC : VERR_NONE;
}

int Splitter::SwitchDataSource(const char *url)
{
    const std::shared_ptr<Source> current = source();
    if (!url || !current)
        return url ? VERR_PLAYER_NOT_INIT : VERR_INVALID_PARAM;
    // From stream to stream the same object goes on with its queue, and its read() reports the
    // change when the reader gets to the first picture of the new stream.
    if (auto *stream = dynamic_cast<StreamSource *>(current.get()); stream && StreamSource::handles(url))
        return stream->open(url) ? VERR_NONE : VERR_SOURCE_OPEN_FAILED;

    if (const int result = replaceSource(url); result == VERR_SOURCE_OPEN_FAILED)
        return result;
    // Makes fetch() report VERR_SPLITER_SOURCE_CHANGED once, at the next video read. The
    // VERR_ASYNC of a new stream counts as success here.
    m_hasSourceChanged = true;
    return VERR_NONE;
}

int Splitter::Close()
{
    Stop();
    // Once the pointer is moved out, no new call can get the source. The calling thread must not
    // hold a copy from source() itself, or the wait below would not end.
    std::unique_lock lock(m_mutex);
    std::shared_ptr<Source> closed = std::move(m_source);
    m_tracks.reset();
    lock.unlock();
    // Another thread may be about to return from a call. The source must end here, not on that thread afterwards.
    while (closed.use_count() > 1)
        std::this_thread::yield();
    closed.reset();
    forgetPendingFrames();
    m_hasSourceChanged = false;
    return VERR_NONE;
}

int Splitter::Reset()
{
    return source() ? VERR_NONE : VERR_NOT_INIT;
}

std::optional<Tracks> Splitter::tracks()
{
    const std::lock_guard lock(m_mutex);
    // Nothing is kept while the source is still opening, so the next call asks again. Once set,
    // the formats follow the frames that are read, through adoptFormat().
    if (!m_tracks && m_source)
        m_tracks = m_source->tracks();
    return m_tracks;
}

int Splitter::GetClipInfo(_tag_clip_info *info)
{
    const std::shared_ptr<Source> current = source();
    const std::optional<Tracks> formats = tracks();
    if (!info || !current || !formats)
        return info ? VERR_NOT_READY : VERR_INVALID_PARAM;
    *info = {};
    info->dwDuration = uint32_t(current->duration());
    info->dwBitrate = m_bitrate;
    info->bHasAudio = formats->audio != nullptr;
    info->bHasVideo = formats->video != nullptr;
    if (formats->video) {
        info->dwWidth = formats->video->width;
        info->dwHeight = formats->video->height;
    }
    return VERR_NONE;
}

int Splitter::GetAudioInfo(_tag_audio_info *info)
{
    _tag_clip_info clip;
    if (const int result = info ? GetClipInfo(&clip) : VERR_INVALID_PARAM)
        return result;
    const FormatPointer format = tracks().value_or(Tracks()).audio;
    if (!format)
        return VERR_UNSUPPORTED;
    const uint32_t channels = format->channels;
    *info = {format->codec, clip.dwDuration, channels, 16, channels * 2, uint32_t(format->sampleRate), 0};
    return VERR_NONE;
}

int Splitter::GetVideoInfo(_tag_video_info *info)
{
    _tag_clip_info clip;
    if (const int result = info ? GetClipInfo(&clip) : VERR_INVALID_PARAM)
        return result;
    const FormatPointer format = tracks().value_or(Tracks()).video;
    if (!format)
        return VERR_UNSUPPORTED;
    *info = {format->codec,  clip.dwDuration,           clip.dwWidth, clip.dwHeight, 0,
             clip.dwBitrate, uint32_t(format->rotation)};
    return VERR_NONE;
}

int Splitter::getCodecData(Sample::Kind kind, SpecData &data)
{
    const std::optional<Tracks> formats = tracks();
    if (!formats)
        return VERR_NOT_READY;
    const FormatPointer &format = kind == Sample::Video ? formats->video : formats->audio;
    if (!format)
        return VERR_UNSUPPORTED;
    data = lend(format);
    return VERR_NONE;
}

// Gives out a bare pointer into the format's configuration bytes. The list shares ownership and
// nothing takes entries out, so the pointer stays valid after the track has changed, until the
// splitter ends. Formats are compared by content: A, then B, then A again stores two entries.
SpecData Splitter::lend(const FormatPointer &format)
{
    const std::lock_guard lock(m_mutex);
    auto lent = std::find_if(m_lentFormats.begin(), m_lentFormats.end(), [&](auto &old) { return *old == *format; });
    if (lent == m_lentFormats.end())
        lent = m_lentFormats.insert(lent, format);
    return {(*lent)->config.data(), uint32_t((*lent)->config.size())};
}

int Splitter::getRecordingFormat(QuillanRecordingFormat &format)
{
    const std::shared_ptr<Source> current = source();
    if (!current)
        return VERR_NOT_INIT;
    // A live stream that fetches its own data has its own tap, and `current` keeps that alive
    // during the call. Other sources are recorded through m_recording. Until the tap has a video
    // format, the current tracks are used.
    RecordingTap *const recording = current->recording();
    const RecordingTap::Format next = (recording ? *recording : m_recording).format();
    const std::optional<Tracks> formats = next.tracks.video ? next.tracks : tracks();
    if (!formats)
        return VERR_NOT_READY;
    if (formats->video) {
        format.videoCodec = formats->video->codec;
        format.videoConfig = lend(formats->video);
    }
    if (formats->audio) {
        format.audioCodec = formats->audio->codec;
        format.audioConfig = lend(formats->audio);
    }
    format.startTime =
        next.startTime ? next.startTime : m_config->GetStartTime4WaterMarker() + m_config->GetStartTimeDiff();
    return VERR_NONE;
}

int Splitter::Seek(uint32_t, uint32_t *time)
{
    const std::shared_ptr<Source> current = source();
    if (!time || !current)
        return time ? VERR_NOT_INIT : VERR_INVALID_PARAM;
    if (*time == SeekNextKeyFrame)
        return skipToKeyFrame(*current, *time);

    // For the previous key frame, a position of 5000 gives the target 4999, and 0 stays 0.
    uint32_t target = *time == SeekPreviousKeyFrame ? uint32_t(std::max<int64_t>(0, current->position() - 1)) : *time;
    const int result = current->seek(target);
    // seek() may change the target, and the caller gets it only on success. Frames fetched before
    // the jump are dropped then; after a failure they stay, to be read next.
    if (result == VERR_NONE || result == VERR_ASYNC) {
        *time = target;
        forgetPendingFrames();
    }
    return result;
}

int Splitter::skipToKeyFrame(Source &source, uint32_t &time)
{
    // This key frame has already left the source, which could only name a later one.
    if (const std::optional<Sample> &pending = m_pending[Sample::Video]; pending && pending->isKey) {
        time = uint32_t(pending->time);
        return VERR_NONE;
    }
    if (source.nextKeyFrame(time) != VERR_NONE)
        return VERR_SPLITER_BEYOND_END;
    // A stream answers VERR_NONE with UnknownTime when it has no key frame queued. Nothing has
    // been consumed so far, so the caller can try again later.
    if (time == UnknownTime)
        return VERR_SOURCE_SEEK_FAILED;
    // A recording gets the frames that the player skips.
    if (const std::optional<Sample> pending = std::exchange(m_pending[Sample::Video], std::nullopt))
        record(source, *pending);
    for (Sample skipped; source.position() < time && source.read(Sample::Video, skipped) == VERR_NONE;)
        record(source, skipped);
    return VERR_NONE;
}

int Splitter::IsSeekable()
{
    const std::shared_ptr<Source> current = source();
    return current && !current->isLive();
}

// For a file the call succeeds with a null control, so callers must test the pointer. For a stream
// it is this object, whose playback methods are private and reached through that interface.
int Splitter::GetSourceControl(IQuillanSourceControl **control)
{
    const std::shared_ptr<Source> current = source();
    if (!control || !current)
        return control ? VERR_NOT_INIT : VERR_INVALID_PARAM;
    *control = dynamic_cast<StreamSource *>(current.get()) ? this : nullptr;
    return VERR_NONE;
}

int Splitter::GetConfig(uint32_t id, void *value)
{
    const std::shared_ptr<Source> current = source();
    if (!value || !current)
        return value ? VERR_NOT_INIT : VERR_INVALID_PARAM;

    const auto set = [value](uint32_t number) {
        optionValue<uint32_t>(value) = number;
        return VERR_NONE;
    };
    switch (id) {
    case Vosk_OPT_UTILITY_AUDIOSPECDATA:
        return getCodecData(Sample::Audio, optionValue<SpecData>(value));
    case Vosk_OPT_UTILITY_VIDEOSPECDATA:
        return getCodecData(Sample::Video, optionValue<SpecData>(value));
    case Vosk_OPT_SOURCE_NEXT_KEYFRAME:
        if (const std::optional<Sample> &pending = m_pending[Sample::Video]; pending && pending->isKey)
            return set(uint32_t(pending->time));
        return current->nextKeyFrame(optionValue<uint32_t>(value));
    case Vosk_OPT_SOURCE_POSITION:
        // The pending frame is the next one that the reader gets, although the source has already
        // given it up.
        return set(uint32_t(m_pending[Sample::Video] ? m_pending[Sample::Video]->time : current->position()));
    case Vosk_OPT_SOURCE_ERROR_CODE:
        return set(current->status().error);
    case Vosk_OPT_SOURCE_IS_LIVE:
        return set(current->isLive());
    case Vosk_OPT_SOURCE_IS_SEEKABLE:
        return set(!current->isLive());
    case Vosk_OPT_SOURCE_IS_HIGH_SPEED:
        return set(false);
    case QuillanArrivalOption:
        if (const std::optional<QuillanArrival> arrival = current->arrival()) {
            optionValue<QuillanArrival>(value) = *arrival;
            return VERR_NONE;
        }
        return VERR_UNSUPPORTED;
    case QuillanRecordingFormatOption:
        return getRecordingFormat(optionValue<QuillanRecordingFormat>(value));
    case Vosk_OPT_STATISTICS_BITRATE:
        return set(m_bitrate);
    default:
        return VERR_UNSUPPORTED;
    }
}

// The other options either are in the configuration object or concern only the readers.
int Splitter::SetConfig(uint32_t id, void *value)
{
    // Only the pointer is kept, so the object has to live until the destructor has removed the
    // observer. Ids that are ignored also return VERR_NONE.
    if (id == Vosk_OPT_ENGINE_CONFIGER_OBJECT && value)
        m_config = static_cast<GlobalConfiger *>(value);
    return VERR_NONE;
}

int Splitter::PushMediaData(const uint8_t *data, uint32_t length)
{
    const std::shared_ptr<Source> current = source();
    if (!data || !current)
        return data ? VERR_PLAYER_NOT_INIT : VERR_INVALID_PARAM;
    auto *stream = dynamic_cast<StreamSource *>(current.get());
    return stream ? stream->push(data, length) : VERR_UNSUPPORTED;
}

int Splitter::Play()
{
    if (const std::shared_ptr<Source> current = source())
        current->setPaused(false);
    return VERR_NONE;
}

int Splitter::Pause()
{
    if (const std::shared_ptr<Source> current = source())
        current->setPaused(true);
    return VERR_NONE;
}

// The source stays in place, but a stopped StreamSource refuses open() and seek(), so playing a
// stream again takes a new Open().
int Splitter::Stop()
{
    if (const std::shared_ptr<Source> current = source())
        current->stop();
    return VERR_NONE;
}

int Splitter::GetStatus(uint32_t *status, uint32_t *percent, uint32_t *busy)
{
    const std::shared_ptr<Source> current = source();
    // Without a source the status is stopped, with error 0. The method returns the source's error,
    // not whether the query worked.
    const SourceStatus now = current ? current->status() : SourceStatus{Vosk_SOURCE_PLAY_STATUS_STOPPED, 0};
    if (status)
        *status = now.status;
    if (percent)
        *percent = now.percent;
    if (busy)
        *busy = now.status == Vosk_SOURCE_PLAY_STATUS_OPENING;
    return now.error;
}

} // namespace quillan
