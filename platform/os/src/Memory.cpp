#include <PlatformOs/Memory.h>

#include <malloc.h>

namespace os {

// Unless the threshold is set, glibc raises it to the largest block freed so far. Frames and stream buffers then come
// from its per-thread arenas, which rarely shrink.
void returnLargeBlocksWhenFreed()
{
    mallopt(M_MMAP_THRESHOLD, 256 * 1024);
}

} // namespace os
