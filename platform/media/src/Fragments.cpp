#include <PlatformMedia/Fragments.h>

extern "C" {
#include <libavformat/avformat.h>
#include <libavutil/opt.h>
}

#include <algorithm>

namespace media {

// More than the ten seconds for which FFmpeg keeps back a stream while it waits for another.
constexpr int64_t longestWait = 15 * AV_TIME_BASE;

Fragments::Fragments(AVFormatContext &file) : m_file(file)
{
    av_opt_set(&file, "movflags", "frag_keyframe+delay_moov", AV_OPT_SEARCH_CHILDREN);
    file.flags |= AVFMT_FLAG_FLUSH_PACKETS; // a fragment must not wait in a buffer for the next one
}

void Fragments::add(const AVPacket &packet)
{
    if (packet.pts != AV_NOPTS_VALUE) {
        const AVRational timeBase = m_file.streams[packet.stream_index]->time_base;
        m_length = std::max(m_length, av_rescale_q(packet.pts + packet.duration, timeBase, AV_TIME_BASE_Q));
    }
    // FFmpeg would keep everything in memory until each stream has a packet, but a camera may announce sound and send
    // none. This makes it write the header. Sound that comes later keeps its time only in a "discontinuous" fragment.
    if (m_length > longestWait && avio_tell(m_file.pb) == 0) {
        av_write_frame(&m_file, nullptr);
        av_opt_set(&m_file, "movflags", "+frag_discont", AV_OPT_SEARCH_CHILDREN);
    }
}

} // namespace media
