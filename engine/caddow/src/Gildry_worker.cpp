#include "Gildry.h"

#include <algorithm>

namespace vosk {
namespace {

using namespace std::chrono_literals;

constexpr std::size_t initialBufferSize = 64 * 1024;

TavCodecID audioCodecOf(std::uint32_t code)
{
    for (const TavCodecID known : {TAV_CODEC_G711U, TAV_CODEC_G726, TAV_CODEC_AAC, TAV_CODEC_OPUS}) {
        if (code == known)
            return known;
    }
    return TAV_CODEC_G711A;
}

} // namespace

void CGildry::Executing(IQuillanSplitter &source)
{
    while (!m_isStoppedByUser && !m_hasDataEnded && !m_hasFailed) {
        std::uint32_t state = Vosk_SOURCE_PLAY_STATUS_OPENING;
        const int error = DoQuery(source, state);
        if (error)
            postError(error);
        const bool isDelivering =
            state >= Vosk_SOURCE_PLAY_STATUS_DATA_READY && state < Vosk_SOURCE_PLAY_STATUS_STOPPED;
        if (!m_muxer && (isDelivering || state == Vosk_SOURCE_PLAY_STATUS_OPENED))
            DoInit(source);
        if (m_muxer && isDelivering && DoRecord(source))
            continue;
        // The source has no way to announce new data.
        std::unique_lock lock(m_waitMutex);
        m_stopped.wait_for(lock, error ? 100ms : 5ms, [this] { return m_isStoppedByUser.load(); });
    }

    VOSK_TRACE("CGildry::Executing, srcc_Close \r\n");
    {
        const std::lock_guard lock(m_sourceMutex);
        m_source = nullptr;
        source.Close();
    }
    UninitMp4Mux();
}

int CGildry::DoQuery(IQuillanSplitter &source, std::uint32_t &state)
{
    const std::lock_guard lock(m_sourceMutex);
    IQuillanSourceControl *control = nullptr;
    int result = source.GetSourceControl(&control);
    if (result == VERR_NOT_INIT)
        return VERR_NONE;
    std::uint32_t percent = 0, busy = 0;
    if (control)
        result = control->GetStatus(&state, &percent, &busy);
    else
        state = Vosk_SOURCE_PLAY_STATUS_DATA_READY; // a local file
    if (result != VERR_NONE) {
        state = Vosk_SOURCE_PLAY_STATUS_STOPPED;
        if (result != m_lastError)
            VOSK_TRACE("[Gildry] [=ERR=]DoQuery: Query failed(code %d)\r\n", result);
    }
    return result;
}

// Begins an output file.
int CGildry::DoInit(IQuillanSplitter &source)
{
    const std::lock_guard lock(m_sourceMutex);
    _tag_clip_info clip;
    if (const int result = source.GetClipInfo(&clip))
        return result;
    VOSK_TRACE("[Gildry] CGildry::GetClipInfo  clipInfo->bHasVideo:%d, clipInfo->bHasAudio:%d\r\n", clip.bHasVideo,
               clip.bHasAudio);
    m_duration = clip.dwDuration;
    m_audio.isPresent = clip.bHasAudio;
    m_video.isPresent = clip.bHasVideo;
    if (InitMp4Mux(source) != VERR_NONE)
        return VERR_NOT_INIT;

    const auto sendConfig = [&](const Track &track, OptionId id, TavPacketType type) {
        if (SpecData data; track.isPresent && source.GetConfig(id, &data) == VERR_NONE && data.dwInfoSize > 0)
            m_muxer->send_packet(type, 0, 0, data.pInfo, data.dwInfoSize);
    };
    sendConfig(m_video, Vosk_OPT_UTILITY_VIDEOSPECDATA, TAV_PACKET_VIDEO_CONFIG);
    sendConfig(m_audio, Vosk_OPT_UTILITY_AUDIOSPECDATA, TAV_PACKET_AUDIO_CONFIG);
    return VERR_NONE;
}

int CGildry::InitMp4Mux(IQuillanSplitter &source)
{
    if (m_outputPath.empty()) {
        VOSK_TRACE("[Gildry] CGildry::InitMp4Mux MP4 file path not set\r\n");
        postError(VERR_INVALID_PARAM);
        m_hasFailed = true;
        return VERR_INVALID_PARAM;
    }
    // A further file must not replace the first one when the path names a single file.
    const long index = m_fileIndex++;
    const std::size_t extension = m_outputPath.size() - std::min<std::size_t>(4, m_outputPath.size());
    std::string path = m_outputPath;
    if (!m_baseName.empty())
        path += '/' + m_baseName + '_' + std::to_string(index) + ".mp4";
    else if (m_hasWrittenFile && path.substr(extension) == ".mp4")
        path.insert(extension, '_' + std::to_string(index));
    VOSK_TRACE("[Gildry] CGildry::InitMp4Mux szFilePath:%s \r\n", path.c_str());

    _tag_audio_info audio;
    _tag_video_info video;
    source.GetAudioInfo(&audio);
    source.GetVideoInfo(&video);
    const std::int64_t sourceStart = m_config.GetStartTime4WaterMarker();
    const SharedString font = m_config.GetFontPath();
    m_muxer = std::make_unique<VoskMuxer>(
        path, video.dwVideoType == TAV_CODEC_HEVC ? TAV_CODEC_HEVC : TAV_CODEC_H264, audioCodecOf(audio.dwAudioType),
        m_withWaterMark, sourceStart ? sourceStart + m_config.GetStartTimeDiff() : m_waterMarkStartTime,
        font ? *font : "");
    m_muxer->set_callback(this);
    m_muxer->start();
    return VERR_NONE;
}

void CGildry::UninitMp4Mux()
{
    if (m_muxer)
        m_muxer->stop();
    m_muxer.reset();
}

// Copies the next frames. Returns false when the source had none.
bool CGildry::DoRecord(IQuillanSplitter &source)
{
    if (!m_video.isPresent)
        return false;
    // Audio that ran ahead of the video would end up in the wrong file.
    const bool isAudioDue = m_audio.lastTime <= m_video.lastTime || m_video.isWaiting || m_video.hasEnded;
    const bool hasReadAudio = m_audio.isOpen() && isAudioDue && copyFrame(source, m_audio) == VERR_NONE;
    if (hasReadAudio && m_audio.lastTime < m_video.lastTime)
        return true; // the audio catches up first

    const int result = m_video.isOpen() ? copyFrame(source, m_video) : VERR_NOT_READY;
    if (result == VERR_SPLITER_CODEINFO_CHANGED || (result == VERR_NONE && isFileLongEnough(source))) {
        VOSK_TRACE("CGildry::DoRecord, hr %d need UninitMp4Mux to restart mux m_lLastMuxMp4Duration:%d\r\n", result,
                   m_video.lastTime);
        UninitMp4Mux();
        m_fileStart = m_video.lastTime;
    }
    m_hasDataEnded = !m_audio.isOpen() && !m_video.isOpen();
    return m_hasDataEnded || hasReadAudio || result == VERR_NONE;
}

// Returns the source's result.
int CGildry::copyFrame(IQuillanSplitter &source, Track &track)
{
    const bool isVideo = &track == &m_video;
    std::int32_t size = initialBufferSize;
    std::uint32_t time = 0, span = 0, isKey = 0;
    int result = VERR_SPLITER_BUFFER_TOO_SMALL;
    for (int attempt = 0; attempt < 2 && result == VERR_SPLITER_BUFFER_TOO_SMALL; ++attempt) {
        track.buffer.resize(std::max(track.buffer.size(), std::size_t(size) * 3 / 2));
        const auto capacity = std::int32_t(track.buffer.size());
        const std::lock_guard lock(m_sourceMutex);
        result = isVideo ? source.ReadVideoFrame(track.buffer.data(), capacity, &size, &time, &span, &isKey)
                         : source.ReadAudioFrame(track.buffer.data(), capacity, &size, &time, &span);
    }
    track.hasEnded = result == VERR_SPLITER_DATA_END;
    track.isWaiting = result == VERR_NOT_READY;
    if (result == VERR_NONE && size > 0) {
        m_muxer->send_packet(isVideo ? TAV_PACKET_VIDEO : TAV_PACKET_AUDIO, time, int(isKey), track.buffer.data(),
                             size);
        track.lastTime = time;
        track.lastSpan = span;
    }
    return result;
}

// A file ends with the last frame before a key frame, at which the next one begins.
bool CGildry::isFileLongEnough(IQuillanSplitter &source)
{
    if (!m_fileLength || m_video.lastTime < std::uint64_t(m_fileStart) + *m_fileLength)
        return false;
    std::uint32_t nextKeyFrame = UnknownTime;
    const std::lock_guard lock(m_sourceMutex);
    source.GetConfig(Vosk_OPT_SOURCE_NEXT_KEYFRAME, &nextKeyFrame);
    return nextKeyFrame - m_video.lastTime < (m_video.lastSpan > 0 ? m_video.lastSpan * 3 / 2 : 200);
}

// On the worker.
void CGildry::onCompleted(int code, const std::string &file)
{
    VOSK_TRACE("[Gildry] Info: outfile is %s, m_bSendDataEnd:%d, m_bUserStop:%d\n", file.c_str(), m_hasDataEnded,
               m_isStoppedByUser.load());
    m_hasWrittenFile |= code == 0;
    if (code == MUXER_ERROR_WRITE || (m_hasDataEnded && !m_hasWrittenFile)) {
        m_hasFailed = true;
        if (m_lastError != MUXER_ERROR_WRITE)
            postError(code);
    }
    const int completed = m_hasDataEnded && !m_isStoppedByUser && !m_hasFailed;
    m_messages.post({GildryMessage::Progress, m_progress, completed});
    // An incomplete file cannot be played.
    m_messages.post({GildryMessage::FileCompleted, m_progress, completed, code == 0 ? file : ""});
}

// On the worker or the muxer's thread. The muxer recovers from its other errors by skipping the packet.
void CGildry::onError(int code, const std::string &)
{
    if (code != MUXER_ERROR_WRITE)
        return;
    m_hasFailed = true;
    postError(code);
}

// On the muxer's thread.
void CGildry::onProgressUpdate(std::uint64_t milliseconds)
{
    m_progress = int(m_fileStart + milliseconds);
    VOSK_TRACE("[Gildry] CGildry::OnProgress recordtime:%d, total:%d, m_bUserStop:%d\r\n", int(milliseconds),
               m_progress, m_isStoppedByUser.load());
    m_messages.post({GildryMessage::Progress, m_progress, 0});
}

} // namespace vosk
