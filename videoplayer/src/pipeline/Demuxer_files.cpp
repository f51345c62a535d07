// Joins the files of a recording into one stream: without a gap for the decoders, and for the file that is recorded.

#include "Demuxer.h"

#include <Glimmet/IJxPlayer.h>

#include <algorithm>
#include <utility>

namespace av_player_sdk::ffmpeg {
namespace {

constexpr auto longestWait = 2s;       // about as long as what has been read is shown
constexpr auto longestIdleTime = 2min; // a server closes a connection on which nobody reads

bool HasSameStreams(const AVFormatContext &first, const AVFormatContext &next)
{
    const auto isAlike = [](const AVStream *a, const AVStream *b) {
        const AVCodecParameters &x = *a->codecpar, &y = *b->codecpar;
        return x.codec_type == y.codec_type && x.codec_id == y.codec_id && x.sample_rate == y.sample_rate &&
               x.ch_layout.nb_channels == y.ch_layout.nb_channels;
    };
    return std::equal(first.streams, first.streams + first.nb_streams, next.streams, next.streams + next.nb_streams,
                      isAlike);
}

} // namespace

void Demuxer::SetNext(NextFile next)
{
    const std::lock_guard lock(m_filesMutex);
    m_next = std::move(next);
}

void Demuxer::OpenNext()
{
    std::unique_lock lock(m_filesMutex);
    if (!m_next || m_newest || m_isFileNew)
        return;
    const NextFile next = *std::exchange(m_next, std::nullopt);
    lock.unlock();
    m_newPosition = next.position;
    OpenInBackground(next.url, next.key);
}

// False when the recording ends here, or has to be opened anew.
bool Demuxer::TakeNext()
{
    OpenNext();
    for (const auto limit = Clock::now() + longestWait; m_opener.IsRunning() && Clock::now() < limit;) {
        if (!m_reader.SleepFor(10ms))
            return false;
    }
    if (!m_hasNewest || Clock::now() - m_newestTime > longestIdleTime || !m_layout ||
        !HasSameStreams(*m_layout, m_newest->Context()))
        return false;
    m_hasNewest = false;
    m_input = std::move(m_newest);
    m_isFileNew = m_needsHeader = true;
    m_timeShift.reset();
    dux_event_.OnDemuxStatus(JX_STATUS_NEXT);
    return true;
}

// Gives a packet its time in the joined stream. Each file begins where the one before it has ended.
void Demuxer::JoinFiles(AVPacket &packet)
{
    int64_t &time = packet.dts != AV_NOPTS_VALUE ? packet.dts : packet.pts;
    if (time == AV_NOPTS_VALUE || !m_layout || unsigned(packet.stream_index) >= m_layout->nb_streams)
        return;
    const AVRational fileTimeBase = m_input->Context().streams[packet.stream_index]->time_base;
    const AVRational timeBase = m_layout->streams[packet.stream_index]->time_base;
    if (!m_timeShift)
        m_timeShift = m_readUntil - av_rescale_q(time, fileTimeBase, AV_TIME_BASE_Q);
    for (int64_t *each : {&packet.pts, &packet.dts}) {
        if (*each != AV_NOPTS_VALUE)
            *each += av_rescale_q(*m_timeShift, AV_TIME_BASE_Q, fileTimeBase);
    }
    av_packet_rescale_ts(&packet, fileTimeBase, timeBase);
    m_readUntil = std::max(m_readUntil, av_rescale_q(time + packet.duration, timeBase, AV_TIME_BASE_Q));
    if (packet.stream_index == video_index_ && std::exchange(m_needsHeader, false))
        AddHeader(packet, *m_input->Context().streams[video_index_]->codecpar);
}

void Demuxer::BeginFile(double time)
{
    m_isFileNew = false;
    const std::lock_guard lock(m_filesMutex);
    if (m_files.empty())
        m_files.push_back({std::trunc(time), 0});
    else
        m_files.push_back({time, m_newPosition});
}

double Demuxer::PositionOf(double time)
{
    const std::lock_guard lock(m_filesMutex);
    const auto file =
        std::find_if(m_files.rbegin(), m_files.rend(), [&](const FileStart &start) { return start.time <= time; });
    return file == m_files.rend() ? 0 : file->position + time - file->time;
}

} // namespace av_player_sdk::ffmpeg
