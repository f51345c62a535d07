#include "Recorder.h"

#include <Onnery/Trace.h>
#include <PlatformMedia/Encoding.h>

extern "C" {
#include <libavformat/avformat.h>
#include <libavutil/opt.h>
}

#include <cstdio>
#include <filesystem>

namespace playcore {
namespace {

constexpr AVRational milliseconds{1, 1000};

// Larger steps come from a camera that has set its clock.
constexpr uint64_t longestStep = 3600'000;

} // namespace

Recorder::~Recorder()
{
    if (!m_file) {
        WJ2TraceI("No picture could be recorded to '%s'", m_path.c_str());
        return;
    }
    encode(nullptr);
    // The file's own error counts too: a full disk shows when the buffer is written.
    const bool isComplete = av_write_trailer(m_file) == 0 && m_file->pb->error == 0;
    if (avio_closep(&m_file->pb) < 0 || !isComplete)
        WJ2TraceI("Could not finish the recording '%s'", m_path.c_str());
    discard();
}

void Recorder::add(const AVFrame &picture)
{
    if (!m_file && !open(picture)) {
        discard();
        return;
    }
    const int width = m_encoder->width, height = m_encoder->height;
    const media::Owned<AVFrame> input(picture.width == width && picture.height == height
                                          ? av_frame_clone(&picture)
                                          : media::convertFrame(picture, m_encoder->pix_fmt, width, height).release());
    if (!input)
        return;
    input->pts = advanceTo(picture.pts);
    input->pict_type = AV_PICTURE_TYPE_NONE; // the encoder decides
    encode(input.get());
}

bool Recorder::open(const AVFrame &picture)
{
    const std::string url = "file:" + m_path; // a colon in the path must not choose a protocol
    if (avformat_alloc_output_context2(&m_file, nullptr, "mp4", url.c_str()) < 0)
        return false;
    const AVCodec *codec = avcodec_find_encoder(AV_CODEC_ID_H264);
    m_encoder = codec ? media::makeContext(codec) : nullptr;
    if (!m_encoder)
        return false;
    m_encoder->width = picture.width & ~1;
    m_encoder->height = picture.height & ~1;
    m_encoder->pix_fmt = AV_PIX_FMT_YUV420P;
    m_encoder->time_base = milliseconds;
    m_encoder->framerate = {25, 1}; // else the profile's level is that of 1000 pictures a second
    m_encoder->gop_size = 12;
    m_encoder->flags |= AV_CODEC_FLAG_GLOBAL_HEADER;
    // Each picture must be encoded before the camera sends the next.
    av_opt_set(m_encoder->priv_data, "preset", "veryfast", 0);
    av_opt_set(m_encoder->priv_data, "tune", "zerolatency", 0);
    if (avcodec_open2(m_encoder.get(), codec, nullptr) < 0)
        return false;

    std::error_code ignored;
    const bool isNew = !std::filesystem::exists(m_path, ignored);
    AVStream *stream = avformat_new_stream(m_file, nullptr);
    if (!stream || avcodec_parameters_from_context(stream->codecpar, m_encoder.get()) < 0 ||
        avio_open(&m_file->pb, url.c_str(), AVIO_FLAG_WRITE) < 0)
        return false;
    if (avformat_write_header(m_file, nullptr) < 0) {
        if (isNew) // else it may be a device
            std::remove(m_path.c_str());
        return false;
    }
    return true;
}

void Recorder::discard()
{
    if (m_file)
        avio_closep(&m_file->pb);
    avformat_free_context(m_file);
    m_file = nullptr;
    m_encoder.reset();
}

// Returns the position of a picture with this time. It always lies behind that of the picture before.
int64_t Recorder::advanceTo(int64_t time)
{
    const uint64_t step = uint64_t(time) - uint64_t(m_lastTime);
    m_position += m_position >= 0 && step > 0 && step <= longestStep ? int64_t(step) : 1;
    m_lastTime = time;
    return m_position;
}

// Without a picture it writes what the encoder still holds.
void Recorder::encode(const AVFrame *picture)
{
    if (avcodec_send_frame(m_encoder.get(), picture) < 0)
        return;
    media::receivePackets(*m_encoder, [this](AVPacket &packet) {
        packet.duration = 40; // counts only for the last picture, which players would otherwise drop
        av_packet_rescale_ts(&packet, milliseconds, m_file->streams[0]->time_base);
        av_interleaved_write_frame(m_file, &packet);
    });
}

} // namespace playcore
