#pragma once

#include <PlatformMedia/Ffmpeg.h>

#include <string>

namespace media {

// Has FFmpeg write an MP4 file in fragments. It can be played, but for its last seconds, even if it is never finished.
// Files of other formats are written as always.
class PLATFORMMEDIA_API Fragments
{
public:
    // Before the header is written. The file must outlive all calls of add().
    Fragments(AVFormatContext &file, std::string path);

    // Before each packet, whose times count from the file's beginning.
    void add(const AVPacket &packet);

    // Once the file is closed. Puts its length into the header, where players look for it.
    void finish() const;

private:
    AVFormatContext &m_file;
    const std::string m_path;
    int64_t m_length = 0; // in microseconds
};

} // namespace media
