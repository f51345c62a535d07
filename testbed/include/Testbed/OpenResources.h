#pragma once

#include <malloc.h>

#include <chrono>
#include <filesystem>
#include <iterator>
#include <thread>

// What the process holds, for tests that look for leaks. Needs no library.
namespace testbed {

inline long countEntries(const char *folder)
{
    return std::distance(std::filesystem::directory_iterator(folder), {});
}

inline long threadCount()
{
    return countEntries("/proc/self/task");
}

// A thread stays listed for a moment after its end, so this waits up to 20 seconds.
inline bool threadCountFallsTo(long count)
{
    for (int tries = 0; tries < 2000 && threadCount() > count; ++tries)
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    return threadCount() <= count;
}

inline long descriptorCount()
{
    return countEntries("/proc/self/fd");
}

// In bytes. The allocator itself keeps some hundred kilobytes.
inline long heapInUse()
{
    const auto heap = mallinfo2();
    return static_cast<long>(heap.uordblks + heap.hblkhd);
}

} // namespace testbed
