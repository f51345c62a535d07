#pragma once

#include <Jorvale/VoskDenoise.h>
#include <PlatformMedia/AudioDecoder.h>
#include <PlatformMedia/AudioEncoder.h>

// Turns G.711 into AAC and suppresses its noise.
class G711Transcoder
{
public:
    // `codec` is media::G711A or media::G711U. Null when there is no encoder for this format.
    static std::unique_ptr<G711Transcoder> create(uint32_t codec, int sampleRate, int channels);

    struct Frame
    {
        media::Bytes data;
        int64_t delay; // how long before the block that completed the frame its sound begins, in ms
    };

    // The frames that the block completes.
    std::vector<Frame> transcode(const uint8_t *data, size_t size);

private:
    G711Transcoder(std::unique_ptr<media::AudioDecoder> decoder, std::unique_ptr<media::AudioEncoder> encoder);

    const std::unique_ptr<media::AudioDecoder> m_decoder;
    const std::unique_ptr<media::AudioEncoder> m_encoder;
    std::unique_ptr<vosk::VoskSpeexDenoise> m_denoiser;
    int64_t m_sampleCount = 0; // of each channel, taken so far
};
