#pragma once

#include <PlatformMedia/Export.h>

extern "C" {
#include <libavcodec/avcodec.h>
}

#include <memory>

struct AVBSFContext;
struct AVFilterGraph;
struct AVFormatContext;
struct SwrContext;
struct SwsContext;

// Ownership of FFmpeg's objects, and the steps that all of its users need.
namespace media {

struct PLATFORMMEDIA_API FfmpegDeleter
{
    void operator()(AVBSFContext *filter) const;
    void operator()(AVCodecContext *context) const;
    void operator()(AVCodecParameters *parameters) const;
    void operator()(AVFilterGraph *graph) const;
    void operator()(AVFrame *frame) const;
    void operator()(AVPacket *packet) const;
    void operator()(SwrContext *resampler) const;
    void operator()(SwsContext *scaler) const;
};

template <typename Type>
using Owned = std::unique_ptr<Type, FfmpegDeleter>;

// Between four-character codec codes (see Sample.h) and FFmpeg's ids. Unknown ones give AV_CODEC_ID_NONE and NoCodec.
PLATFORMMEDIA_API AVCodecID toCodecId(uint32_t code);
PLATFORMMEDIA_API uint32_t toCodecCode(AVCodecID id);

// A context for one thread that keeps its complaints about damaged data off standard error, and refuses larger pictures
// than any camera sends.
PLATFORMMEDIA_API Owned<AVCodecContext> makeContext(const AVCodec *codec);

// FFmpeg's avformat_find_stream_info with the same limit, since it decodes frames.
PLATFORMMEDIA_API int findStreamInfo(AVFormatContext *file);

// For whoever opens URLs: FFmpeg's messages contain them, and with them tokens. It affects the whole process.
PLATFORMMEDIA_API void keepUrlsOutOfLog();

// These copy the bytes and add the padding that decoders read into.
PLATFORMMEDIA_API Owned<AVPacket> makePacket(const uint8_t *data, size_t size);
PLATFORMMEDIA_API bool setExtradata(AVCodecParameters &parameters, const uint8_t *data, size_t size);

// Null when memory is short or the conversion is not possible.
PLATFORMMEDIA_API Owned<AVFrame> makeVideoFrame(AVPixelFormat format, int width, int height);
PLATFORMMEDIA_API Owned<AVFrame> convertFrame(const AVFrame &frame, AVPixelFormat format, int width, int height);

// For JPEG files, which always have the full range and the matrix of BT.601. The format is AV_PIX_FMT_YUVJ420P.
PLATFORMMEDIA_API Owned<AVFrame> convertForJpeg(const AVFrame &frame, int width, int height);

// The same format without FFmpeg's mark for the full range. Given a format with the mark, libswscale writes a warning
// and makes a new context for each frame.
PLATFORMMEDIA_API AVPixelFormat withoutRange(AVPixelFormat format);

// The matrix between YUV and RGB, for sws_getCoefficients. Cameras that name none follow the usage for their size.
PLATFORMMEDIA_API int matrixOf(const AVFrame &frame);

// How wide the frame is to be shown at its height. The pixels of analogue cameras are not square.
PLATFORMMEDIA_API int shownWidthOf(const AVFrame &frame);

// Clockwise. For 90, 180 and 270 degrees the result is YUV 4:2:0, for all others a reference to the same pixels.
PLATFORMMEDIA_API Owned<AVFrame> rotateFrame(const AVFrame &frame, int degrees);

} // namespace media
