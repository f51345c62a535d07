#pragma once

#include <PlatformMedia/Ffmpeg.h>

namespace media {

// Has FFmpeg write an MP4 file in fragments. It can be played, but for its last seconds, even if it is never finished.
// Files of other formats are written as always.
class PLATFORMMEDIA_API Fragments
{
public:
    // Before the header is written. The file must outlive all calls of add().
    explicit Fragments(AVFormatContext &file);

    // Before each packet, whose times count from the file's beginning.
    void add(const AVPacket &packet);

private:
    AVFormatContext &m_file;
    int64_t m_length = 0; // in microseconds
};

} // namespace media
