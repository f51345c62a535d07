#pragma once

#include <Footage/Footage.h>

#include <optional>

// The files in which make-footage leaves its clips for the library.
namespace footage {

const char *nameOf(Scene scene);
std::string fileName(Scene scene, Quality quality, VideoCodec codec);
std::string fileName(AudioCodec codec);
std::string stillFileName(Scene scene);

bool saveClip(const Clip &clip, const std::string &path);
std::optional<Clip> loadClip(const std::string &path);

} // namespace footage
