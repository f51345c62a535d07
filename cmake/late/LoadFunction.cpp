#include <dlfcn.h>

#include <atomic>
#include <cstdint>
#include <cstdio>
#include <cstdlib>

namespace {

// One for each function, laid out in LateLibrary.inc. Texts are named by their distance, which needs no relocation.
struct Slot
{
    std::atomic<void *> target;
    int32_t library;
    int32_t name;
};

const char *textAt(const int32_t &distance)
{
    return reinterpret_cast<const char *>(&distance) + distance;
}

} // namespace

// Several threads may make the first call at once: all find the same function.
extern "C" void *loadFunction(Slot *slot)
{
    void *library = dlopen(textAt(slot->library), RTLD_LAZY);
    void *function = library ? dlsym(library, textAt(slot->name)) : nullptr;
    if (!function) {
        std::fprintf(stderr, "A library is missing or too old: %s\n", dlerror());
        std::abort();
    }
    slot->target = function;
    return function;
}
