/*
 * Runs single frames through an FFmpeg filter graph that a string describes. init() builds the
 * graph between a source and a sink and must succeed before apply(), which pushes one frame in,
 * pulls one out and puts it in place of the caller's. m_step holds the stage that init() has
 * reached, so after a failure it tells where the error code came from. watermark() only composes a
 * description in the syntax that init() takes.
 */
#include <PlatformMedia/VideoFilter.h>

extern "C" {
#include <libavfilter/buffersink.h>
#include <libavfilter/buffersrc.h>
#include <libavutil/opt.h>
}

namespace media {
namespace {

AVFilterInOut *makeEnd(const char *name, AVFilterContext *filter)
{
    AVFilterInOut *end = avfilter_inout_alloc();
    if (end) {
        // avfilter_inout_free() frees the name too, so it has to be a copy from FFmpeg's
        // allocator.
        end->name = av_strdup(name);
        end->filter_ctx = filter;
    }
    return end;
}

// For a value that stands between single quotes in a description.
std::string escape(const std::string &value)
{
    std::string escaped;
    for (const char character : value) {
        // The value is parsed twice, first by the graph's parser and then by that of the filter's
        // options. So it's becomes it\'\''s here, it\'s after the first pass and it's after the
        // second.
        if (character == ':' || character == '\\' || character == '\'')
            escaped += '\\';
        // A quote has to leave the quoted string, or the rest of the value would be read as further filters.
        escaped += character == '\'' ? std::string("'\\''") : std::string(1, character);
    }
    return escaped;
}

} // namespace

int VideoFilter::init(const std::string &description, int width, int height, AVPixelFormat format, AVRational timeBase)
{
    m_step = CreateSource;
    // The graph owns its filters: m_source and m_sink of an earlier init() are invalid from here
    // on.
    m_graph.reset(avfilter_graph_alloc());
    if (!m_graph)
        return AVERROR(ENOMEM);
    m_graph->nb_threads = 1;

    char arguments[128];
    snprintf(arguments, sizeof arguments, "video_size=%dx%d:pix_fmt=%d:time_base=%d/%d:pixel_aspect=%d/%d", width,
             height, format, timeBase.num, timeBase.den, 1, 1);
    int result = avfilter_graph_create_filter(&m_source, avfilter_get_by_name("buffer"), "in", arguments, nullptr,
                                              m_graph.get());
    if (result < 0)
        return result;

    m_step = CreateSink;
    result = avfilter_graph_create_filter(&m_sink, avfilter_get_by_name("buffersink"), "out", nullptr, nullptr,
                                          m_graph.get());
    if (result < 0)
        return result;

    m_step = SetPixelFormat;
    // A list with one entry. The graph has to end in the format it began with, and FFmpeg inserts
    // a conversion where a filter changes it.
    result = av_opt_set_bin(m_sink, "pix_fmts", reinterpret_cast<const uint8_t *>(&format), sizeof format,
                            AV_OPT_SEARCH_CHILDREN);
    if (result < 0)
        return result;

    m_step = Configure;
    // Seen from the description, the names are reversed: its input "in" is fed by the source's
    // open output, and its "out" leads to the sink's open input.
    AVFilterInOut *outputs = makeEnd("in", m_source), *inputs = makeEnd("out", m_sink);
    result = avfilter_graph_parse_ptr(m_graph.get(), description.c_str(), &inputs, &outputs, nullptr);
    // The parser leaves here the ends it has not connected, so both lists are freed after success
    // and failure alike.
    avfilter_inout_free(&inputs);
    avfilter_inout_free(&outputs);
    return result < 0 ? result : avfilter_graph_config(m_graph.get(), nullptr);
}

int VideoFilter::apply(AVFrame &frame)
{
    const Owned<AVFrame> filtered(av_frame_alloc());
    // The source takes a reference of its own, so the caller's frame is still intact if a later
    // step fails.
    int result =
        filtered ? av_buffersrc_add_frame_flags(m_source, &frame, AV_BUFFERSRC_FLAG_KEEP_REF) : AVERROR(ENOMEM);
    if (result >= 0)
        result = av_buffersink_get_frame(m_sink, filtered.get());
    if (result < 0)
        return result;
    // av_frame_move_ref() overwrites its target without releasing it, so the old picture would
    // leak without this.
    av_frame_unref(&frame);
    av_frame_move_ref(&frame, filtered.get());
    return 0;
}

std::string VideoFilter::watermark(const std::string &text, const std::string &fontPath, int imageHeight)
{
    // Size and margin follow the height of the picture: 1080 lines give a font size of 54 and y =
    // 13.
    return "drawtext=fontfile='" + escape(fontPath) + "':fontcolor=white:fontsize=" + std::to_string(imageHeight / 20) +
           ":x=0:y=" + std::to_string(imageHeight / 80) + ":text='" + text + "'";
}

} // namespace media
