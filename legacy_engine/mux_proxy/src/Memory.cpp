/*
 * Allocates heap blocks framed by a header with a guard word and by a second guard behind the
 * caller's area, and asserts that both are intact when a block is freed.
 */
#include "Memory.h"

#include <cassert>
#include <cstdlib>
#include <cstring>

namespace {

constexpr uint32_t guard = 0x41414141;

struct Header
{
    uint32_t size;
    uint32_t guard;
};

} // namespace

void *MMemAlloc(void *, uint32_t size)
{
    // Computed in 64 bits, 5 becomes 8, and the topmost sizes round up to 2^32, which the header's
    // size word can't hold: those get null.
    const size_t roundedSize = (size_t(size) + 3) / 4 * 4;
    if (roundedSize > UINT32_MAX)
        return nullptr;
    const Header header{uint32_t(roundedSize), guard};
    auto *block = static_cast<uint8_t *>(std::malloc(sizeof header + roundedSize + sizeof guard));
    if (!block)
        return nullptr;
    MMemCpy(block, &header, sizeof header);
    MMemCpy(block + sizeof header + roundedSize, &guard, sizeof guard);
    return block + sizeof header;
}

void MMemFree(void *, void *block)
{
    if (!block)
        return;
    auto *area = static_cast<uint8_t *>(block);
    Header header;
    MMemCpy(&header, area - sizeof header, sizeof header);
    assert(header.guard == guard && std::memcmp(area + header.size, &guard, sizeof guard) == 0);
    std::free(area - sizeof header);
}

void MMemCpy(void *destination, const void *source, size_t size)
{
    std::memcpy(destination, source, size);
}
