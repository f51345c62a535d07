#include "Transcoding.h"

#include "Encoder.h"

extern "C" {
#include <libavformat/avformat.h>
#include <libswscale/swscale.h>
}

namespace footage {
namespace {

constexpr int maxFrames = 30 * framesPerSecond;

// Decodes packets and encodes their frames anew, repeating or dropping frames to get the camera's frame rate.
class Transcoder
{
public:
    Transcoder(const AVCodecParameters &input, AVRational timeBase, Quality quality, VideoCodec codec)
        : m_decoder(avcodec_alloc_context3(nullptr))
        , m_timeBase(timeBase)
        , m_scaled(makeFrame(quality))
        , m_encoder(quality, codec)
    {
        avcodec_parameters_to_context(m_decoder.get(), &input);
        avcodec_open2(m_decoder.get(), avcodec_find_decoder(input.codec_id), nullptr);
    }
    ~Transcoder() { sws_freeContext(m_scaler); }

    bool isFull() const { return m_frameCount >= maxFrames; }

    void add(const AVPacket *packet)
    {
        const Owned<AVFrame> frame(av_frame_alloc());
        avcodec_send_packet(m_decoder.get(), packet);
        while (avcodec_receive_frame(m_decoder.get(), frame.get()) == 0)
            addFrame(*frame);
    }

    Clip finish()
    {
        add(nullptr);
        return m_encoder.finish();
    }

private:
    void addFrame(const AVFrame &frame)
    {
        int64_t number = m_frameCount;
        if (frame.best_effort_timestamp != AV_NOPTS_VALUE) {
            if (!m_firstTime)
                m_firstTime = frame.best_effort_timestamp;
            number = av_rescale_q(frame.best_effort_timestamp - *m_firstTime, m_timeBase, {1, framesPerSecond});
        }
        m_scaler =
            sws_getCachedContext(m_scaler, frame.width, frame.height, AVPixelFormat(frame.format), m_scaled->width,
                                 m_scaled->height, AV_PIX_FMT_YUV420P, SWS_BILINEAR, nullptr, nullptr, nullptr);
        if (!m_scaler || number < m_frameCount || av_frame_make_writable(m_scaled.get()) < 0)
            return;
        sws_scale(m_scaler, frame.data, frame.linesize, 0, frame.height, m_scaled->data, m_scaled->linesize);
        for (; m_frameCount <= number && !isFull(); ++m_frameCount)
            m_encoder.add(*m_scaled);
    }

    Owned<AVCodecContext> m_decoder;
    AVRational m_timeBase;
    SwsContext *m_scaler = nullptr;
    Owned<AVFrame> m_scaled;
    VideoEncoder m_encoder;
    std::optional<int64_t> m_firstTime;
    int m_frameCount = 0;
};

} // namespace

std::optional<Clip> transcodeFile(const std::string &path, Quality quality, VideoCodec codec)
{
    AVFormatContext *file = nullptr;
    if (avformat_open_input(&file, ("file:" + path).c_str(), nullptr, nullptr) < 0)
        return {};
    const std::unique_ptr<AVFormatContext *, void (*)(AVFormatContext **)> closer(&file, avformat_close_input);
    avformat_find_stream_info(file, nullptr);
    const int index = av_find_best_stream(file, AVMEDIA_TYPE_VIDEO, -1, -1, nullptr, 0);
    if (index < 0)
        return {};

    Transcoder transcoder(*file->streams[index]->codecpar, file->streams[index]->time_base, quality, codec);
    const Owned<AVPacket> packet(av_packet_alloc());
    while (!transcoder.isFull() && av_read_frame(file, packet.get()) == 0) {
        if (packet->stream_index == index)
            transcoder.add(packet.get());
        av_packet_unref(packet.get());
    }
    Clip clip = transcoder.finish();
    if (clip.frames.empty())
        return {};
    return clip;
}

Clip transcodeToH265(const Clip &h264, Quality quality)
{
    AVCodecParameters input{};
    input.codec_type = AVMEDIA_TYPE_VIDEO;
    input.codec_id = AV_CODEC_ID_H264;
    Transcoder transcoder(input, {1, 1000}, quality, VideoCodec::H265);
    for (const Frame &frame : h264.frames) {
        const Owned<AVPacket> packet(av_packet_alloc());
        av_new_packet(packet.get(), int(frame.data.size()));
        frame.data.copy(reinterpret_cast<char *>(packet->data), frame.data.size());
        packet->pts = frame.time;
        transcoder.add(packet.get());
    }
    return transcoder.finish();
}

} // namespace footage
