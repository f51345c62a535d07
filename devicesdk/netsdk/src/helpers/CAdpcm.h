#pragma once

#include <cstddef>
#include <cstdint>

namespace netsdk {

// IMA ADPCM as the cameras speak it: 4 bits a sample, the first sample of a pair in the high half of its byte. The
// difference is scaled by one multiplication, which rounds otherwise than the usual sum of shifted steps, so other
// coders do not give the same samples.
//
// Each session has one. Encoder and decoder are independent of each other.
class CAdpcm
{
public:
    // Codes byteCount / 2 samples into half as many bytes, rounded up.
    void encode(const std::int16_t *pcm, std::size_t byteCount, std::uint8_t *codes);

    // Returns the number of samples, two for each byte.
    std::size_t decode(const std::uint8_t *codes, std::size_t byteCount, std::int16_t *pcm);

    // For the start of an audio stream.
    void reset_decoder();

private:
    std::int32_t enc_predicted = 0;
    std::int32_t enc_index = 0;
    std::int32_t dec_predicted = 0;
    std::int32_t dec_index = 0;
};

} // namespace netsdk
