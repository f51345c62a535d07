#include "helpers/CAdpcm.h"

#include <algorithm>

namespace netsdk {

namespace {

constexpr std::int32_t steps[89] = {
    7,    8,     9,     10,    11,    12,    13,    14,    16,    17,    19,    21,    23,    25,   28,
    31,   34,    37,    41,    45,    50,    55,    60,    66,    73,    80,    88,    97,    107,  118,
    130,  143,   157,   173,   190,   209,   230,   253,   279,   307,   337,   371,   408,   449,  494,
    544,  598,   658,   724,   796,   876,   963,   1060,  1166,  1282,  1411,  1552,  1707,  1878, 2066,
    2272, 2499,  2749,  3024,  3327,  3660,  4026,  4428,  4871,  5358,  5894,  6484,  7132,  7845, 8630,
    9493, 10442, 11487, 12635, 13899, 15289, 16818, 18500, 20350, 22385, 24623, 27086, 29794, 32767};
constexpr std::int32_t indexChanges[8] = {-1, -1, -1, -1, 2, 4, 6, 8};
constexpr int signBit = 8;

// Encoder and decoder follow the same prediction.
void follow(int code, std::int32_t &predicted, std::int32_t &index)
{
    const int magnitude = code & 7;
    const std::int32_t difference = steps[index] * magnitude / 4 + steps[index] / 8;
    predicted = std::clamp(code & signBit ? predicted - difference : predicted + difference, -32768, 32767);
    index = std::clamp(index + indexChanges[magnitude], 0, 88);
}

} // namespace

void CAdpcm::encode(const std::int16_t *pcm, std::size_t byteCount, std::uint8_t *codes)
{
    for (std::size_t k = 0; k < byteCount / 2; ++k) {
        const std::int32_t difference = pcm[k] - enc_predicted;
        const std::int32_t magnitude = std::min(std::abs(difference) * 4 / steps[enc_index], 7);
        const int code = difference < 0 ? magnitude | signBit : magnitude;
        follow(code, enc_predicted, enc_index);
        if (k % 2 == 0)
            codes[k / 2] = std::uint8_t(code << 4);
        else
            codes[k / 2] |= std::uint8_t(code);
    }
}

std::size_t CAdpcm::decode(const std::uint8_t *codes, std::size_t byteCount, std::int16_t *pcm)
{
    for (std::size_t k = 0; k < 2 * byteCount; ++k) {
        follow(k % 2 == 0 ? codes[k / 2] >> 4 : codes[k / 2] & 15, dec_predicted, dec_index);
        pcm[k] = std::int16_t(dec_predicted);
    }
    return 2 * byteCount;
}

void CAdpcm::reset_decoder()
{
    dec_predicted = 0;
    dec_index = 0;
}

} // namespace netsdk
