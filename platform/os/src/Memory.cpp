#include <PlatformOs/Memory.h>

#include <malloc.h>

namespace os {

void returnLargeBlocksWhenFreed()
{
    // Unless this is set, glibc raises it to the largest block freed so far. Large frames and stream buffers then come
    // from its arenas, which rarely shrink. It is above the half megabyte that Qt takes and frees for many paintings:
    // with hundreds of threads, each mapping costs the GUI thread several milliseconds.
    mallopt(M_MMAP_THRESHOLD, 640 * 1024);

    // After that, arenas would shrink and grow by 128 KB at a time. Several threads share one, and all of them, the GUI
    // thread too, wait meanwhile.
    mallopt(M_TRIM_THRESHOLD, 2 * 1024 * 1024);
    mallopt(M_TOP_PAD, 256 * 1024);
}

} // namespace os
