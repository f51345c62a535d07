/*
 * Remuxes packets without re-encoding them. Open selects the streams that the file can take and
 * writes the header, Write shifts a packet's times and hands it to the muxer, and Finish adds the
 * trailer and closes the file, in this order. The table that Open fills, indexed by input stream,
 * tells Write the output stream, the time base and the clock correction. Clocks are compared in
 * microseconds, whatever the streams' own units are.
 */
#include "MediaOutput.h"

#include <cstdio>
#include <utility>

extern "C" {
#include <libavcodec/bsf.h>
}

namespace {

// Longer steps between two packets, in microseconds, come from a camera that has set its clock.
constexpr int64_t longestStepBack = 5'000'000, longestGap = 3600'000'000;
// The assumed distance between the last packet before a clock change and the first one after it:
// 40 ms, as at 25 frames per second.
constexpr int64_t frameDuration = 40'000;
constexpr unsigned hvc1 = MKTAG('h', 'v', 'c', '1');

// Packets of a transport stream begin with a header that MP4 does not take. FFmpeg removes it by itself, except from a
// file with fragments. Other packets pass unchanged.
int MakeAdtsRemover(const AVStream &source, media::Owned<AVBSFContext> &filter)
{
    AVBSFContext *context = nullptr;
    int result = av_bsf_alloc(av_bsf_get_by_name("aac_adtstoasc"), &context);
    // Takes ownership before the result is checked, so that a failure below still frees the
    // context.
    filter.reset(context);
    if (result >= 0)
        result = avcodec_parameters_copy(context->par_in, source.codecpar);
    return result < 0 ? result : av_bsf_init(context);
}

// MP4 has no G.711, which many cameras send.
bool TakesCodec(const AVOutputFormat &format, AVCodecID codec)
{
    // A negative answer means that FFmpeg has no information, and counts as a yes here.
    return avformat_query_codec(&format, codec, FF_COMPLIANCE_NORMAL) != 0;
}

} // namespace

int MediaOutput::Open(const std::string &path, const AVFormatContext &input, bool includesAudio, bool hasFragments)
{
    m_path = path;
    const std::string url = "file:" + path;
    if (const int result = avformat_alloc_output_context2(&m_context, nullptr, nullptr, url.c_str()); result < 0)
        return result;
    m_context->avoid_negative_ts = AVFMT_AVOID_NEG_TS_MAKE_ZERO;

    stream_mapping_.resize(input.nb_streams);
    for (unsigned i = 0; i < input.nb_streams; ++i) {
        const AVStream &source = *input.streams[i];
        const AVMediaType type = source.codecpar->codec_type;
        if (type != AVMEDIA_TYPE_VIDEO && type != AVMEDIA_TYPE_SUBTITLE &&
            !(type == AVMEDIA_TYPE_AUDIO && includesAudio &&
              TakesCodec(*m_context->oformat, source.codecpar->codec_id)))
            continue;
        // The step is set ahead of the calls it describes, so that an early return leaves the
        // failed one behind.
        m_step = CreateStream;
        AVStream *stream = avformat_new_stream(m_context, nullptr);
        if (!stream)
            return AVERROR_UNKNOWN;
        m_step = CopyParameters;
        if (const int result = avcodec_parameters_copy(stream->codecpar, source.codecpar); result < 0)
            return result;
        // For H.265 in MP4, FFmpeg would choose a tag that some players refuse.
        stream->codecpar->codec_tag =
            av_codec_get_id(m_context->oformat->codec_tag, hvc1) == source.codecpar->codec_id ? hvc1 : 0;
        stream_mapping_[i].stream = stream;
        stream_mapping_[i].inputTimeBase = source.time_base;
        if (hasFragments && source.codecpar->codec_id == AV_CODEC_ID_AAC &&
            (m_context->oformat->flags & AVFMT_GLOBALHEADER)) {
            if (const int result = MakeAdtsRemover(source, stream_mapping_[i].filter); result < 0)
                return result;
        }
    }

    m_step = OpenFile;
    if (!(m_context->oformat->flags & AVFMT_NOFILE)) {
        if (const int result = avio_open(&m_context->pb, url.c_str(), AVIO_FLAG_WRITE); result < 0)
            return result;
    }
    m_step = WriteHeader;
    if (hasFragments)
        m_fragments.emplace(*m_context, path);
    const int result = avformat_write_header(m_context, nullptr);
    // Finish writes a trailer only after a header. The context stays allocated until then, even on
    // failure.
    m_hasHeader = result >= 0;
    if (!m_hasHeader)
        std::remove(path.c_str());
    return result;
}

