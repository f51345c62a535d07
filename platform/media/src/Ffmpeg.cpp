/*
 * Wraps FFmpeg's C objects and the conversions between pictures. Owned pointers call
 * FfmpegDeleter, the lookups translate between codec codes and FFmpeg's ids, and makeContext and
 * findStreamInfo put the same limit on picture sizes. Scaling goes through convert, which
 * convertFrame calls with an unchanged colour matrix and convertForJpeg with BT.601 as the target;
 * rotateFrame first gets a YUV 4:2:0 copy from convertFrame and then moves its pixels. Functions
 * that make an object return an empty pointer on failure.
 */
#include <PlatformMedia/Ffmpeg.h>

#include <PlatformMedia/Sample.h>

extern "C" {
#include <libavcodec/bsf.h>
#include <libavfilter/avfilter.h>
#include <libavformat/avformat.h>
#include <libavutil/opt.h>
#include <libswresample/swresample.h>
#include <libswscale/swscale.h>
}

#include <algorithm>
#include <cmath>
#include <mutex>
#include <string>
#include <vector>

namespace media {
namespace {

constexpr std::pair<uint32_t, AVCodecID> codecs[] = {{H264, AV_CODEC_ID_H264},       {Hevc, AV_CODEC_ID_HEVC},
                                                     {Aac, AV_CODEC_ID_AAC},         {G711A, AV_CODEC_ID_PCM_ALAW},
                                                     {G711U, AV_CODEC_ID_PCM_MULAW}, {G726, AV_CODEC_ID_ADPCM_G726},
                                                     {Opus, AV_CODEC_ID_OPUS},       {Pcm, AV_CODEC_ID_PCM_S16LE}};

// The YUVJ formats differ from their partners in the range of values alone. libswscale takes the
// range as a setting of its own, so setFormat passes the plain format and a flag.
constexpr std::pair<AVPixelFormat, AVPixelFormat> fullRangeFormats[] = {{AV_PIX_FMT_YUVJ420P, AV_PIX_FMT_YUV420P},
                                                                        {AV_PIX_FMT_YUVJ422P, AV_PIX_FMT_YUV422P},
                                                                        {AV_PIX_FMT_YUVJ444P, AV_PIX_FMT_YUV444P}};

bool isFullRange(AVPixelFormat format)
{
    return withoutRange(format) != format;
}

// `side` is "src" or "dst".
void setFormat(SwsContext &scaler, const std::string &side, AVPixelFormat format, int width, int height)
{
    av_opt_set_int(&scaler, (side + "_range").c_str(), isFullRange(format), 0);
    av_opt_set_int(&scaler, (side + "_format").c_str(), withoutRange(format), 0);
    av_opt_set_int(&scaler, (side + "w").c_str(), width, 0);
    av_opt_set_int(&scaler, (side + "h").c_str(), height, 0);
}

// Between YUV formats the matrix stays as it is unless `newMatrix` is another one.
Owned<AVFrame> convert(const AVFrame &frame, AVPixelFormat format, int width, int height, int matrix, int newMatrix)
{
    Owned<AVFrame> result = makeVideoFrame(format, width, height);
    if (!result || !frame.data[0])
        return {};
    const Owned<SwsContext> scaler(sws_alloc_context());
    if (!scaler)
        return {};
    const auto oldFormat = AVPixelFormat(frame.format);
    setFormat(*scaler, "src", oldFormat, frame.width, frame.height);
    setFormat(*scaler, "dst", format, width, height);
    av_opt_set_int(scaler.get(), "sws_flags", SWS_AREA, 0);
    if (sws_init_context(scaler.get(), nullptr, nullptr) < 0)
        return {};
    // Brightness 0, and 1 << 16 for contrast and saturation, which is 1.0 in 16.16 fixed point,
    // leave the picture as it is. The call needs the initialised context.
    if (matrix != newMatrix)
        sws_setColorspaceDetails(scaler.get(), sws_getCoefficients(matrix), isFullRange(oldFormat),
                                 sws_getCoefficients(newMatrix), isFullRange(format), 0, 1 << 16, 1 << 16);
    if (sws_scale(scaler.get(), frame.data, frame.linesize, 0, frame.height, result->data, result->linesize) < 0)
        return {};
    result->pts = frame.pts;
    return result;
}

// The largest picture of H.264 and H.265 at level 6. Some hundred bytes can claim a larger one, and each decoder keeps
// up to 17 of them.
constexpr int maxVideoPixels = 35651584;

} // namespace

// FFmpeg's free functions take the address of a pointer and null it; here that is the parameter, a
// copy of what the owner held.
void FfmpegDeleter::operator()(AVBSFContext *filter) const
{
    av_bsf_free(&filter);
}
void FfmpegDeleter::operator()(AVCodecContext *context) const
{
    avcodec_free_context(&context);
}
void FfmpegDeleter::operator()(AVCodecParameters *parameters) const
{
    avcodec_parameters_free(&parameters);
}
void FfmpegDeleter::operator()(AVFilterGraph *graph) const
{
    avfilter_graph_free(&graph);
}
void FfmpegDeleter::operator()(AVFrame *frame) const
{
    av_frame_free(&frame);
}
void FfmpegDeleter::operator()(AVPacket *packet) const
{
    av_packet_free(&packet);
}
void FfmpegDeleter::operator()(SwrContext *resampler) const
{
    swr_free(&resampler);
}
void FfmpegDeleter::operator()(SwsContext *scaler) const
{
    sws_freeContext(scaler);
}

AVCodecID toCodecId(uint32_t code)
{
    for (const auto &codec : codecs) {
        if (codec.first == code)
            return codec.second;
    }
    return AV_CODEC_ID_NONE;
}

uint32_t toCodecCode(AVCodecID id)
{
    for (const auto &codec : codecs) {
        if (codec.second == id)
            return codec.first;
    }
    return NoCodec;
}

Owned<AVCodecContext> makeContext(const AVCodec *codec)
{
    Owned<AVCodecContext> context(avcodec_alloc_context3(codec));
    if (context) {
        context->thread_count = 1; // a wall has 64 decoders, and frame threads delay the output
        // The offset is added to the level of the decoder's messages: an error of 16 becomes 56,
        // which is shown at trace level only.
        context->log_level_offset = AV_LOG_VERBOSE;
        // 17 pictures of this size at 1.5 bytes a pixel already take some 909 MB.
        context->max_pixels = maxVideoPixels;
    }
    return context;
}

// avformat_find_stream_info opens decoders of its own, which makeContext does not reach, so the
// limit travels as an option. It wants one dictionary per stream, and what is left in them must be
// freed afterwards.
int findStreamInfo(AVFormatContext *file)
{
    std::vector<AVDictionary *> options(file->nb_streams);
    for (AVDictionary *&each : options)
        av_dict_set_int(&each, "max_pixels", maxVideoPixels, 0);
    const int result = avformat_find_stream_info(file, options.data());
    for (AVDictionary *&each : options)
        av_dict_free(&each);
    return result;
}

// The log level holds for the whole process. min keeps a level that is already quieter, and
// call_once leaves alone one that is set later.
void keepUrlsOutOfLog()
{
    static std::once_flag once;
    std::call_once(once, [] { av_log_set_level(std::min(av_log_get_level(), AV_LOG_FATAL)); });
}

Owned<AVPacket> makePacket(const uint8_t *data, size_t size)
{
    Owned<AVPacket> packet(av_packet_alloc());
    // The size is checked before the cast to int. av_new_packet adds the zeroed padding that
    // FFmpeg's bit readers need behind the data.
    if (!packet || size > INT32_MAX || av_new_packet(packet.get(), int(size)) < 0)
        return {};
    std::copy_n(data, size, packet->data);
    return packet;
}

bool setExtradata(AVCodecParameters &parameters, const uint8_t *data, size_t size)
{
    av_freep(&parameters.extradata);
    parameters.extradata = static_cast<uint8_t *>(av_mallocz(size + AV_INPUT_BUFFER_PADDING_SIZE));
    parameters.extradata_size = parameters.extradata ? int(size) : 0;
    std::copy_n(data, parameters.extradata_size, parameters.extradata);
    return parameters.extradata;
}

Owned<AVFrame> makeVideoFrame(AVPixelFormat format, int width, int height)
{
    Owned<AVFrame> frame(av_frame_alloc());
    if (!frame)
        return {};
    frame->format = format;
    frame->width = width + 16; // libswscale writes past the end of a row
    frame->height = height;
    // The width is checked by itself because the 16 extra pixels would hide a bad one: -5 would
    // become 11.
    if (width <= 0 || av_frame_get_buffer(frame.get(), 0) < 0)
        return {};
    frame->width = width;
    return frame;
}

Owned<AVFrame> convertFrame(const AVFrame &frame, AVPixelFormat format, int width, int height)
{
    return convert(frame, format, width, height, SWS_CS_DEFAULT, SWS_CS_DEFAULT);
}

Owned<AVFrame> convertForJpeg(const AVFrame &frame, int width, int height)
{
    // When it changes the matrix, libswscale leaves the last column of an odd width without colour.
    const int evenWidth = (width + 1) & ~1;
    // An odd width of 641 is scaled to 642, and the frame is then declared 641 wide; its rows keep
    // the spare column.
    Owned<AVFrame> result = convert(frame, AV_PIX_FMT_YUVJ420P, evenWidth, height, matrixOf(frame), SWS_CS_ITU601);
    if (result)
        result->width = width;
    return result;
}

AVPixelFormat withoutRange(AVPixelFormat format)
{
    for (const auto &[fullRange, plain] : fullRangeFormats) {
        if (format == fullRange)
            return plain;
    }
    return format;
}

// AVColorSpace and the SWS_CS constants share their numbers, 1 for BT.709 for instance, so either
// can go to sws_getCoefficients.
int matrixOf(const AVFrame &frame)
{
    if (frame.colorspace != AVCOL_SPC_UNSPECIFIED)
        return frame.colorspace;
    return frame.height >= 720 ? SWS_CS_ITU709 : SWS_CS_ITU601;
}

int shownWidthOf(const AVFrame &frame)
{
    const double ratio = av_q2d(frame.sample_aspect_ratio); // 0/1 when the stream names none
    // A width of 720 at 16:11 is shown as 1047. A ratio outside 1/4 to 4, the unset 0 included,
    // leaves the width as it is.
    const bool isPlausible = ratio >= 0.25 && ratio <= 4;
    return isPlausible ? int(std::lround(frame.width * ratio)) : frame.width;
}

Owned<AVFrame> rotateFrame(const AVFrame &frame, int degrees)
{
    // Other angles, 0 among them, give a new reference to the frame instead of a converted
    // picture.
    if (degrees != 90 && degrees != 180 && degrees != 270)
        return Owned<AVFrame>(av_frame_clone(&frame));
    // Even sides let the two colour planes be exactly half as wide and high.
    const int width = frame.width & ~1, height = frame.height & ~1;
    const bool swapsSides = degrees != 180;
    const Owned<AVFrame> upright = convertFrame(frame, AV_PIX_FMT_YUV420P, width, height);
    Owned<AVFrame> rotated =
        makeVideoFrame(AV_PIX_FMT_YUV420P, swapsSides ? height : width, swapsSides ? width : height);
    if (!upright || !rotated)
        return {};
    // 960x540 counts as BT.601 when the stream names no matrix, but turned by 90 degrees its
    // height of 960 would mean BT.709.
    rotated->colorspace = AVColorSpace(matrixOf(frame)); // its height would suggest another one
    for (int plane = 0; plane < 3; ++plane) {
        const int columns = plane ? width / 2 : width, rows = plane ? height / 2 : height;
        for (int y = 0; y < rows; ++y) {
            for (int x = 0; x < columns; ++x) {
                // The turn is clockwise: with 4 columns and 2 rows, 90 degrees take the top left
                // pixel to x = 1, y = 0, the top right corner.
                const int newX = degrees == 90 ? rows - 1 - y : degrees == 180 ? columns - 1 - x : y;
                const int newY = degrees == 90 ? x : degrees == 180 ? rows - 1 - y : columns - 1 - x;
                rotated->data[plane][newY * rotated->linesize[plane] + newX] =
                    upright->data[plane][y * upright->linesize[plane] + x];
            }
        }
    }
    return rotated;
}

} // namespace media
