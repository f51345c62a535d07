#pragma once

#include <PlatformMedia/Ffmpeg.h>

#include <string>

struct AVFilterContext;

namespace media {

// An FFmpeg filter graph that gives one frame of the same pixel format for each frame, such as "drawtext".
class PLATFORMMEDIA_API VideoFilter
{
public:
    enum Step { CreateSource, CreateSink, SetPixelFormat, Configure };

    // 0 or FFmpeg's error; `failedStep` then says where it arose.
    int init(const std::string &description, int width, int height, AVPixelFormat format, AVRational timeBase);
    Step failedStep() const { return m_step; }

    // Replaces the frame by the filtered one. 0 or FFmpeg's error.
    int apply(AVFrame &frame);

    // For a value that stands between single quotes in a description, such as a font's path.
    static std::string escape(const std::string &value);

private:
    Owned<AVFilterGraph> m_graph;
    AVFilterContext *m_source = nullptr;
    AVFilterContext *m_sink = nullptr;
    Step m_step = CreateSource;
};

} // namespace media