std::string MediaOutput::FailureText() const
{
    const std::string texts[] = {"Could not create output context", "Failed allocating output stream",
                                 "Failed to copy codec parameters", "Could not open output file '" + m_path + "'",
                                 "Error occurred when opening output file"};
    return texts[m_step];
}

bool MediaOutput::Includes(int inputStream) const
{
    // An index of -1 becomes the largest size_t, and so is out of range.
    return size_t(inputStream) < stream_mapping_.size() && stream_mapping_[inputStream].stream;
}

std::optional<int64_t> MediaOutput::TimeOf(const AVPacket &packet) const
{
    // Decoding times are preferred because they rise in packet order, while presentation times go
    // back and forth with B-frames.
    const int64_t time = packet.dts != AV_NOPTS_VALUE ? packet.dts : packet.pts;
    if (time == AV_NOPTS_VALUE)
        return std::nullopt;
    return av_rescale_q(time, stream_mapping_[packet.stream_index].inputTimeBase, AV_TIME_BASE_Q);
}

// Returns by how much the camera's clock differs from that of the first packet. FFmpeg would refuse everything until
// the old time comes again, and end the process after a gap of some hours.
int64_t MediaOutput::FollowClock(Mapping &mapping, int64_t time)
{
    // A stream's first packet has nothing to be compared with, so its step is 0.
    const int64_t step = mapping.lastTime ? time - mapping.clockChange - *mapping.lastTime : 0;
    if (step < -longestStepBack || step > longestGap) {
        // With a lastTime of 10,000,000 and no change so far, a packet at 2,000,000 gives a step
        // of -8,000,000 and a change of -8,040,000. By the first clock it is then at 10,040,000,
        // one frame after the last.
        const int64_t change = mapping.clockChange + step - frameDuration;
        if (std::abs(change - m_clockChange) > longestStepBack) // else sound and video keep their distance
            m_clockChange = change;
        mapping.clockChange = m_clockChange;
    }
    mapping.lastTime = time - mapping.clockChange;
    return mapping.clockChange;
}

void MediaOutput::ForgetClock()
{
    m_clockChange = 0;
    for (Mapping &mapping : stream_mapping_) {
        // HasPacketsOf is false again from here until the stream's next packet with a time.
        mapping.lastTime.reset();
        mapping.clockChange = 0;
    }
}

int MediaOutput::Write(const AVPacket &packet, int64_t start)
{
    const Packet copy(av_packet_clone(&packet));
    if (!copy)
        return AVERROR(ENOMEM);
    Mapping &mapping = stream_mapping_[packet.stream_index];
    if (const std::optional<int64_t> time = TimeOf(packet))
        start += FollowClock(mapping, *time);
    // With a time base of 1/90000, a start of 2,000,000 takes off 180,000 ticks. A missing time
    // stays missing.
    for (int64_t *time : {&copy->pts, &copy->dts}) {
        if (*time != AV_NOPTS_VALUE)
            *time -= av_rescale_q(start, AV_TIME_BASE_Q, mapping.inputTimeBase);
    }
    if (mapping.filter) {
        int result = av_bsf_send_packet(mapping.filter.get(), copy.get());
        if (result < 0 || (result = av_bsf_receive_packet(mapping.filter.get(), copy.get())) < 0)
            return result;
    }
    // The time base is read here and not in Open, because avformat_write_header may change it.
    av_packet_rescale_ts(copy.get(), mapping.inputTimeBase, mapping.stream->time_base);
    copy->stream_index = mapping.stream->index;
    copy->pos = -1;
    // This must come before the write, which takes over the packet's content and leaves it blank.
    if (m_fragments)
        m_fragments->add(*copy);
    return av_interleaved_write_frame(m_context, copy.get());
}

int MediaOutput::Finish()
{
    if (!m_context)
        return 0;
    // The trailer needs the open file, and the file is closed even when the trailer fails.
    const int trailerResult = m_hasHeader ? av_write_trailer(m_context) : 0;
    const int closeResult = avio_closep(&m_context->pb);
    avformat_free_context(std::exchange(m_context, nullptr));
    const int result = std::min(trailerResult, closeResult);
    if (m_fragments && m_hasHeader && result >= 0)
        m_fragments->finish();
    return result;
}
