#pragma once

#include <Footage/Footage.h>

#include <optional>

namespace footage {

// The first half minute of a video file. Nothing when it has no frame that can be decoded.
std::optional<Clip> transcodeFile(const std::string &path, Quality quality, VideoCodec codec);

Clip transcode(const Clip &h264, Quality quality, VideoCodec codec);

} // namespace footage
