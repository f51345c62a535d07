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

    // Describes a watermark: white text in the upper left corner. FFmpeg expands the text, which is not escaped.
    static std::string watermark(const std::string &text, const std::string &fontPath, int imageHeight);

private:
    Owned<AVFilterGraph> m_graph;
    AVFilterContext *m_source = nullptr;
    AVFilterContext *m_sink = nullptr;
    Step m_step = CreateSource;
};

} // namespace media
