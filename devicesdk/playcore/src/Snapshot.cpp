#include "Snapshot.h"

#include <PlatformMedia/Encoding.h>
#include <PlatformOs/Folders.h>

#include <cstdio>

namespace playcore {

void SaveJpg(const AVFrame &picture, const std::string &path)
{
    const media::Owned<AVFrame> image = media::convertForJpeg(picture, picture.width, picture.height);
    media::JpegStep failedStep = media::JpegStep::SendFrame;
    const std::string jpeg = image ? media::encodeJpeg(*image, &failedStep) : "";
    if (!jpeg.empty()) {
        if (!os::replaceFile(path, jpeg))
            std::puts("Couldn't open output file.");
        return;
    }
    switch (failedStep) {
    case media::JpegStep::FindEncoder:
        std::puts("Could not find encoder");
        break;
    case media::JpegStep::CreateContext:
        std::fputs("Could not allocate video codec context\n", stderr);
        break;
    case media::JpegStep::OpenEncoder:
        std::puts("Could not open codec.");
        break;
    case media::JpegStep::SendFrame:
        std::puts("Could not avcodec_send_frame.");
        break;
    case media::JpegStep::ReceivePacket:
        std::puts("Could not avcodec_receive_packet");
        break;
    }
}

} // namespace playcore
