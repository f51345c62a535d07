/*
 * Converts a clip or a video file to the size, codec and frame rate of a quality. Both functions
 * feed packets to a Transcoder and take the clip from its finish. It keeps the latest decoded
 * picture, scaled, and encodes it once the time of the next one is known, as often as the new
 * frame rate needs. Large qualities also get noise, and the output ends at maxSeconds.
 */
#include "Transcoding.h"

#include "Encoder.h"

extern "C" {
#include <libavformat/avformat.h>
#include <libswscale/swscale.h>
}

#include <algorithm>
#include <random>

namespace footage {
namespace {

constexpr int maxSeconds = 30;

// What a sensor adds. Without it an enlarged picture would take far less work than one that a camera has taken.
void addNoise(AVFrame &picture, int number)
{
    static const std::vector<uint8_t> noise = [] {
        std::vector<uint8_t> values(1 << 20);
        std::minstd_rand random(1);
        std::generate(values.begin(), values.end(), [&] { return uint8_t(random() / 13 % 13); });
        return values;
    }();
    // The frame's number is the seed, so the same input gets the same noise in each run.
    std::minstd_rand random(number + 1);
    for (int y = 0; y < picture.height; ++y) {
        uint8_t *const row = picture.data[0] + y * picture.linesize[0];
        // Each row starts at a random place in the table, far enough from its end for a whole row.
        const uint8_t *const added = noise.data() + random() % (noise.size() - picture.width);
        // The table holds 0 to 12, so a pixel changes by -6 to 6: 100 becomes 94 to 106. The
        // bounds are those of video range luma.
        for (int x = 0; x < picture.width; ++x)
            row[x] = uint8_t(std::clamp(row[x] + added[x] - 6, 16, 235));
    }
}

// Decodes packets and encodes their frames anew, repeating or dropping frames to get the camera's frame rate.
class Transcoder
{
public:
    Transcoder(const AVCodecParameters &input, AVRational timeBase, Quality quality, VideoCodec codec)
        : m_profile(profileOf(quality))
        , m_decoder(avcodec_alloc_context3(nullptr))
        , m_timeBase(timeBase)
        , m_scaled(makeFrame(quality))
        , m_encoder(quality, codec)
    {
        avcodec_parameters_to_context(m_decoder.get(), &input);
        avcodec_open2(m_decoder.get(), avcodec_find_decoder(input.codec_id), nullptr);
    }
    ~Transcoder() { sws_freeContext(m_scaler); }

    bool isFull() const { return m_frameCount >= maxSeconds * m_profile.framesPerSecond; }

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
        // No later picture ends the last one, so its own duration does, with at least one frame
        // for the whole clip. Without timestamps it gets one frame.
        if (m_hasPicture)
            encodeUntil(m_firstTime ? std::max<int64_t>(m_end, 1) : m_frameCount + 1);
        return m_encoder.finish();
    }

private:
    // Each picture is shown until the next one.
    void addFrame(const AVFrame &frame)
    {
        // A picture without a timestamp follows one frame after the previous one, and the first
        // gets number 0.
        int64_t number = m_frameCount + m_hasPicture;
        if (frame.best_effort_timestamp != AV_NOPTS_VALUE) {
            if (!m_firstTime)
                m_firstTime = frame.best_effort_timestamp;
            number = numberAt(frame.best_effort_timestamp);
            m_end = numberAt(frame.best_effort_timestamp + frame.pkt_duration);
        }
        // This must come before scaling, which overwrites the previous picture.
        if (m_hasPicture)
            encodeUntil(number);
        m_scaler =
            sws_getCachedContext(m_scaler, frame.width, frame.height, AVPixelFormat(frame.format), m_scaled->width,
                                 m_scaled->height, AV_PIX_FMT_YUV420P, SWS_BILINEAR, nullptr, nullptr, nullptr);
        // The encoder may still hold clones that share this buffer, and a writable frame gets a
        // buffer of its own. On failure the previous picture stays on show.
        if (!m_scaler || av_frame_make_writable(m_scaled.get()) < 0)
            return;
        sws_scale(m_scaler, frame.data, frame.linesize, 0, frame.height, m_scaled->data, m_scaled->linesize);
        m_hasPicture = true;
    }

    int64_t numberAt(int64_t time) const
    {
        // Rounding up gives the first output frame that is not earlier than the picture. From 25
        // to 15 frames per second, pictures at 40, 80 and 120 ms get the numbers 1, 2 and 2, so
        // the one at 80 ms is dropped. m_firstTime must be set.
        return av_rescale_q_rnd(time - *m_firstTime, m_timeBase, {1, m_profile.framesPerSecond}, AV_ROUND_UP);
    }

    void encodeUntil(int64_t number)
    {
        // Nothing is encoded if the number has already been reached, which drops the picture; a
        // larger gap repeats it.
        for (; m_frameCount < number && !isFull(); ++m_frameCount) {
            const Owned<AVFrame> frame(av_frame_clone(m_scaled.get()));
            if (!frame)
                throw std::bad_alloc();
            if (m_profile.hasNoise) {
                // The clone shares its pixels with m_scaled. Without a copy, noise would pile up
                // in a picture that is repeated.
                if (av_frame_make_writable(frame.get()) < 0)
                    throw std::bad_alloc();
                addNoise(*frame, int(m_frameCount));
            }
            m_encoder.add(*frame);
        }
    }

    const Profile &m_profile;
    Owned<AVCodecContext> m_decoder;
    AVRational m_timeBase;
    SwsContext *m_scaler = nullptr;
    Owned<AVFrame> m_scaled;
    VideoEncoder m_encoder;
    std::optional<int64_t> m_firstTime;
    bool m_hasPicture = false;
    int64_t m_frameCount = 0;
    int64_t m_end = 0; // of the last picture
};

} // namespace

std::optional<Clip> transcodeFile(const std::string &path, Quality quality, VideoCodec codec)
{
    AVFormatContext *file = nullptr;
    // The prefix keeps FFmpeg from taking a path with a colon for another protocol.
    if (avformat_open_input(&file, ("file:" + path).c_str(), nullptr, nullptr) < 0)
        return {};
    // Closes the file on each way out. It holds the address of the variable, which must therefore
    // be declared before it.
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

Clip transcode(const Clip &h264, Quality quality, VideoCodec codec)
{
    AVCodecParameters input{};
    // No extradata is given, so the decoder depends on parameter sets in the data of the frames.
    input.codec_type = AVMEDIA_TYPE_VIDEO;
    input.codec_id = AV_CODEC_ID_H264;
    // Frame times are in milliseconds, hence this time base.
    Transcoder transcoder(input, {1, 1000}, quality, codec);
    for (const Frame &frame : h264.frames) {
        const Owned<AVPacket> packet(av_packet_alloc());
        av_new_packet(packet.get(), int(frame.data.size()));
        frame.data.copy(reinterpret_cast<char *>(packet->data), frame.data.size());
        packet->pts = frame.time;
        packet->duration = frame.duration;
        transcoder.add(packet.get());
    }
    return transcoder.finish();
}

} // namespace footage
