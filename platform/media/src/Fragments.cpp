#include <PlatformMedia/Fragments.h>

extern "C" {
#include <libavformat/avformat.h>
#include <libavutil/intreadwrite.h>
#include <libavutil/opt.h>
}

#include <algorithm>
#include <fstream>
#include <utility>

namespace media {

// More than the ten seconds for which FFmpeg keeps back a stream while it waits for another.
constexpr int64_t longestWait = 15 * AV_TIME_BASE;

Fragments::Fragments(AVFormatContext &file, std::string path) : m_file(file), m_path(std::move(path))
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

// FFmpeg leaves the length at 0, as it has written the header long before.
void Fragments::finish() const
{
    constexpr size_t timeScaleOffset = 16, lengthOffset = 20; // from the box's name, in its version 0
    std::fstream file(m_path, std::ios::in | std::ios::out | std::ios::binary);
    std::string start(256, '\0');
    file.read(start.data(), start.size());
    const size_t movie = start.find("moov"), header = start.find("mvhd");
    if (!file || movie == start.npos || header != movie + 8 || header + lengthOffset + 4 > start.size() ||
        start[header + 4] != 0)
        return;
    const int64_t length = av_rescale(m_length, AV_RB32(&start[header + timeScaleOffset]), AV_TIME_BASE);
    char bytes[4];
    AV_WB32(bytes, uint32_t(std::min<int64_t>(length, UINT32_MAX)));
    file.seekp(header + lengthOffset);
    file.write(bytes, sizeof bytes);
}

} // namespace media
