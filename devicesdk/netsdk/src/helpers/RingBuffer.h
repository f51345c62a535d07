#pragma once

#include <cstdint>

namespace netsdk {

// A ring of bytes over somebody else's storage. It neither allocates nor locks: one thread puts, another gets, and
// their owner's lock surrounds each call, together with the ring_free() or ring_used() before it.
struct RingBuffer
{
    std::uint8_t *data = nullptr;
    std::uint32_t size = 0; // a power of two
    // Since ring_init(); they wrap at 2^32, which `size` divides.
    std::uint32_t read_count = 0;
    std::uint32_t write_count = 0;
};

// Also drops everything that is queued.
void ring_init(RingBuffer &ring, std::uint32_t size, void *storage);

// Copies what fits and returns its length. Ask ring_free() first: a ring that is full to the last byte looks empty.
std::uint32_t ring_put(RingBuffer &ring, const void *source, std::uint32_t length);

// Takes what is there, up to `length`, and returns how much that was. Without a destination the bytes are skipped.
std::uint32_t ring_get(RingBuffer &ring, void *destination, std::uint32_t length);

// Room for new bytes, at most `size` - 1.
std::uint32_t ring_free(const RingBuffer &ring);
std::uint32_t ring_used(const RingBuffer &ring);

} // namespace netsdk
