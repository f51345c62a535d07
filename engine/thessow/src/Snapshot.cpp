/*
 * Turns a frame into a JPEG file by way of a converted copy, so the caller's frame is not changed.
 * The time is drawn into the copy, which is then encoded in memory, and the file is replaced last.
 */
#include "Snapshot.h"

#include <Ardley/VoskLog.h>
#include <PlatformMedia/Encoding.h>
#include <PlatformMedia/VideoFilter.h>
#include <PlatformOs/Folders.h>
#include <PlatformOs/LocalTime.h>

namespace vosk {
namespace {

constexpr AVPixelFormat jpegFormat = AV_PIX_FMT_YUVJ420P;
constexpr AVRational timeBase{1, 25};

std::string describe(const WaterMark &waterMark, int height)
{
    // Colons separate the options in a filter description, so those of the time are escaped.
    const std::string time = os::localTimeText("%Y-%m-%d %H\\:%M\\:%S", waterMark.time / 1000);
    return media::VideoFilter::watermark(time, waterMark.fontPath, height);
}

// A watermark that cannot be drawn leaves the frame unchanged.
void filterData(AVFrame &frame, const WaterMark &waterMark)
{
    // Indexed by failedStep, so the order must match its values. Configure has no text here and is
    // excluded before the lookup.
    static const char *const failures[] = {"Cannot create buffer source", "Cannot create buffer sink",
                                           "Cannot set output pixel format"};
    const std::string description = describe(waterMark, frame.height);
    media::VideoFilter filter;
    if (filter.init(description, frame.width, frame.height, jpegFormat, timeBase) < 0) {
        if (filter.failedStep() != media::VideoFilter::Configure)
            VOSK_TRACE("filterData init: %s\n", failures[filter.failedStep()]);
        VOSK_TRACE("filterData init error filtersDescr: %s \r\n", description.c_str());
    } else if (const int error = filter.apply(frame)) {
        VOSK_TRACE("filterData textFilter.filter error errorCode: %d \r\n", error);
    }
}

} // namespace

bool SaveFrameToJpeg(const AVFrame &frame, const std::string &path, display::Size size, const WaterMark &waterMark)
{
    const media::Owned<AVFrame> image = media::convertForJpeg(frame, size.width, size.height);
    if (!image)
        return false;
    // The copy goes through the filter as a stream of one frame, which starts at 0.
    image->pts = 0;
    if (waterMark.applies())
        filterData(*image, waterMark);
    const std::string jpeg = media::encodeJpeg(*image);
    // An empty string means that encoding failed; the file is then not touched.
    return !jpeg.empty() && os::replaceFile(path, jpeg);
}

} // namespace vosk
