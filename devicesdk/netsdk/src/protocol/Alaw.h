#pragma once

#include <cstdint>

namespace netsdk {

// G.711 A-law: a byte for each 16-bit sample. Both return the count, or 0 without one of the buffers.
std::uint16_t alaw_encode_buffer(const std::int16_t *samples, std::uint16_t count, std::uint8_t *bytes);
std::uint16_t alaw_decode_buffer(std::int16_t *samples, const std::uint8_t *bytes, std::uint16_t count);

} // namespace netsdk
