#pragma once

#include <PlatformMedia/Ffmpeg.h>

#include <string>

namespace playcore {

// Writes the picture as a JPEG file. A failure is printed and leaves an existing file as it was.
void SaveJpg(const AVFrame &picture, const std::string &path);

} // namespace playcore
