/*
 * Opens a media URL, picks one audio and one video stream, and hands their packets to a
 * DemuxerEvent. Open retries until an input is complete, Start launches the reading thread, and
 * each packet passes there through the stream renumbering or time joining that it needs before
 * Dispatch records, remembers and delivers it. A second worker prepares the next connection, which
 * the reading thread swaps in between two reads. The recorder, the remembered packets and the
 * layout are shared with callers under m_recorderMutex. Close has to come between two uses, since
 * it resets the stream indexes that ChooseStreams relies on.
 */
#include "Demuxer.h"

#include <Glimmet/IJxPlayer.h>

extern "C" {
#include <libavutil/display.h>
}

#include <algorithm>
#include <cinttypes>
#include <utility>

namespace av_player_sdk::ffmpeg {
namespace {

constexpr auto readTimeout = 10s, reopenTimeout = 15s;
constexpr int maxOpenAttempts = 10;
constexpr int maxFlvProbeAttempts = 200;
constexpr int64_t flvProbeSize = 307200;
constexpr int minSampleRate = 8000;

// A name means that another attempt is pointless, and TryToOpen gives up at once. Null leaves the
// error to the attempt limit.
const char *NameOfFatalError(int error)
{
    switch (error) {
    case AVERROR_HTTP_SERVER_ERROR:
        return "AVERROR_HTTP_SERVER_ERROR";
    case AVERROR_INVALIDDATA:
        return "AVERROR_INVALIDDATA";
    case AVERROR_EXIT:
        return "AVERROR_EXIT";
    }
    return nullptr;
}

// A non-empty "rotate" tag wins over the display matrix, whose angle is negated because FFmpeg
// counts it counterclockwise.
double RotationOf(const AVStream &stream)
{
    const AVDictionaryEntry *entry = av_dict_get(stream.metadata, "rotate", nullptr, AV_DICT_IGNORE_SUFFIX);
    const uint8_t *matrix = av_stream_get_side_data(&stream, AV_PKT_DATA_DISPLAYMATRIX, nullptr);
    double angle = 0;
    if (entry && *entry->value)
        angle = std::atof(entry->value);
    else if (matrix)
        angle = -av_display_rotation_get(reinterpret_cast<const int32_t *>(matrix));
    // Brings the angle into 0 to below 360: -90 stays -90 after the first fmod, becomes 270 with
    // the addition, and the second fmod turns 450 into 90. A matrix that yields NaN counts as no
    // rotation.
    return std::isfinite(angle) ? std::fmod(std::fmod(angle, 360) + 360, 360) : 0;
}

// The caller owns the result and frees it with avformat_free_context. Null when an allocation or a
// copy fails; a half-built copy is freed here.
AVFormatContext *CopyStreams(const AVFormatContext &input)
{
    AVFormatContext *copy = avformat_alloc_context();
    for (unsigned i = 0; copy && i < input.nb_streams; ++i) {
        AVStream *stream = avformat_new_stream(copy, nullptr);
        if (!stream || avcodec_parameters_copy(stream->codecpar, input.streams[i]->codecpar) < 0) {
            avformat_free_context(copy);
            return nullptr;
        }
        stream->time_base = input.streams[i]->time_base;
    }
    return copy;
}

// Reads the size from the stream's header. `frame` tells which of its parameter sets counts.
void UpdateSize(AVCodecParameters &video, const AVPacket &frame)
{
    const media::Owned<AVCodecContext> context = media::makeContext(avcodec_find_decoder(video.codec_id));
    AVCodecParserContext *parser = av_parser_init(video.codec_id);
    if (context && parser && avcodec_parameters_to_context(context.get(), &video) >= 0) {
        // The packet holds a whole frame, so the parser need not wait for the start of the next
        // one to find its end.
        parser->flags |= PARSER_FLAG_COMPLETE_FRAMES;
        uint8_t *data = nullptr;
        int size = 0;
        av_parser_parse2(parser, context.get(), &data, &size, frame.data, frame.size, AV_NOPTS_VALUE, AV_NOPTS_VALUE,
                         -1);
        // Without a size from the parser the old one stays.
        if (parser->width > 0 && parser->height > 0) {
            video.width = parser->width;
            video.height = parser->height;
        }
    }
    av_parser_close(parser);
}

} // namespace

Demuxer::Demuxer(JxPlayerLog &log, DemuxerEvent &receiver, const std::atomic<bool> &stopRequest)
    : m_log(log), dux_event_(receiver), stop_request_(stopRequest)
{
}

// TryToOpen returns true when the trying is over, not when it succeeded. Success shows in m_input,
// which stays null after a failure or a stop.
StreamMode Demuxer::Open(const std::string &url, const Options &options)
{
    if (m_reader.IsRunning())
        return OpenFailed;
    m_isClosing = false;
    m_isPlayback = options.isPlayback;
    m_url = url;
    m_key = options.key;
    // While this is set, a timeout aborts the blocked FFmpeg call. Afterwards the same callback
    // only reports it.
    m_isOpening = true;
    for (int attempt = 1; !TryToOpen(url, options, attempt); ++attempt)
        std::this_thread::sleep_for(600us);
    m_isOpening = false;

    const StreamMode mode = m_input ? ChooseStreams() : OpenFailed;
    if (mode == OpenFailed)
        m_input.reset();
    return mode;
}

bool Demuxer::TryToOpen(const std::string &url, const Options &options, int attempt)
{
    if (IsStopped()) {
        m_log.WriteLog("Player is stop %s  %d.", "av_player_sdk::ffmpeg::Demuxer::Open", 1);
        return true;
    }
    open_start_time_ = last_read_start_ = Clock::now();
    m_hasOpenTimedOut = false;
    // A read that takes long is reported but not aborted, which would ruin the connection.
    const auto isInterrupted = [this] {
        // The result is latched because CheckTimeout restarts its clock: the next call would
        // return false and let FFmpeg carry on with an attempt that has already timed out.
        if (m_isOpening)
            return m_hasOpenTimedOut = m_hasOpenTimedOut || CheckTimeout();
        CheckTimeout();
        return false;
    };
    auto input = std::make_unique<MediaInput>(
        isInterrupted, [this] { return IsStopped(); }, options.key);

    int result = input->Open(url);
    m_log.WriteLog("avformat_open_input return:%d", result);
    if (result < 0) {
        // A timeout is treated as AVERROR_EXIT, whatever FFmpeg returned, so an open that took 10
        // seconds is not repeated up to ten times.
        const char *fatal = NameOfFatalError(m_hasOpenTimedOut ? AVERROR_EXIT : result);
        m_log.WriteLog("媒体打开失败，Error Code:%d, Error msg:%s", result, fatal ? fatal : ErrorText(result).c_str());
        if (attempt >= maxOpenAttempts)
            m_log.WriteLog("\n重试了%d次，媒体依然打开失败！", attempt);
        return fatal || attempt >= maxOpenAttempts;
    }

    m_log.WriteLog("媒体打开，尝试第%d次", attempt);
    const bool isFlv = url.find(".flv") != url.npos;
    AVFormatContext &context = input->Context();
    // FLV gets fixed limits of 307200 bytes and one second (AV_TIME_BASE microseconds) in place of
    // those in the options.
    context.probesize = isFlv ? flvProbeSize : options.probeSize;
    context.max_analyze_duration = isFlv ? AV_TIME_BASE : options.maxAnalyzeDuration;
    m_log.WriteLog("probesize_:%" PRId64 ", max_analyze_duration_:%" PRId64, context.probesize,
                   context.max_analyze_duration);
    m_log.WriteLog("流媒体信息解析......");
    result = input->FindStreamInfo();
    // A stop may return false below. The next attempt then ends at the check at the top.
    if (result < 0 || IsStopped()) {
        m_log.WriteLog("解析媒体信息失败，Error Code:%d,\nError msg:%s", result, ErrorText(result).c_str());
        return result == MediaInput::noKeyError || result == MediaInput::rejectedError ||
               attempt > (isFlv ? maxFlvProbeAttempts : maxOpenAttempts);
    }
    m_log.WriteLog("流媒体信息解析完成......");
    // Handed over only when it is complete, so that a failed attempt destroys its own input on
    // return.
    m_input = std::move(input);
    return true;
}

StreamMode Demuxer::ChooseStreams()
{
    const AVFormatContext &context = m_input->Context();
    if (context.nb_streams == 0)
        m_log.WriteLog("未解析出音频流和视频流！");
    // Takes the first audio stream with at least one channel and 8000 Hz. The search runs only
    // while audio_index_ is -1, which Close restores.
    for (unsigned i = 0; i < context.nb_streams && audio_index_ < 0; ++i) {
        const AVCodecParameters &audio = *context.streams[i]->codecpar;
        if (audio.codec_type != AVMEDIA_TYPE_AUDIO)
            continue;
        m_log.WriteLog("%s() samplerate:%d, bitrate:%d, channels:%d", "av_player_sdk::ffmpeg::Demuxer::Open",
                       audio.sample_rate, int(audio.bit_rate), audio.ch_layout.nb_channels);
        if (audio.ch_layout.nb_channels >= 1 && audio.sample_rate >= minSampleRate)
            audio_index_ = int(i);
    }
    // Later headers are compared with this copy, new recordings are created from it, and JoinFiles
    // converts the times of later files to its time bases.
    m_layout.reset(CopyStreams(context));
    m_isFileNew = true;
    // A known shift of zero leaves the first file's times as they are. TakeNext clears it, and
    // JoinFiles then works out a new one.
    m_timeShift = m_readUntil = 0;

    video_index_ = m_input->VideoIndex();
    if (video_index_ < 0) {
        m_log.WriteLog("Audio index:%d, 没有发现视频流!", audio_index_);
        return audio_index_ < 0 ? OpenFailed : AudioOnly;
    }
    m_videoTimeBase = GetStream(Video).time_base;
    rotate_ = RotationOf(GetStream(Video));
    if (rotate_ != 0)
        m_log.WriteLog("rotate is %lf", rotate_);
    if (audio_index_ < 0) {
        m_log.WriteLog("Video index:%d, 没有发现音频流!", video_index_);
        return VideoOnly;
    }
    m_log.WriteLog("Audio index:%d, Video index:%d", audio_index_, video_index_);
    return AudioAndVideo;
}

// Needs an open input that has such a stream. The video index is asked of the input, as a later
// connection may number its streams differently from video_index_.
const AVStream &Demuxer::GetStream(MediaKind kind) const
{
    return *m_input->Context().streams[kind == Video ? m_input->VideoIndex() : audio_index_];
}

bool Demuxer::CheckTimeout()
{
    const Clock::time_point now = Clock::now();
    if (now - last_read_start_ < readTimeout)
        return false;
    m_log.WriteLog("ffmpeg读取数据超时, 超时时间:%d秒", MillisecondsBetween(last_read_start_, now) / 1000);
    // Restarting the clock makes a long wait report once per period: a read that hangs for 25
    // seconds is reported after about 10 and 20.
    last_read_start_ = now;
    if (!m_reader.IsPaused())
        dux_event_.OnDemuxStatus(JX_STATUS_TIMEOUT);
    return true;
}

void Demuxer::Start()
{
    m_delay = {};
    m_delay.setLimit(m_isPlayback || IsSegmented() ? 0 : transport::DelayWatch::liveLimit);
    m_isQualityNew = m_needsHeader = false;
    // Keeps FitsDecoders out of the loop until TakeNewest has replaced the first connection. These
    // fields belong to the reading thread, so they are set before it starts.
    m_replacedCodec = AV_CODEC_ID_NONE;
    m_reader.Start("player demux", [this] { demux_function(); });
}

void Demuxer::demux_function()
{
    Interval runningLog(5s);
    bool isFirstPacket = true, hasFailed = false, hasKeyFrame = false;
    while (m_reader.WaitWhilePaused()) {
        // A broken connection fails at once, again and again. That counts as one long read.
        if (hasFailed)
            CheckTimeout();
        else
            last_read_start_ = Clock::now();
        // Connections are swapped here, between two reads, because a read in progress still uses
        // m_input.
        if (m_isPlayback)
            OpenNext();
        else if (m_hasNewest)
            TakeNewest();
        Packet packet;
        const int result = m_input->Read(packet);
        if (IsStopped())
            break;
        // Only a playback can end. For a live stream the end of the file is one more failed read,
        // and the loop tries again.
        if (result == AVERROR_EOF && m_isPlayback) {
            if (TakeNext())
                continue;
            m_log.WriteLog("av_read_frame() return AVERROR_EOF, means ffmpeg end of file");
            m_log.WriteLog("demuxer 结束了");
            m_reader.RequestStop();
            dux_event_.DuxEnd();
            break;
        }
        const bool isUndecryptable = result == MediaInput::noKeyError || result == MediaInput::rejectedError;
        // Only the first key frame decides. Once one has been decrypted, a packet that cannot be
        // is skipped and playing goes on.
        if (!hasKeyFrame && packet && packet->stream_index == video_index_ && (packet->flags & AV_PKT_FLAG_KEY)) {
            // Opening needs no key when the size of the video is not encrypted, so a wrong one only shows here.
            if (isUndecryptable) {
                m_log.WriteLog("%s", ErrorText(result).c_str());
                m_reader.RequestStop();
                dux_event_.OnDemuxStatus(JX_STATUS_START_FAILED);
                break;
            }
            hasKeyFrame = true;
        }
        hasFailed = result < 0;
        if (hasFailed) {
            // The pause keeps a connection that fails at once from spinning the thread. An
            // undecryptable packet did arrive, so the next one is read without delay.
            if (!isUndecryptable)
                m_reader.SleepFor(10ms);
            continue;
        }
        if (std::exchange(isFirstPacket, false))
            m_log.WriteLog("媒体打开到读出数据，花费了%d毫秒！", MillisecondsBetween(open_start_time_, Clock::now()));
        if (runningLog.HasPassed())
            m_log.WriteLog("%s() running... ", "av_player_sdk::ffmpeg::Demuxer::demux_function");
        // Comes before the index is compared below, since it may renumber the packet. One that it
        // empties has no dts and no size, so FollowDelay and Dispatch pass it over.
        if (m_replacedCodec != AV_CODEC_ID_NONE && !FitsDecoders(*packet)) {
            m_reader.RequestStop();
            dux_event_.OnDemuxStatus(JX_STATUS_START_FAILED);
            break;
        }
        // Joined times have to be in place before Dispatch, which records and remembers the packet
        // with them.
        if (m_isPlayback)
            JoinFiles(*packet);
        else if (packet->stream_index == video_index_ && packet->dts != AV_NOPTS_VALUE)
            FollowDelay(*packet);
        Dispatch(std::move(packet));
    }
    m_log.WriteLog("demux_function() returned.");
}

void Demuxer::FollowDelay(const AVPacket &packet)
{
    const int64_t now = std::chrono::duration_cast<std::chrono::milliseconds>(Clock::now().time_since_epoch()).count();
    // The time goes in as milliseconds: a dts of 90000 in units of 1/90000 second gives 1000. The
    // 32-bit value wraps after about 49.7 days.
    m_delay.frameReceived(uint32_t(av_rescale_q(packet.dts, m_videoTimeBase, {1, 1000})), now);
    // QualityChanged may come from another thread, so it only sets a flag, and m_delay is touched
    // by the reading thread alone.
    if (m_isQualityNew.exchange(false))
        m_delay.qualityChanged();
    const auto reason = m_delay.takeReconnect(now);
    if (reason == transport::DelayWatch::SlowLine)
        dux_event_.OnDemuxStatus(JX_STATUS_FELL_BEHIND);
    // A connection that is being opened or waits to be taken rules out another, which would
    // overwrite m_newest.
    const bool isOpening = m_opener.IsRunning() || m_hasNewest;
    if (reason != transport::DelayWatch::NotDue && !isOpening)
        OpenNewest();
}

// Connects again, as the line would first deliver all that it still holds. Until the server has responded, the old
// stream goes on, and so it does when the URL has expired.
void Demuxer::OpenNewest()
{
    m_log.WriteLog("直播延迟过大, 重新连接");
    OpenInBackground(m_url, m_key);
}

void Demuxer::OpenInBackground(const std::string &url, std::shared_ptr<StreamKey> key)
{
    // Shared by the callback and the opening thread, as both outlive this call. While true, the
    // deadline aborts the open; later the callback only reports timeouts, as for the first
    // connection.
    const auto isOpening = std::make_shared<bool>(true);
    const auto isInterrupted = [this, isOpening, deadline = Clock::now() + reopenTimeout] {
        if (*isOpening)
            return Clock::now() > deadline;
        CheckTimeout();
        return false;
    };
    // Here, since it uses the key.
    m_newest = std::make_unique<MediaInput>(
        isInterrupted, [this] { return IsStopped(); }, std::move(key));
    m_newestTime = Clock::now();
    m_opener.Start("player reopen", [this, url, isOpening] {
        int result = m_newest->Open(url);
        // TakeNext compares the streams of the next file with the layout, so they must be known by
        // then. A live stream is taken as soon as it is open.
        if (result >= 0 && m_isPlayback)
            result = m_newest->FindStreamInfo();
        m_log.WriteLog("重新连接 return:%d", result);
        *isOpening = false;
        // Set after the last use of m_newest here, since from then on the reading thread may move
        // it away.
        m_hasNewest = result >= 0;
        m_opener.RequestStop();
    });
}

void Demuxer::TakeNewest()
{
    // Has to be read before m_input is replaced, as it is the codec that the decoders were set up
    // for.
    m_replacedCodec = GetStream(Video).codecpar->codec_id;
    m_input = std::move(m_newest);
    m_hasNewest = false;
    m_needsHeader = true;
    m_delay.connectionStarted();
    // Callers start and stop recordings under this lock while the reading thread runs.
    const std::lock_guard lock(m_recorderMutex);
    if (m_recorder)
        m_recorder->FollowConnection();
}

// Gives a packet of a later connection the stream number of the first one: a server may begin with the picture or with
// the sound. Empties a packet that no decoder needs. False when the decoders can't go on.
bool Demuxer::FitsDecoders(AVPacket &packet)
{
    const AVCodecParameters &stream = *m_input->Context().streams[packet.stream_index]->codecpar;
    const bool isVideo = stream.codec_type == AVMEDIA_TYPE_VIDEO, isAudio = stream.codec_type == AVMEDIA_TYPE_AUDIO;
    // The caller then stops the reading and reports JX_STATUS_START_FAILED.
    if (isVideo && stream.codec_id != m_replacedCodec)
        return false;
    m_hasLateSound = m_hasLateSound || (isAudio && audio_index_ < 0);
    // If the first connection had video 0 and audio 1 and this one has them the other way round,
    // its video packet 1 becomes 0. Other kinds of stream get -1 and are dropped.
    const int index = isVideo ? video_index_ : isAudio ? audio_index_ : -1;
    // Without the frames before it, a decoder can only begin at a key frame, which then also
    // carries the header.
    const bool isBeforeKeyFrame = isVideo && m_needsHeader && !(packet.flags & AV_PKT_FLAG_KEY);
    if (index < 0 || isBeforeKeyFrame) {
        av_packet_unref(&packet);
        return true;
    }
    packet.stream_index = index;
    if (isVideo && std::exchange(m_needsHeader, false))
        AddHeader(packet, stream);
    return true;
}

void Demuxer::AddHeader(AVPacket &packet, const AVCodecParameters &video)
{
    // A header that the packet brings itself is kept.
    if (video.extradata_size == 0 || av_packet_get_side_data(&packet, AV_PKT_DATA_NEW_EXTRADATA, nullptr))
        return;
    if (uint8_t *header = av_packet_new_side_data(&packet, AV_PKT_DATA_NEW_EXTRADATA, video.extradata_size))
        std::copy_n(video.extradata, video.extradata_size, header);
}

void Demuxer::Dispatch(Packet packet)
{
    // Also drops what FitsDecoders has emptied.
    if (packet->size == 0)
        return;
    std::unique_lock recorderLock(m_recorderMutex);
    // The header is followed first, so that the packet which brings a new one is the first of the
    // new file and not the last of the old.
    const bool hasRecordingFailed = !FollowHeader(*packet) || (m_recorder && !m_recorder->WriteRecordPacket(*packet));
    if (hasRecordingFailed)
        m_recorder.reset();
    Remember(*packet);
    // Unlocked before the receiver is called: OnPacket may block, and StartRecord and StopRecord
    // would wait with it.
    recorderLock.unlock();
    if (hasRecordingFailed)
        dux_event_.OnDemuxStatus(JX_STATUS_RECORDING_FAILED);

    if (packet->stream_index == video_index_) {
        // The file begins at its first video frame with a time, which has to be read before the
        // packet is moved away.
        if (m_isFileNew && packet->pts != AV_NOPTS_VALUE)
            BeginFile(double(packet->pts) * av_q2d(m_videoTimeBase));
        dux_event_.OnPacket(std::move(packet), Video);
    } else if (packet->stream_index == audio_index_) {
        dux_event_.OnPacket(std::move(packet), Audio);
    } else if (audio_index_ < 0) {
        const AVStream &stream = *m_input->Context().streams[packet->stream_index];
        m_hasLateSound = m_hasLateSound || stream.codecpar->codec_type == AVMEDIA_TYPE_AUDIO;
    }
}

// Other live streams are shown as they are read.
void Demuxer::Remember(const AVPacket &packet)
{
    if (!m_isPlayback && !IsSegmented())
        return;
    const bool isKeyFrame = packet.stream_index == video_index_ && (packet.flags & AV_PKT_FLAG_KEY);
    // Packets are given up only when a key frame arrives, judged by the time last shown. Other
    // packets are added with NAN as their time.
    if (isKeyFrame)
        m_recentPackets.ForgetBefore(m_shownTime);
    m_recentPackets.Add(packet, isKeyFrame ? double(packet.pts) * av_q2d(m_videoTimeBase) : NAN);
}

void Demuxer::SetAllShown()
{
    const std::lock_guard lock(m_recorderMutex);
    m_recentPackets.Clear();
}

// A stream gets a new header when the camera changes its picture. A recording goes on in another file then, since a
// file has only one header. False when that fails.
bool Demuxer::FollowHeader(const AVPacket &packet)
{
    size_t size = 0;
    const uint8_t *header = av_packet_get_side_data(&packet, AV_PKT_DATA_NEW_EXTRADATA, &size);
    if (!header || packet.stream_index != video_index_ || !m_layout)
        return true;
    AVCodecParameters &video = *m_layout->streams[video_index_]->codecpar;
    // A reconnect attaches the header again through AddHeader. If it is unchanged, the recording
    // stays in its file.
    if (std::equal(header, header + size, video.extradata, video.extradata + video.extradata_size))
        return true;
    media::setExtradata(video, header, size);
    UpdateSize(video, packet);
    // The remembered packets belong to the old header and could not be written to a file with the
    // new one.
    m_recentPackets.Clear();
    if (!m_recorder)
        return true;
    // Adds 1 only if the recorder had started, so one that had not leaves its file name to the
    // next.
    m_recordedFiles += m_recorder->HasStarted();
    const bool isWritten = m_recorder->Finish();
    m_recorder = OpenRecorder();
    return isWritten && m_recorder;
}

// The caller holds m_recorderMutex and has made sure of m_layout. For "clip.mp4" the files are
// "clip.mp4", "clip_1.mp4", "clip_2.mp4".
std::unique_ptr<Recorder> Demuxer::OpenRecorder() const
{
    std::filesystem::path path = m_recordPath;
    if (m_recordedFiles > 0)
        path.replace_filename(path.stem().string() + "_" + std::to_string(m_recordedFiles) + path.extension().string());
    return Recorder::Create(path, *m_layout, video_index_, audio_index_, m_log);
}

void Demuxer::Close()
{
    // Comes first: the interrupt callbacks see it and end blocked calls, so that the workers can
    // stop. The inputs are released only after both have.
    m_isClosing = true;
    m_reader.Stop();
    m_opener.Stop();
    m_hasNewest = false;
    m_newest.reset();
    m_reader.SetPaused(false);
    StopRecord();
    SetAllShown();
    // No frame of the next stream counts as shown yet.
    m_shownTime = -INFINITY;
    m_input.reset();
    video_index_ = audio_index_ = -1;
    m_hasLateSound = false;
    rotate_ = 0;
    const std::lock_guard lock(m_filesMutex);
    m_next.reset();
    m_files.clear();
}

int Demuxer::StartRecord(const std::string &path)
{
    m_log.WriteLog("开始视频录制 开始准备...");
    const std::lock_guard lock(m_recorderMutex);
    // After the reading has ended, a recording can still be made from the remembered packets.
    if (!m_reader.IsRunning() && m_recentPackets.IsEmpty()) {
        m_log.WriteLog(
            "开始视频录制 Demuxer模块没有运行（有可能是播放器没有在运行，或者视频流已经播放完了），所以不能录制视频。");
        return -9;
    }
    if (m_recorder) {
        m_log.WriteLog("开始视频录制 前一个录制过程尚未结束，不能开始新的录制。");
        return -10;
    }
    m_recordPath = path;
    m_recordedFiles = 0;
    if (m_layout)
        m_recorder = OpenRecorder();
    if (m_recorder) {
        // A full disk shows again with the next packet or at the end of the recording.
        m_recentPackets.ForgetBefore(m_shownTime);
        // The lock is held throughout, so the reading thread's next packet follows the remembered
        // ones without a gap or a repeat.
        m_recentPackets.ForEach([this](const AVPacket &packet) { m_recorder->WriteRecordPacket(packet); });
    }
    m_log.WriteLog(m_recorder ? "开始视频录制 完成准备..." : "开始视频录制失败...");
    return m_recorder ? 0 : -1;
}

bool Demuxer::IsRecording()
{
    const std::lock_guard lock(m_recorderMutex);
    return m_recorder != nullptr;
}

void Demuxer::StopRecord()
{
    std::unique_lock lock(m_recorderMutex);
    // Taken out under the lock but finished outside it, so that completing the file does not hold
    // up the reading thread. Without a recording this does nothing.
    const std::unique_ptr<Recorder> recorder = std::move(m_recorder);
    lock.unlock();
    if (recorder && !recorder->Finish())
        dux_event_.OnDemuxStatus(JX_STATUS_RECORDING_FAILED);
}

} // namespace av_player_sdk::ffmpeg
