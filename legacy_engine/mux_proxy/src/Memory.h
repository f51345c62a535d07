#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>

// Blocks of memory between guard words, which show when something has written past an end. The size word, a guard, the
// caller's area and a further guard follow each other.

// The size is rounded up to a multiple of 4. Null when there is no memory.
void *MMemAlloc(uint32_t size);
// Null is ignored.
void MMemFree(void *block);

struct MMemDeleter
{
    void operator()(uint8_t *block) const { MMemFree(block); }
};
using MemoryBlock = std::unique_ptr<uint8_t[], MMemDeleter>;
