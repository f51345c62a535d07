#pragma once

#include <PlatformDisplay/VideoWindow.h>

namespace vosk {

// The time that is written into the top left corner of a snapshot.
struct WaterMark
{
    int64_t time = 0; // ms since 1970
    std::string fontPath;

    bool applies() const { return time != 0 && !fontPath.empty(); }
};

// Writes the frame at this size. A failure leaves an existing file as it was.
bool SaveFrameToJpeg(const AVFrame &frame, const std::string &path, display::Size size, const WaterMark &waterMark);

} // namespace vosk
