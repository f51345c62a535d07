/*
 * Queues compressed packets from one thread and decodes them with libavcodec on another, handing
 * pictures and PCM to the receiver. A decoder is opened for a stream, started to open its queue,
 * fed by PushPacket and drained by DecodeNext until a null packet ends it. The base class keeps
 * the queue, the codec context and the time stamps; the video class withholds damaged pictures and
 * skips when it is late, and the audio class resamples. ForceConsume frees a blocked producer, but
 * Close may only follow once decoding has ended.
 */
#include "Decoders.h"

#include <Glimmet/IJxPlayer.h>
#include <PlatformMedia/FrameMemory.h>

extern "C" {
#include <libswresample/swresample.h>
}

#include <utility>

namespace av_player_sdk::ffmpeg {
namespace {

constexpr auto starvationTime = 30s;
constexpr int sendFailuresPerLogLine = 200;
constexpr double assumedFrameRate = 25;
constexpr auto longestHoldUp = 1s; // about as long as the queued sound lasts

} // namespace

avDecoder::avDecoder(JxPlayerLog &log, DecoderEvent &receiver, const char *name)
    : m_log(log), event_(receiver), m_name(name)
{
}

bool avDecoder::Open(const AVStream &stream)
{
    time_base_ = av_q2d(stream.time_base);
    m_lastPts = m_newestTime = 0;
    const AVCodec *codec = avcodec_find_decoder(stream.codecpar->codec_id);
    if (!codec) {
        m_log.WriteLog("%s() NULL == av_codec_", m_name);
        return false;
    }
    av_dec_ctx_ = media::makeContext(codec);
    if (av_dec_ctx_ && codec->type == AVMEDIA_TYPE_VIDEO)
        media::shareFrameMemory(*av_dec_ctx_);
    // The stream's parameters must be in the context before avcodec_open2, as many codecs read
    // their header from there while opening.
    if (!av_dec_ctx_ || avcodec_parameters_to_context(av_dec_ctx_.get(), stream.codecpar) < 0 ||
        avcodec_open2(av_dec_ctx_.get(), codec, nullptr) < 0) {
        m_log.WriteLog("%s() avcodec_open2() < 0", m_name);
        return false;
    }
    return true;
}

void avDecoder::Start(size_t maxPackets)
{
    m_starvedFor = {};
    m_hasEnded = false;
    // The queue is closed until now, so packets pushed between Open and Start are dropped.
    qpkt_.Open(maxPackets);
}

void avDecoder::PushPacket(Packet packet)
{
    // Uses dts because it rises in queue order, while pts jumps back and forth with B-frames. With
    // a time base of 1/90000, a dts of 180000 gives 2 seconds. A null packet or a missing stamp
    // leaves the last value.
    if (packet && packet->dts != AV_NOPTS_VALUE)
        m_newestTime = double(packet->dts) * time_base_;
    qpkt_.Push(std::move(packet));
}

// `next` gets the newest header of the dropped packets, as the stream does not repeat it.
void avDecoder::DropQueuedPackets(AVPacket &next)
{
    const std::deque<Packet> dropped = qpkt_.TakeAll();
    // A header that comes with the next packet is newer than any in the queue.
    if (av_packet_get_side_data(&next, AV_PKT_DATA_NEW_EXTRADATA, nullptr))
        return;
    // Runs from the oldest packet to the newest. New side data replaces an entry of the same type,
    // so the newest header is the one that remains.
    for (const Packet &packet : dropped) {
        size_t size = 0;
        const uint8_t *header = av_packet_get_side_data(packet.get(), AV_PKT_DATA_NEW_EXTRADATA, &size);
        if (uint8_t *copy = header ? av_packet_new_side_data(&next, AV_PKT_DATA_NEW_EXTRADATA, size) : nullptr)
            std::copy_n(header, size, copy);
    }
}

void avDecoder::Close()
{
    // Closing the queue first wakes a producer that waits for room.
    ForceConsume();
    av_dec_ctx_.reset();
}

bool avDecoder::DecodeNext(std::chrono::milliseconds timeout)
{
    if (m_hasEnded)
        return false;
    const std::optional<Packet> packet = qpkt_.TryPop(timeout);
    if (!packet) {
        // Adds the timeout rather than measured time: with 100 ms, 300 empty calls in a row make
        // 30 seconds. The sum then starts again, so a lasting gap is reported repeatedly. A
        // timeout of zero adds nothing.
        m_starvedFor += timeout;
        if (m_starvedFor >= starvationTime) {
            m_starvedFor = {};
            OnStarvation();
        }
        return false;
    }
    m_starvedFor = {};
    if (m_runningLog.HasPassed())
        m_log.WriteLog("decode_function() running... , %s decoder queue size:%zu", m_name, qpkt_.Size());
    Decode(packet->get());
    // The null packet was passed to the codec just above, which makes it release its delayed
    // frames, so OnEnd follows the last of them. The closed queue drops anything pushed later.
    if (!*packet) {
        m_hasEnded = true;
        qpkt_.Close();
        OnEnd();
    }
    return true;
}

// Takes every frame that is ready, so the codec always accepts the next packet.
void avDecoder::Decode(const AVPacket *packet)
{
    int result = avcodec_send_packet(av_dec_ctx_.get(), packet);
    m_sendFailures = result < 0 ? m_sendFailures + 1 : 0;
    // Logs failures 1, 201, 401 and so on of an unbroken run. A success sets the count to 0, which
    // does not match.
    if (m_sendFailures % sendFailuresPerLogLine == 1)
        m_log.WriteLog("decode_function() avcodec_send_packet(%s) return %d, need continue...", m_name, result);

    for (;;) {
        media::Owned<AVFrame> frame(av_frame_alloc());
        // A failed allocation takes the error path too: it ends the loop and counts as damage.
        result = frame ? avcodec_receive_frame(av_dec_ctx_.get(), frame.get()) : AVERROR(ENOMEM);
        if (result < 0)
            break;
        const int64_t time = frame->best_effort_timestamp;
        // A frame without a stamp is placed one duration after the last one. For audio, 1024
        // samples at 48000 Hz add about 21 ms; a video frame has no samples, so it counts as 1 and
        // adds 40 ms at 25 frames per second.
        m_lastPts =
            time != AV_NOPTS_VALUE ? double(time) * time_base_ : m_lastPts + std::max(frame->nb_samples, 1) / rate_;
        OnFrame(std::move(frame), m_lastPts);
    }
    // EAGAIN asks for the next packet and EOF means the codec is drained, so both are normal ends
    // of the loop.
    if (result != AVERROR(EAGAIN) && result != AVERROR_EOF)
        OnDamage();
}

bool VideoDecoder::Open(const AVStream &stream)
{
    key_wait_ = m_skipsToKeyFrame = false;
    rate_ = assumedFrameRate;
    // The later valid rate wins, so the average takes precedence over r_frame_rate: 50 and 25 give
    // 25. If neither is valid, the assumed rate stays.
    for (const AVRational rate : {stream.r_frame_rate, stream.avg_frame_rate}) {
        if (rate.num > 0 && rate.den > 0)
            rate_ = av_q2d(rate);
    }
    return avDecoder::Open(stream);
}

// The queued packets are still decoded until the next key frame arrives, so that the picture goes on.
void VideoDecoder::PushLivePacket(Packet packet)
{
    // While skipping, the left side is already true, so packets are dropped without a wait for
    // each. The packet must not be null then, as its flags are read; the end of a stream goes
    // through PushPacket.
    m_skipsToKeyFrame = m_skipsToKeyFrame || !WaitForRoom(longestHoldUp);
    if (m_skipsToKeyFrame) {
        if (!(packet->flags & AV_PKT_FLAG_KEY))
            return;
        m_log.WriteLog("解码太慢, 跳到最新的关键帧, 丢弃%zu包", QueuedPackets());
        // Must happen before the push: it moves a needed header onto the key frame and empties the
        // queue, so that PushPacket finds room.
        DropQueuedPackets(*packet);
        m_skipsToKeyFrame = false;
    }
    PushPacket(std::move(packet));
}

void VideoDecoder::OnFrame(media::Owned<AVFrame> frame, double pts)
{
    // A damaged frame starts the wait even if it is a key frame. An undamaged key frame ends it,
    // and other frames leave it as it is.
    key_wait_ = frame->decode_error_flags != 0 || (key_wait_ && !frame->key_frame);
    if (!key_wait_)
        event_.OnVideoFrame({pts, std::move(frame), {}});
}

void VideoDecoder::OnStarvation()
{
    m_log.WriteLog("没有可以解码的视频包，等待了%d秒", int(starvationTime.count()));
    event_.OnVideoStatus(JX_STATUS_STARVED);
}

void VideoDecoder::OnEnd()
{
    m_log.WriteLog("video decoder 结束了");
    event_.OnVideoStatus(JX_STATUS_ENDED);
}

bool AudioDecoder::Open(const AVStream &stream)
{
    // Cleared first, so that a failed Open reports a closed format and no resampler of the former
    // stream is left.
    m_format = {};
    swr_ctx_.reset();
    if (!avDecoder::Open(stream))
        return false;
    const AVCodecParameters &source = *stream.codecpar;
    m_format = {source.sample_rate, source.frame_size, source.ch_layout.nb_channels};
    // Replaces the codec-independent 0 with the sample rate, by which Decode advances the time of
    // frames without a stamp.
    rate_ = source.sample_rate;
    return true;
}

void AudioDecoder::Close()
{
    avDecoder::Close();
    m_format = {};
}

bool AudioDecoder::SetSwr(AVFrame &source)
{
    AVChannelLayout layout;
    av_channel_layout_default(&layout, m_format.channels);
    SwrContext *resampler = nullptr;
    int result = swr_alloc_set_opts2(&resampler, &layout, AV_SAMPLE_FMT_S16, m_format.sampleRate, &source.ch_layout,
                                     AVSampleFormat(source.format), source.sample_rate, 0, nullptr);
    // Owned before the result is checked, so a resampler whose swr_init fails is freed by the
    // reset below.
    swr_ctx_.reset(resampler);
    if (result < 0 || (result = swr_init(resampler)) < 0) {
        m_log.WriteLog("swr_init return:%d", result);
        swr_ctx_.reset();
    }
    return result >= 0;
}

void AudioDecoder::OnFrame(media::Owned<AVFrame> frame, double pts)
{
    const std::tuple format(frame->format, frame->sample_rate, frame->ch_layout.nb_channels);
    // The exchange comes first, so the new source format is remembered in any case. After a failed
    // setup swr_ctx_ is empty, and the next frame tries again even with the same format.
    if ((std::exchange(m_sourceFormat, format) != format || !swr_ctx_) && !SetSwr(*frame))
        return;

    // An upper limit per channel that includes samples still held by the resampler; an error code
    // becomes 0. For stereo, a capacity of 1024 makes a buffer of 2048 values.
    const int capacity = std::max(swr_get_out_samples(swr_ctx_.get(), frame->nb_samples), 0);
    std::vector<int16_t> pcm(size_t(capacity) * m_format.channels);
    auto *output = reinterpret_cast<uint8_t *>(pcm.data());
    const int samples = swr_convert(swr_ctx_.get(), &output, capacity,
                                    const_cast<const uint8_t **>(frame->extended_data), frame->nb_samples);
    // Zero means that the resampler has kept the input for later, and a negative value is an
    // error; neither yields a block.
    if (samples <= 0)
        return;
    // Cuts the unused rest, which would otherwise play as silence: 1000 stereo samples leave 2000
    // values.
    pcm.resize(size_t(samples) * m_format.channels);
    event_.OnAudioFrame({pts, nullptr, std::move(pcm)});
}

} // namespace av_player_sdk::ffmpeg
