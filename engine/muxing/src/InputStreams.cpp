/*
 * Turns the configurations and the first key frame of a recording into FFmpeg stream parameters.
 * Each track's configuration is accepted once, and a refused one leaves the state untouched, so a
 * later one can still succeed. parseKeyFrame needs the video configuration first: it decodes one
 * picture to learn what the parameter sets alone have not filled in, such as the size. Failures
 * are logged where they are found and returned as codes.
 */
#include "InputStreams.h"

#include <Muxing/Log.h>
#include <PlatformMedia/AnnexB.h>

#include <cmath>

namespace muxing {
namespace {

Failure fail(Failure failure, const char *message)
{
    MUXER_LOG("%s", message);
    return failure;
}

// FFmpeg's muxer can read a damaged H.265 SPS for ever, so only what its decoder accepts may get there. It needs the
// VPS for that.
bool canBeWritten(uint32_t codec, const media::Bytes &parameterSets)
{
    if (codec != media::Hevc)
        return true;
    const AVCodec *decoder = avcodec_find_decoder(AV_CODEC_ID_HEVC);
    const media::Owned<AVCodecContext> context = media::makeContext(decoder);
    const media::Owned<AVCodecParameters> parameters(avcodec_parameters_alloc());
    media::Bytes sets;
    for (const media::NalUnit &unit : media::splitNalUnits(parameterSets.data(), parameterSets.size())) {
        if (unit.type(codec) == media::HevcVps || unit.type(codec) == media::HevcSps)
            media::appendUnit(sets, unit);
    }
    if (!context || !parameters || !media::setExtradata(*parameters, sets.data(), sets.size()))
        return false;
    parameters->codec_type = AVMEDIA_TYPE_VIDEO;
    parameters->codec_id = AV_CODEC_ID_HEVC;
    // Makes the decoder report damage in the parameter sets as an error when it opens, where it
    // might otherwise carry on.
    context->err_recognition = AV_EF_EXPLODE;
    return avcodec_parameters_to_context(context.get(), parameters.get()) == 0 &&
           avcodec_open2(context.get(), decoder, nullptr) == 0;
}

} // namespace

// Gives a decoder that is already open, or null after logging the step that failed.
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

Failure InputStreams::parse_audio_codecpar(uint32_t codec, const media::Bytes &config)
{
    const std::optional<media::Format> format = media::parseAudioConfig(codec, config);
    // Required for every audio codec, not just AAC.
    if (config.size() != 2)
        return fail(SetupFailed, "Error: audio config pkt length is not valid!!!\n");
    // The first accepted configuration stays in force for the whole recording; a repeated one
    // counts as an error and changes nothing.
    if (input_audio_codecpar_)
        return fail(SetupFailed, "Warning: input_audio_codecpar already parsed!\n");
    if (!format || format->channels == 0)
        return fail(SetupFailed, "Error: audio config pkt data not valid!!!\n");

    media::Owned<AVCodecParameters> parameters(avcodec_parameters_alloc());
    // Only AAC has its configuration passed on as extradata, since its decoder needs it.
    if (!parameters || (codec == media::Aac && !media::setExtradata(*parameters, config.data(), config.size())))
        return fail(SetupFailed, "Error: alloc input_audio_codecpar_ failed!!!\n");
    parameters->codec_type = AVMEDIA_TYPE_AUDIO;
    parameters->codec_id = media::toCodecId(codec);
    parameters->sample_rate = format->sampleRate;
    // An AAC packet holds 1024 samples; 0 means that the number is not fixed.
    parameters->frame_size = codec == media::Aac ? 1024 : 0;
    av_channel_layout_default(&parameters->ch_layout, format->channels);
    MUXER_LOG("Info: parse audio codecpar success: [sample_rate: %d, channels: %d, channel_layout: %lu]\n",
              format->sampleRate, format->channels, static_cast<unsigned long>(parameters->ch_layout.u.mask));

    // Both members are set together and only after the last check, so the test for a repeated
    // configuration never sees a half-parsed one.
    audioFormat = format;
    input_audio_codecpar_ = std::move(parameters);
    return NoFailure;
}

// Stores only the codec and its parameter sets. Width, height, profile and level follow in
// parseKeyFrame.
Failure InputStreams::parse_video_codecpar(uint32_t codec, const media::Bytes &parameterSets)
{
    if (input_video_codecpar_)
        return fail(SetupFailed, "Warning: input_video_codecpar already parsed!\n");
    if (!canBeWritten(codec, parameterSets))
        return fail(SetupFailed, "Error: video config pkt data not valid!!!\n");
    media::Owned<AVCodecParameters> parameters(avcodec_parameters_alloc());
    if (!parameters || !media::setExtradata(*parameters, parameterSets.data(), parameterSets.size()))
        return fail(SetupFailed, "Error: alloc input_video_codecpar_ failed!!!\n");
    parameters->codec_type = AVMEDIA_TYPE_VIDEO;
    parameters->codec_id = media::toCodecId(codec);
    input_video_codecpar_ = std::move(parameters);
    return NoFailure;
}

// Until the copy near the end nothing stored is changed, so after a damaged key frame the next one
// can be tried with the same configuration.
Failure InputStreams::parseKeyFrame(const media::Bytes &frame)
{
    if (!input_video_codecpar_)
        return fail(InvalidPacket, "Error: parse the video config pkt first!!!\n");
    // An id that belongs to no video codec stops here, before a decoder is looked for.
    if (avcodec_get_type(input_video_codecpar_->codec_id) != AVMEDIA_TYPE_VIDEO)
        return fail(InvalidPacket,
                    "Error: cannot parse the video codec id, make sure the send the correct video config pkt!!!\n");

    const media::Owned<AVCodecContext> decoder = openDecoder(*input_video_codecpar_);
    const media::Owned<AVPacket> input = media::makePacket(frame.data(), frame.size());
    const media::Owned<AVFrame> picture(av_frame_alloc());
    // Returns without a message because openDecoder has already logged the reason.
    if (!decoder)
        return InvalidPacket;
    if (!picture)
        return fail(InvalidPacket, "Error av_frame_alloc\n");
    if (!input || avcodec_send_packet(decoder.get(), input.get()) < 0)
        return fail(InvalidPacket, "Error: sending a packet for decoding\n");
    avcodec_send_packet(decoder.get(), nullptr); // a decoder that reorders frames holds this one back
    if (avcodec_receive_frame(decoder.get(), picture.get()) < 0 || picture->width <= 0)
        return fail(InvalidPacket, "Error during decoding\n");

    AVCodecParameters &parameters = *input_video_codecpar_;
    if (avcodec_parameters_from_context(&parameters, decoder.get()) < 0)
        return fail(InvalidPacket, "Error: construct AVCodecContext from parameters failed!\n");
    // Must follow the copy above, which overwrites the tag. The tag names the MP4 sample type in
    // which the parameter sets stand in the file's header.
    if (parameters.codec_id == AV_CODEC_ID_HEVC)
        parameters.codec_tag = MKTAG('h', 'v', 'c', '1');
    // A stream that states no rate gives 0 here and leaves frameRate as it was, as does a value
    // beyond 1000. A rate of 30000/1001 is rounded to 30.
    if (const double rate = av_q2d(decoder->framerate); rate >= 1 && rate <= 1000)
        frameRate = int(std::lround(rate));
    MUXER_LOG("Info: parse video codecpar success: [width: %d, height: %d, profile: %d, level: %d]\n", parameters.width,
              parameters.height, parameters.profile, parameters.level);
    MUXER_LOG("Info: parse video source: [gop_size: %d, fps: %d]\n", decoder->gop_size, frameRate);
    return NoFailure;
}

} // namespace muxing
