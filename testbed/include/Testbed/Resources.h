#pragma once

#include <cstddef>
#include <filesystem>
#include <iterator>
#include <malloc.h>

namespace testbed {

// What this process holds, for tests that nothing is left behind.
struct Resources
{
    std::ptrdiff_t threads = count("/proc/self/task");
    std::ptrdiff_t descriptors = count("/proc/self/fd");
    std::size_t memory = mallinfo2().uordblks; // bytes

private:
    static std::ptrdiff_t count(const char *folder)
    {
        return std::distance(std::filesystem::directory_iterator(folder), {});
    }
};

} // namespace testbed
