/*
 * Turns the two configuration packets and the first key frame into FFmpeg codec parameters, from
 * which the output streams, decoders and encoders are set up. The audio configuration gives
 * complete parameters and, at low sample rates, a denoiser. The video configuration only stores
 * the parameter sets; the first key frame is then decoded once to fill in the rest, so
 * parseVideoConfig must succeed before parseKeyFrame. Each configuration is accepted only once.
 */
#include "InputStreams.h"

#include "MuxerLog.h"

#include <Jorvale/VoskMuxer.h>

#include <cmath>

namespace vosk {
namespace {

// In Hz, inclusive. Above it no denoiser is made, and AudioTranscoder encodes the decoded samples
// as they are.
constexpr int highestDenoisedRate = 16000;

int fail(MuxerError error, const char *message)
{
    VoskLog::instance().info("[VoskMuxer] parse %s", message);
    return error;
}

} // namespace

// Each step needs the one before it, so the chain stops at the first failure. A decoder that is
// returned is already open and takes packets.
media::Owned<AVCodecContext> openDecoder(const AVCodecParameters &parameters)
{
    const AVCodec *codec = avcodec_find_decoder(parameters.codec_id);
    media::Owned<AVCodecContext> decoder = media::makeContext(codec);
    if (!codec)
        MUXER_LOG("Error: Codec not found\n");
    else if (!decoder)
        MUXER_LOG("Error: Could not allocate video codec context\n");
    else if (avcodec_parameters_to_context(decoder.get(), &parameters) < 0)
        MUXER_LOG("Error: failed to copy parameters to video decoder context!!!\n");
    else if (avcodec_open2(decoder.get(), codec, nullptr) < 0)
        MUXER_LOG("Could not open codec\n");
    else
        return decoder;
    return {};
}

int InputStreams::parseAudioConfig(TavCodecID codec, const TavPacket &packet)
{
    const std::optional<media::Format> format = media::parseAudioConfig(codec, packet.payload);
    if (packet.payload.size() != 2)
        return fail(MUXER_ERROR_INIT, "Error: audio config pkt length is not valid!!!\n");
    if (input_audio_codecpar_)
        return fail(MUXER_ERROR_INIT, "Warning: input_audio_codecpar already parsed!\n");
    // An AudioSpecificConfig may carry channel configuration 0, which names no layout and so
    // cannot describe the track.
    if (!format || format->channels == 0)
        return fail(MUXER_ERROR_INIT, "Error: audio config pkt data not valid!!!\n");

    // Built in a local and moved into the member last, so a failure on the way leaves the track
    // unset and a later packet can still supply it.
    media::Owned<AVCodecParameters> parameters(avcodec_parameters_alloc());
    // Only an AAC decoder needs the two bytes themselves. For the other codecs they just carry the
    // sample rate and the channel count.
    if (!parameters || (codec == TAV_CODEC_AAC && !media::setExtradata(*parameters, packet.payload.data(), 2)))
        return fail(MUXER_ERROR_INIT, "Error: alloc input_audio_codecpar_ failed!!!\n");
    parameters->codec_type = AVMEDIA_TYPE_AUDIO;
    parameters->codec_id = media::toCodecId(codec);
    parameters->sample_rate = format->sampleRate;
    parameters->frame_size = codec == TAV_CODEC_AAC ? 1024 : 0;
    av_channel_layout_default(&parameters->ch_layout, format->channels);
    MUXER_LOG("Info: parse audio codecpar success: [sample_rate: %d, channels: %d, channel_layout: %lu]\n",
              format->sampleRate, format->channels, static_cast<unsigned long>(parameters->ch_layout.u.mask));

    if (format->sampleRate <= highestDenoisedRate) {
        int result = 0;
        auto created = std::make_shared<VoskSpeexDenoise>(&result, format->sampleRate, 0);
        if (result != 0)
            return fail(MUXER_ERROR_INIT, "Error: init VoskDenoise failed!\n");
        denoiser = std::move(created);
    }
    audioFormat = format;
    input_audio_codecpar_ = std::move(parameters);
    return 0;
}

// Leaves the width and height unset; parseKeyFrame fills them in.
int InputStreams::parseVideoConfig(TavCodecID codec, const TavPacket &packet)
{
    if (input_video_codecpar_)
        return fail(MUXER_ERROR_INIT, "Warning: input_video_codecpar already parsed!\n");
    media::Owned<AVCodecParameters> parameters(avcodec_parameters_alloc());
    if (!parameters || !media::setExtradata(*parameters, packet.payload.data(), packet.payload.size()))
        return fail(MUXER_ERROR_INIT, "Error: alloc input_video_codecpar_ failed!!!\n");
    parameters->codec_type = AVMEDIA_TYPE_VIDEO;
    parameters->codec_id = media::toCodecId(codec);
    input_video_codecpar_ = std::move(parameters);
    return 0;
}

int InputStreams::parseKeyFrame(const TavPacket &packet)
{
    constexpr MuxerError error = MUXER_ERROR_INVALID_PARAM;
    if (!input_video_codecpar_)
        return fail(error, "Error: parse the video config pkt first!!!\n");
    // Also catches an ID that FFmpeg does not know, whose type is unknown rather than video.
    if (avcodec_get_type(input_video_codecpar_->codec_id) != AVMEDIA_TYPE_VIDEO)
        return fail(error,
                    "Error: cannot parse the video codec id, make sure the send the correct video config pkt!!!\n");

    const media::Owned<AVCodecContext> decoder = openDecoder(*input_video_codecpar_);
    const media::Owned<AVPacket> input = media::makePacket(packet.payload.data(), packet.payload.size());
    const media::Owned<AVFrame> frame(av_frame_alloc());
    if (!decoder)
        return error;
    if (!frame)
        return fail(error, "Error av_frame_alloc\n");
    if (!input || avcodec_send_packet(decoder.get(), input.get()) < 0)
        return fail(error, "Error: sending a packet for decoding\n");
    avcodec_send_packet(decoder.get(), nullptr); // a decoder that reorders frames holds this one back
    if (avcodec_receive_frame(decoder.get(), frame.get()) < 0 || frame->width <= 0)
        return fail(error, "Error during decoding\n");

    // Replaces the parameters with what the decoder found. The parameter sets survive, because the
    // decoder received them as extradata and they are copied back from it.
    AVCodecParameters &parameters = *input_video_codecpar_;
    if (avcodec_parameters_from_context(&parameters, decoder.get()) < 0)
        return fail(error, "Error: construct AVCodecContext from parameters failed!\n");
    // This tag says that the parameter sets are in the file's header. Without it the MP4 muxer
    // writes "hev1", which some players refuse.
    if (parameters.codec_id == AV_CODEC_ID_HEVC)
        parameters.codec_tag = MKTAG('h', 'v', 'c', '1');
    // A stream that states no rate yields 0 and keeps the default of 15; 29.97 becomes 30. The
    // limits keep frameRate between 1 and 1000, so that 1000 / frameRate in Mp4File::open neither
    // divides by zero nor becomes 0.
    if (const double rate = av_q2d(decoder->framerate); rate >= 1 && rate <= 1000)
        frameRate = int(std::lround(rate));
    MUXER_LOG("Info: parse video codecpar success: [width: %d, height: %d, profile: %d, level: %d]\n", parameters.width,
              parameters.height, parameters.profile, parameters.level);
    MUXER_LOG("Info: parse video source: [gop_size: %d, fps: %d]\n", decoder->gop_size, frameRate);
    return 0;
}

} // namespace vosk
