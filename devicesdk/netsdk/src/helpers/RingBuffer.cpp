#include "helpers/RingBuffer.h"

#include <algorithm>
#include <cstring>

namespace netsdk {

void ring_init(RingBuffer &ring, std::uint32_t size, void *storage)
{
    ring = {static_cast<std::uint8_t *>(storage), size, 0, 0};
}

std::uint32_t ring_put(RingBuffer &ring, const void *source, std::uint32_t length)
{
    length = std::min(length, ring.size - (ring.write_count - ring.read_count));
    const std::uint32_t position = ring.write_count & (ring.size - 1);
    const std::uint32_t untilEnd = std::min(length, ring.size - position);
    if (length > 0) {
        std::memcpy(ring.data + position, source, untilEnd);
        std::memcpy(ring.data, static_cast<const std::uint8_t *>(source) + untilEnd, length - untilEnd);
    }
    ring.write_count += length;
    return length;
}

std::uint32_t ring_get(RingBuffer &ring, void *destination, std::uint32_t length)
{
    length = std::min(length, ring.write_count - ring.read_count);
    const std::uint32_t position = ring.read_count & (ring.size - 1);
    const std::uint32_t untilEnd = std::min(length, ring.size - position);
    if (destination && length > 0) {
        std::memcpy(destination, ring.data + position, untilEnd);
        std::memcpy(static_cast<std::uint8_t *>(destination) + untilEnd, ring.data, length - untilEnd);
    }
    ring.read_count += length;
    return length;
}

std::uint32_t ring_free(const RingBuffer &ring)
{
    return (ring.read_count + ring.size - ring.write_count - 1) & (ring.size - 1);
}

std::uint32_t ring_used(const RingBuffer &ring)
{
    return (ring.write_count + ring.size - ring.read_count) & (ring.size - 1);
}

} // namespace netsdk
