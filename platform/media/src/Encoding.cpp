/*
 * Turns one picture into a JPEG through libavcodec's MJPEG encoder, and drains the packets of an
 * encoder. encodeJpeg opens an encoder for the one frame, sends the frame and lets receivePackets
 * fetch the result; on failure it returns an empty string and names the step it reached.
 */
#include <PlatformMedia/Encoding.h>

namespace media {

constexpr int jpegQuantiser = 3; // 2 gives the best quality, 31 the smallest image

bool receivePackets(AVCodecContext &encoder, const PacketWriter &write)
{
    // One packet serves every round: avcodec_receive_packet drops its old content first, so
    // `write` must copy what it keeps.
    const Owned<AVPacket> packet(av_packet_alloc());
    int result = packet ? 0 : AVERROR(ENOMEM);
    while (result == 0) {
        result = avcodec_receive_packet(&encoder, packet.get());
        if (result == 0)
            write(*packet);
    }
    return result == AVERROR(EAGAIN) || result == AVERROR_EOF;
}

std::string encodeJpeg(AVFrame &frame, JpegStep *failedStep)
{
    std::string jpeg;
    const auto encode = [&] {
        const AVCodec *codec = avcodec_find_encoder(AV_CODEC_ID_MJPEG);
        if (!codec)
            return JpegStep::FindEncoder;
        const Owned<AVCodecContext> encoder = makeContext(codec);
        if (!encoder)
            return JpegStep::CreateContext;
        encoder->width = frame.width;
        encoder->height = frame.height;
        encoder->pix_fmt = AV_PIX_FMT_YUVJ420P;
        encoder->time_base = {1, 25};
        encoder->flags |= AV_CODEC_FLAG_QSCALE;
        // With the QSCALE flag the quality is fixed; FF_QP2LAMBDA is 118, so both fields become
        // 354.
        frame.quality = encoder->global_quality = jpegQuantiser * FF_QP2LAMBDA;
        if (avcodec_open2(encoder.get(), codec, nullptr) < 0)
            return JpegStep::OpenEncoder;
        if (avcodec_send_frame(encoder.get(), &frame) < 0)
            return JpegStep::SendFrame;
        receivePackets(*encoder, [&](AVPacket &packet) { jpeg.assign(packet.data, packet.data + packet.size); });
        return JpegStep::ReceivePacket;
    };
    const JpegStep lastStep = encode();
    if (failedStep && jpeg.empty())
        *failedStep = lastStep;
    return jpeg;
}

} // namespace media
