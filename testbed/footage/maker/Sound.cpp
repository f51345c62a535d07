/*
 * Synthesises a mono test signal as long as the loop and encodes it with FFmpeg into a clip of
 * timed packets. The signal is a pure function of time, so both codecs carry the same sound,
 * merely sampled at different rates.
 */
#include "Sound.h"

#include "Encoder.h"

#include <cmath>
#include <stdexcept>

namespace footage {
namespace {

// A faint hum, plus a beep of 0.1 s whenever framesPerGop frames have passed. The half sine around
// the beep starts and ends at 0, which avoids clicks. The sum stays within 0.209, so scaling it to
// 16 bits cannot overflow.
float sampleAt(double seconds)
{
    const auto tone = [&](double hertz) { return std::sin(seconds * hertz * 2 * M_PI); };
    const double sinceKeyFrame = std::fmod(seconds, double(framesPerGop) / framesPerSecond);
    const double beep = sinceKeyFrame < 0.1 ? std::sin(sinceKeyFrame / 0.1 * M_PI) * tone(880) : 0;
    return float(0.006 * tone(100) + 0.003 * tone(250) + 0.2 * beep);
}

} // namespace

Clip makeSound(AudioCodec codec)
{
    const bool isAac = codec == AudioCodec::Aac;
    // A frame lasts 64 ms for AAC and 40 ms for G.711, so the times in whole milliseconds below
    // are exact.
    const int rate = isAac ? 16000 : 8000, frameSize = isAac ? 1024 : 320;

    const AVCodec *encoder = avcodec_find_encoder_by_name(isAac ? "aac" : "pcm_alaw");
    const Owned<AVCodecContext> context(avcodec_alloc_context3(encoder));
    context->sample_rate = rate;
    context->sample_fmt = isAac ? AV_SAMPLE_FMT_FLTP : AV_SAMPLE_FMT_S16;
    context->bit_rate = isAac ? 32000 : 64000;
    av_channel_layout_default(&context->ch_layout, 1);
    if (avcodec_open2(context.get(), encoder, nullptr) < 0)
        throw std::runtime_error("the audio encoder does not open");

    Clip clip;
    clip.codec = isAac ? MKBETAG('a', 'a', 'c', ' ') : MKBETAG('7', '1', '1', 'a');
    clip.config = isAac ? "\x14\x08" : "\x15\x88";
    clip.duration = loopDuration;

    // Encoding goes on past the end of the loop, since AAC delivers its packets late.
    const Owned<AVPacket> packet(av_packet_alloc());
    const int64_t sampleCount = int64_t(rate) * loopDuration / 1000;
    for (int64_t first = 0; first < sampleCount + 4 * frameSize; first += frameSize) {
        // A new frame each round, because the encoder may still hold a reference to the last one.
        const Owned<AVFrame> frame(av_frame_alloc());
        frame->format = context->sample_fmt;
        frame->nb_samples = frameSize;
        frame->pts = first;
        av_channel_layout_default(&frame->ch_layout, 1);
        // Sizes the buffer from the format, sample count and channel layout, so these must be set
        // first.
        av_frame_get_buffer(frame.get(), 0);
        for (int i = 0; i < frameSize; ++i) {
            const float sample = sampleAt(double(first + i) / rate);
            if (isAac)
                reinterpret_cast<float *>(frame->data[0])[i] = sample;
            else
                reinterpret_cast<int16_t *>(frame->data[0])[i] = int16_t(sample * 32767);
        }
        avcodec_send_frame(context.get(), frame.get());
        while (avcodec_receive_packet(context.get(), packet.get()) == 0) {
            // Drops the lead-in that AAC puts before time 0 and whatever starts after the loop.
            if (packet->pts >= 0 && packet->pts < sampleCount)
                clip.frames.push_back({std::string(reinterpret_cast<const char *>(packet->data), packet->size),
                                       uint32_t(packet->pts * 1000 / rate), uint32_t(frameSize * 1000 / rate), false});
        }
    }
    return clip;
}

} // namespace footage
