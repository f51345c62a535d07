#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>

// Blocks of memory between guard words, which show when something has written past an end. The size word, a guard, the
// caller's area and a further guard follow each other.

// The size is rounded up to a multiple of 4. Null when there is no memory. The only pool is the heap: null.
void *MMemAlloc(void *pool, uint32_t size);
// A null block is ignored.
void MMemFree(void *pool, void *block);

// The areas must not overlap.
void MMemCpy(void *destination, const void *source, size_t size);

struct MMemDeleter
{
    void operator()(uint8_t *block) const { MMemFree(nullptr, block); }
};
using MemoryBlock = std::unique_ptr<uint8_t[], MMemDeleter>;
