/*
 * Writes one MP4 through libavformat. `open` sets up the codecs, the streams and the header,
 * `process_frame` then takes the packets, and `finish` drains the transcoders and writes the
 * trailer; the calls must come in this order. Without a water mark, video packets are stored as
 * they came, otherwise they are decoded and encoded again. Both tracks are shifted by the offset
 * of the one `VideoClock` and meet in `write_frame`. A failed write does not stop the flow but
 * sets `m_hasFailed`, which callers ask for afterwards.
 */
#include "Mp4File.h"

#include <Muxing/Log.h>

extern "C" {
#include <libavformat/avformat.h>
}

#include <cinttypes>
#include <cstdio>
#include <filesystem>

namespace muxing {

constexpr AVRational milliseconds{1, 1000};

Mp4File::~Mp4File()
{
    // After `finish` the I/O context is already null, which `avio_closep` accepts. A file that was
    // not finished is closed here without a trailer.
    if (ofmt_ctx)
        avio_closep(&ofmt_ctx->pb);
    avformat_free_context(ofmt_ctx);
}

Failure Mp4File::open(const std::string &name, const InputStreams &input, const Settings &settings, bool hasFragments)
{
    const std::string url = "file:" + name; // a colon in the name must not choose a protocol
    if (const int result = avformat_alloc_output_context2(&ofmt_ctx, nullptr, "mp4", url.c_str()); result < 0) {
        MUXER_LOG("Error: Could not create output context, return %d\n", result);
        return SetupFailed;
    }
    // Codec and filter failures come up before anything on the disk is touched.
    if (const Failure failure = addStreams(input, settings))
        return failure;
    // In whole milliseconds: the default rate of 15 gives 66.
    m_frameDuration = 1000 / input.frameRate;

    if (isLogEnabled())
        av_dump_format(ofmt_ctx, 0, name.c_str(), 1);
    std::error_code ignored;
    // Must be asked before `avio_open`, which creates the file.
    const bool isNew = !std::filesystem::exists(name, ignored);
    if (avio_open(&ofmt_ctx->pb, url.c_str(), AVIO_FLAG_WRITE) < 0) {
        MUXER_LOG("Could not open output file '%s'", name.c_str());
        return WriteFailed;
    }
    if (hasFragments)
        m_fragments.emplace(*ofmt_ctx, name);
    if (avformat_write_header(ofmt_ctx, nullptr) < 0) {
        MUXER_LOG("Error occurred when opening output file\n");
        if (isNew) // else it may be a device
            std::remove(name.c_str());
        return WriteFailed;
    }
    MUXER_LOG("Info: prepared\n");
    return NoFailure;
}

Failure Mp4File::addStreams(const InputStreams &input, const Settings &settings)
{
    const std::optional<WaterMark> &waterMark = settings.waterMark;
    const AVCodecParameters *audio = input.input_audio_codecpar_.get();
    // AAC is copied, unless there is a water mark: then the audio is transcoded whatever its
    // codec.
    if (audio && (waterMark || audio->codec_id != AV_CODEC_ID_AAC))
        m_audioTranscoder.emplace();
    if (waterMark)
        m_waterMarker.emplace();
    if ((m_audioTranscoder && !m_audioTranscoder->init_codec(input, settings)) ||
        (m_waterMarker && !m_waterMarker->init_codec(input))) {
        MUXER_LOG("Error: init_codec failed!\n");
        return SetupFailed;
    }
    if (m_waterMarker && !m_waterMarker->init_filter(waterMark->fontPath, waterMark->startTime))
        return FilterFailed;

    // The encoders must be open by now, because the stream takes its parameters, with the global
    // header, from them.
    if (audio)
        m_audio = addStream(*audio, m_audioTranscoder ? &m_audioTranscoder->encoder() : nullptr);
    m_video = addStream(*input.input_video_codecpar_, m_waterMarker ? &m_waterMarker->encoder() : nullptr);
    // A missing audio stream is fine only if the input has no audio; video is required.
    return m_video && (m_audio || !audio) ? NoFailure : SetupFailed;
}

AVStream *Mp4File::addStream(const AVCodecParameters &parameters, const AVCodecContext *encoder)
{
    // The stream belongs to `ofmt_ctx` and is freed with it, also when filling in its parameters
    // fails.
    AVStream *stream = avformat_new_stream(ofmt_ctx, nullptr);
    if (!stream)
        MUXER_LOG("Error: failed to allocate output stream!!!\n");
    else if (encoder && avcodec_parameters_from_context(stream->codecpar, encoder) < 0)
        MUXER_LOG("Error: avcodec_parameters_from_context failed!\n");
    else if (!encoder && avcodec_parameters_copy(stream->codecpar, &parameters) < 0)
        MUXER_LOG("Error: avcodec_parameters_copy failed!\n");
    else
        return stream;
    return nullptr;
}

void Mp4File::process_frame(const Packet &packet)
{
    const bool isVideo = packet.type == VideoFrame;
    // This comes before the frame gets its time, since the threshold for blank sections depends on
    // the group length.
    if (isVideo && packet.isKey)
        m_clock.parse_gop_duration(packet.time);
    // Subtracting the offset from an earlier time would go below 0. The offset grows with each
    // section that is cut out, so this also drops late packets from within such a section.
    if (packet.time < m_clock.offset()) {
        MUXER_LOG("Info: skip %s packet[%" PRIu64 "] < video_pts_offset_=%" PRIu64 "\n", isVideo ? "video" : "audio",
                  packet.time, m_clock.offset());
    } else if (isVideo) {
        addVideo(packet);
    } else if (packet.type == AudioFrame && m_audio) {
        addAudio(packet);
    }
}

void Mp4File::addVideo(const Packet &packet)
{
    // `writeVideo` needs this time, as the packets of the water mark encoder carry only frame
    // counts.
    m_lastVideoTime = packet.time;
    if (m_waterMarker) {
        m_waterMarker->transcode(packet, [this](AVPacket &output) { writeVideo(output); });
    } else if (const media::Owned<AVPacket> copy = media::makePacket(packet.data.data(), packet.data.size())) {
        // The MP4 muxer builds its list of seekable samples from this flag, and `writeVideo`
        // passes it on to the clock.
        copy->flags = packet.isKey ? AV_PKT_FLAG_KEY : 0;
        writeVideo(*copy);
    }
}

void Mp4File::writeVideo(AVPacket &packet)
{
    // Decoding and display time are the same, which presumes video without B-frames; `WaterMarker`
    // turns them off in its encoder.
    packet.pts = packet.dts = m_clock.get_pkt_pts(m_lastVideoTime, packet.flags & AV_PKT_FLAG_KEY);
    packet.duration = m_frameDuration; // counts only for the last frame, which players would otherwise drop
    // Still 0 for the first frame, which is therefore not reported. The callback runs in the
    // middle of writing, so a slow one holds up the packets behind it.
    if (m_clock.progress() > 0) {
        MUXER_LOG("onProgressUpdate:video %" PRIu64 "\n", m_clock.progress());
        m_onProgress(m_clock.progress());
    }
    write_frame(packet, *m_video, milliseconds);
}

void Mp4File::addAudio(const Packet &packet)
{
    // Once the video has skipped a blank section, all audio would have to wait for a packet from within it.
    if (m_clock.isAfterBlankSection(packet.time))
        return;
    // Not negative, because `process_frame` has dropped everything before the offset.
    const int64_t time = packet.time - m_clock.offset();
    if (m_audioTranscoder) {
        m_audioTranscoder->transcode(packet.data, time, [this](AVPacket &output) { writeEncodedAudio(output); });
        return;
    }
    // The muxer refuses times that do not increase. The start value of -1 lets a first packet at 0
    // pass.
    if (time <= m_lastAudioTime)
        return;
    if (const media::Owned<AVPacket> copy = media::makePacket(packet.data.data(), packet.data.size())) {
        copy->pts = copy->dts = m_lastAudioTime = time;
        write_frame(*copy, *m_audio, milliseconds);
    }
}

void Mp4File::writeEncodedAudio(AVPacket &packet)
{
    write_frame(packet, *m_audio, m_audioTranscoder->encoder().time_base);
}

void Mp4File::write_frame(AVPacket &packet, const AVStream &stream, AVRational timeBase)
{
    packet.stream_index = stream.index;
    av_packet_rescale_ts(&packet, timeBase, stream.time_base);
    // The fragments come first: `av_interleaved_write_frame` takes over the packet's data and
    // leaves the packet blank.
    if (m_fragments)
        m_fragments->add(packet);
    if (const int result = av_interleaved_write_frame(ofmt_ctx, &packet); result < 0)
        MUXER_LOG("Error: av_interleaved_write_frame failed, return %d\n", result);
    // A packet that the format refuses is only dropped.
    m_hasFailed |= ofmt_ctx->pb->error < 0;
}

void Mp4File::finish()
{
    // What the codecs still hold must be written before the trailer, after which the file takes no
    // more packets.
    if (m_waterMarker)
        m_waterMarker->flush([this](AVPacket &output) { writeVideo(output); });
    if (m_audioTranscoder)
        m_audioTranscoder->flush([this](AVPacket &output) { writeEncodedAudio(output); });
    MUXER_LOG("write trailer\n");
    m_hasFailed |= av_write_trailer(ofmt_ctx) < 0;
    // Closing writes out the I/O buffer, so a full disk may show only here.
    if (const int result = avio_closep(&ofmt_ctx->pb); result < 0) {
        MUXER_LOG("Error: avio_closep %s failed, return %d!!!\n", ofmt_ctx->url, result);
        m_hasFailed = true;
    }
    if (m_fragments && !m_hasFailed)
        m_fragments->finish();
}

} // namespace muxing
