#pragma once

#include <PlatformMedia/Ffmpeg.h>
#include <PlatformMedia/Sample.h>

#include <tuple>

namespace media {

// Decodes audio frames into interleaved 16-bit PCM of a fixed rate and channel count.
class PLATFORMMEDIA_API AudioDecoder
{
public:
    // Null when the format cannot be decoded.
    static std::unique_ptr<AudioDecoder> open(const Format &format, int sampleRate, int channels);

    // Appends to `pcm`. False for a damaged frame.
    bool decode(const uint8_t *data, size_t size, std::vector<int16_t> &pcm);
    void flush();

private:
    AudioDecoder() = default;
    bool convert(const AVFrame &frame, std::vector<int16_t> &pcm);

    int m_sampleRate = 0;
    int m_channels = 0;
    Owned<AVCodecContext> m_context;
    Owned<SwrContext> m_resampler;
    std::tuple<int, int, int> m_resamplerInput; // sample format, rate, channels
};

} // namespace media
