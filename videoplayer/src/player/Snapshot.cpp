/*
 * Encodes the frame in memory first, and touches the target file only when all steps before have
 * succeeded.
 */
#include "Snapshot.h"

#include <PlatformMedia/Encoding.h>
#include <PlatformOs/Folders.h>

extern "C" {
#include <libavformat/avformat.h>
}

bool EncodeYUVToPicture(const std::string &path, const AVFrame &frame, display::Size size)
{
    // Goes by the extension alone: "a.png" gives a codec other than MJPEG.
    const AVCodecID codec =
        av_guess_codec(av_guess_format("image2", nullptr, nullptr), nullptr, path.c_str(), nullptr, AVMEDIA_TYPE_VIDEO);
    const auto image = media::convertForJpeg(frame, size.width, size.height);
    if (codec != AV_CODEC_ID_MJPEG || !image)
        return false;
    const std::string jpeg = media::encodeJpeg(*image);
    return !jpeg.empty() && os::replaceFile(path, jpeg);
}
