#pragma once

#include <Footage/Export.h>

#include <sys/resource.h>

#include <cstdint>
#include <string>
#include <vector>

namespace footage {

// The number of video frames in a file as the ffmpeg program decodes it; -1 when that finds an error.
FOOTAGE_API int countVideoFrames(const std::string &file);

// The length of a file's longest track in milliseconds; -1 when it cannot be read.
FOOTAGE_API int durationOf(const std::string &file);

// The length that a file's header names, in milliseconds; -1 when there is no header. Some players read nothing else.
FOOTAGE_API int durationInHeaderOf(const std::string &file);

// When the key frames are shown and when the beeps that belong to them begin, in milliseconds from the file's start.
FOOTAGE_API std::vector<int> keyFrameTimesOf(const std::string &file);
FOOTAGE_API std::vector<int> beepTimesOf(const std::string &file);

// Whether the first frame of a 640x360 file shows the local time of `seconds` since 1970, as the muxer draws it.
constexpr char waterMarkFont[] = "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf";
FOOTAGE_API bool showsWaterMark(const std::string &file, std::int64_t seconds);

// Stands in for a full disk: while it exists, this process cannot write beyond `size` bytes of any file.
class FOOTAGE_API FileSizeLimit
{
public:
    explicit FileSizeLimit(std::size_t size);
    FileSizeLimit(const FileSizeLimit &) = delete;
    ~FileSizeLimit();

private:
    rlimit m_previous;
};

} // namespace footage
