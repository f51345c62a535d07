#pragma once

#include <Footage/Export.h>

#include <string>

namespace footage {

// The number of video frames in a file as the ffmpeg program decodes it; -1 when that finds an error.
FOOTAGE_API int countVideoFrames(const std::string &file);

} // namespace footage
