#include "Snapshot.h"

#include <PlatformMedia/Ffmpeg.h>
#include <PlatformOs/Folders.h>

extern "C" {
#include <libavformat/avformat.h>
}

namespace {

constexpr int quantiser = 3;

} // namespace

bool EncodeYUVToPicture(const std::string &path, const AVFrame &frame, display::Size size)
{
    const AVCodecID id =
        av_guess_codec(av_guess_format("image2", nullptr, nullptr), nullptr, path.c_str(), nullptr, AVMEDIA_TYPE_VIDEO);
    const AVCodec *codec = avcodec_find_encoder(id);
    const auto encoder = codec ? media::makeContext(codec) : nullptr;
    const auto image = media::convertFrame(frame, AV_PIX_FMT_YUVJ420P, size.width, size.height);
    const media::Owned<AVPacket> packet(av_packet_alloc());
    if (!encoder || !image || !packet)
        return false;

    encoder->pix_fmt = AV_PIX_FMT_YUVJ420P;
    encoder->width = size.width;
    encoder->height = size.height;
    encoder->time_base = {1, 25};
    encoder->flags |= AV_CODEC_FLAG_QSCALE;
    image->quality = encoder->global_quality = quantiser * FF_QP2LAMBDA;
    return avcodec_open2(encoder.get(), codec, nullptr) == 0 && avcodec_send_frame(encoder.get(), image.get()) == 0 &&
           avcodec_receive_packet(encoder.get(), packet.get()) == 0 &&
           os::replaceFile(path, std::string(packet->data, packet->data + packet->size));
}
