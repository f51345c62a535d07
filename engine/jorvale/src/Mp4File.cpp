/*
 * Writes one MP4 file through libavformat. Packets are copied as they are, or pass through
 * WaterMarker and AudioTranscoder when a watermark is wanted or the audio is not AAC. A successful
 * open must come before process_frame, and finish comes last. Video and copied audio are timed by
 * the shared VideoClock, transcoded audio by its encoder. Both tracks end in write, which converts
 * the times and remembers output errors in m_hasFailed.
 */
#include "Mp4File.h"

#include "MuxerLog.h"

#include <Jorvale/VoskMuxer.h>

extern "C" {
#include <libavformat/avformat.h>
#include <libavutil/opt.h>
}

#include <cinttypes>
#include <cstdio>

namespace vosk {

constexpr AVRational milliseconds{1, 1000};

// After finish the I/O context is already null and closing it again does nothing. Without finish
// the file is closed with no trailer.
Mp4File::~Mp4File()
{
    if (ofmt_ctx)
        avio_closep(&ofmt_ctx->pb);
    avformat_free_context(ofmt_ctx);
}

int Mp4File::open(const std::string &name, const InputStreams &input, const std::optional<WaterMark> &waterMark,
                  bool hasFragments)
{
    const std::string url = "file:" + name; // a colon in the name must not choose a protocol
    if (const int result = avformat_alloc_output_context2(&ofmt_ctx, nullptr, "mp4", url.c_str()); result < 0) {
        MUXER_LOG("Error: Could not create output context, return %d\n", result);
        return MUXER_ERROR_INIT;
    }
    // Comes before avio_open, so a failure here has not yet created a file.
    if (const int error = addStreams(input, waterMark))
        return error;
    // In milliseconds, rounded down: 15 frames per second give 66.
    m_frameDuration = 1000 / input.frameRate;

    if (VoskLog::instance().level() <= LogLevel::info)
        av_dump_format(ofmt_ctx, 0, name.c_str(), 1);
    if (avio_open(&ofmt_ctx->pb, url.c_str(), AVIO_FLAG_WRITE) < 0) {
        MUXER_LOG("Could not open output file '%s'", name.c_str());
        return MUXER_ERROR_WRITE;
    }
    if (hasFragments) {
        // A new fragment starts at each video key frame, and the header waits until the first
        // fragment is there. The muxer reads these options in avformat_write_header, so they must
        // be set before it.
        av_opt_set(ofmt_ctx->priv_data, "movflags", "frag_keyframe+delay_moov", 0);
        ofmt_ctx->flags |= AVFMT_FLAG_FLUSH_PACKETS; // a fragment must not wait in a buffer for the next one
    }
    if (avformat_write_header(ofmt_ctx, nullptr) < 0) {
        MUXER_LOG("Error occurred when opening output file\n");
        // avio_open has already created the file, so it has to be removed by name.
        std::remove(name.c_str());
        return MUXER_ERROR_WRITE;
    }
    MUXER_LOG("Info: prepared\n");
    return 0;
}

// A watermark makes even AAC audio go through the transcoder. G.711 audio without a watermark is
// re-encoded while the video is copied. The video parameters are used unchecked, so
// parseVideoConfig and parseKeyFrame must have succeeded.
int Mp4File::addStreams(const InputStreams &input, const std::optional<WaterMark> &waterMark)
{
    const AVCodecParameters *audio = input.input_audio_codecpar_.get();
    if (audio && (waterMark || audio->codec_id != AV_CODEC_ID_AAC))
        m_audioTranscoder.emplace();
    if (waterMark)
        m_waterMarker.emplace();
    // The encoders must be open before addStream, which copies their parameters, and before
    // init_filter, which reads the encoder's picture size.
    if ((m_audioTranscoder && !m_audioTranscoder->init_codec(input)) ||
        (m_waterMarker && !m_waterMarker->init_codec(input))) {
        MUXER_LOG("Error: init_codec failed!\n");
        return MUXER_ERROR_INIT;
    }
    if (m_waterMarker && !m_waterMarker->init_filter(waterMark->fontPath, waterMark->startTime))
        return MUXER_ERROR_FILTER;

    if (audio)
        m_audio = addStream(*audio, m_audioTranscoder ? &m_audioTranscoder->encoder() : nullptr);
    m_video = addStream(*input.input_video_codecpar_, m_waterMarker ? &m_waterMarker->encoder() : nullptr);
    return m_video && (m_audio || !audio) ? 0 : MUXER_ERROR_INIT;
}

// With an encoder the stream describes its output, otherwise the input. The stream belongs to
// ofmt_ctx and is freed with it.
AVStream *Mp4File::addStream(const AVCodecParameters &parameters, const AVCodecContext *encoder)
{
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

void Mp4File::process_frame(const TavPacket &packet)
{
    const bool isVideo = packet.type == TAV_PACKET_VIDEO;
    if (isVideo && packet.is_sync)
        m_clock.parse_gop_duration(packet.pts);
    // With an offset of 5000, audio at 4980 is dropped and copied audio at 5020 gets the time 20.
    // The check also keeps the subtraction in addAudio from going below zero.
    if (packet.pts < m_clock.offset()) {
        MUXER_LOG("Info: skip %s packet[%u] < video_pts_offset_=%" PRIu64 "\n", isVideo ? "video" : "audio", packet.pts,
                  m_clock.offset());
    } else if (isVideo) {
        addVideo(packet);
    } else if (packet.type == TAV_PACKET_AUDIO && m_audio) {
        addAudio(packet);
    }
}

void Mp4File::addVideo(const TavPacket &packet)
{
    // The time comes from the input packet even when the frame was re-encoded, but the key flag
    // comes from the output, since the encoder places its own key frames. Equal pts and dts
    // require frames in display order.
    const auto writeVideo = [&](AVPacket &output) {
        output.pts = output.dts = m_clock.get_pkt_pts(packet.pts, output.flags & AV_PKT_FLAG_KEY);
        output.duration = m_frameDuration; // counts only for the last frame, which players would otherwise drop
        if (m_clock.progress() > 0) {
            MUXER_LOG("onProgressUpdate:video %" PRIu64 "\n", m_clock.progress());
            m_onProgress(m_clock.progress());
        }
        write(output, *m_video, milliseconds);
    };
    if (m_waterMarker) {
        m_waterMarker->transcode(packet, writeVideo);
    } else if (const media::Owned<AVPacket> copy = media::makePacket(packet.payload.data(), packet.payload.size())) {
        // Must be set before writeVideo, which passes the flag on to the clock.
        copy->flags = packet.is_sync ? AV_PKT_FLAG_KEY : 0;
        writeVideo(*copy);
    }
}

void Mp4File::addAudio(const TavPacket &packet)
{
    if (m_audioTranscoder) {
        // The packet's own time is not used here; the encoder's packets are timed by the samples
        // encoded so far.
        m_audioTranscoder->transcode(packet, [this](AVPacket &output) { writeEncodedAudio(output); });
        return;
    }
    // Once the video has skipped a blank section, all audio would have to wait for a packet from within it.
    const std::int64_t time = packet.pts - m_clock.offset();
    // Keeps the times strictly rising: a repeated or older time is dropped. The initial -1 lets a
    // first packet at 0 through.
    if (time <= m_lastAudioTime || m_clock.isAfterBlankSection(packet.pts))
        return;
    if (const media::Owned<AVPacket> copy = media::makePacket(packet.payload.data(), packet.payload.size())) {
        copy->pts = copy->dts = m_lastAudioTime = time;
        copy->duration = packet.duration;
        write(*copy, *m_audio, milliseconds);
    }
}

void Mp4File::writeEncodedAudio(AVPacket &packet)
{
    write(packet, *m_audio, m_audioTranscoder->encoder().time_base);
}

void Mp4File::write(AVPacket &packet, const AVStream &stream, AVRational timeBase)
{
    packet.stream_index = stream.index;
    // The muxer may have chosen another time base in avformat_write_header. In 1/16000 units, for
    // example, 40 ms become 640.
    av_packet_rescale_ts(&packet, timeBase, stream.time_base);
    // Takes over the packet's data and leaves the packet blank, so nothing may read it afterwards.
    if (const int result = av_interleaved_write_frame(ofmt_ctx, &packet); result < 0)
        MUXER_LOG("Error: av_interleaved_write_frame failed, return %d\n", result);
    // A packet that the format refuses is only dropped.
    m_hasFailed |= ofmt_ctx->pb->error < 0;
}

void Mp4File::finish()
{
    // Packets still held by the encoder must be written before the trailer, after which the file
    // takes no more.
    if (m_audioTranscoder)
        m_audioTranscoder->flush([this](AVPacket &output) { writeEncodedAudio(output); });
    MUXER_LOG("write trailer\n");
    m_hasFailed |= av_write_trailer(ofmt_ctx) < 0;
    // Closing writes out buffered data, so a full disk may show only here. It also nulls the
    // pointer, which keeps the destructor from closing twice.
    if (const int result = avio_closep(&ofmt_ctx->pb); result < 0) {
        MUXER_LOG("Error: avio_closep %s failed, return %d!!!\n", ofmt_ctx->url, result);
        m_hasFailed = true;
    }
}

} // namespace vosk
