#pragma once

#include <PlatformMedia/Ffmpeg.h>

#include <string>

struct AVFormatContext;

namespace playcore {

// Encodes pictures into an MP4 file. Not thread-safe.
class Recorder
{
public:
    explicit Recorder(std::string path) : m_path(std::move(path)) {}
    Recorder(const Recorder &) = delete;
    ~Recorder(); // finishes the file

    // The first picture creates the file and decides its size; later ones are scaled to it. A picture that cannot be
    // recorded is left out.
    void add(const AVFrame &picture);

private:
    bool open(const AVFrame &picture);
    void discard();
    int64_t advanceTo(int64_t time);
    void encode(const AVFrame *picture);

    const std::string m_path;
    media::Owned<AVCodecContext> m_encoder;
    AVFormatContext *m_file = nullptr; // null until a picture could be recorded
    int64_t m_lastTime = 0;            // of the camera
    int64_t m_position = -1;           // of the last picture in the file; both in ms
};

} // namespace playcore
