/*
 * Turns a decoded picture into a JPEG in memory and only then replaces the file, so a failed
 * encoding does not touch the disk.
 */
#include "Snapshot.h"

#include <Onnery/Trace.h>
#include <PlatformMedia/Encoding.h>
#include <PlatformOs/Folders.h>

namespace playcore {

void SaveJpg(const AVFrame &picture, const std::string &path)
{
    const media::Owned<AVFrame> image = media::convertForJpeg(picture, picture.width, picture.height);
    // When the conversion gives no image, encodeJpeg() is not called and this initial value picks
    // the message, so that case is traced as a failed avcodec_send_frame.
    media::JpegStep failedStep = media::JpegStep::SendFrame;
    const std::string jpeg = image ? media::encodeJpeg(*image, &failedStep) : "";
    if (!jpeg.empty()) {
        if (!os::replaceFile(path, jpeg))
            WJ2TraceI("Couldn't open output file.");
        return;
    }
    switch (failedStep) {
    case media::JpegStep::FindEncoder:
        WJ2TraceI("Could not find encoder");
        break;
    case media::JpegStep::CreateContext:
        WJ2TraceI("Could not allocate video codec context");
        break;
    case media::JpegStep::OpenEncoder:
        WJ2TraceI("Could not open codec.");
        break;
    case media::JpegStep::SendFrame:
        WJ2TraceI("Could not avcodec_send_frame.");
        break;
    case media::JpegStep::ReceivePacket:
        WJ2TraceI("Could not avcodec_receive_packet");
        break;
    }
}

} // namespace playcore
