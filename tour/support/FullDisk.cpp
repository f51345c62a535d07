/*
 * Replaces four writing functions of the C library for the whole process. While isFull is set,
 * they fail for files below the home folder as on a full disk; otherwise they pass the call on to
 * the next definition, which dlsym finds.
 */
#include "support/FullDisk.h"

#include <atomic>
#include <cerrno>
#include <climits>
#include <cstdio>
#include <cstdlib>
#include <string>

#include <dlfcn.h>
#include <sys/uio.h>
#include <unistd.h>

namespace {

std::atomic<bool> isFull{false};

bool hasNoRoomFor(int file)
{
    if (!isFull)
        return false;
    char path[PATH_MAX];
    // The link names the file behind the descriptor. readlink adds no terminating zero, so the
    // length limits the string.
    const ssize_t length = readlink(("/proc/self/fd/" + std::to_string(file)).c_str(), path, sizeof path);
    // The slash keeps /home/ab from matching the home folder /home/a.
    const std::string home = std::getenv("HOME") + std::string("/");
    if (length <= 0 || std::string(path, std::size_t(length)).rfind(home, 0) != 0)
        return false;
    errno = ENOSPC;
    return true;
}

} // namespace

// All libraries of the program call these in place of the C library's.
#define CALL_LIBRARY(function, ...) (reinterpret_cast<decltype(&(function))>(dlsym(RTLD_NEXT, #function))(__VA_ARGS__))

extern "C" {

ssize_t write(int file, const void *bytes, size_t size)
{
    return hasNoRoomFor(file) ? -1 : CALL_LIBRARY(write, file, bytes, size);
}

ssize_t writev(int file, const iovec *pieces, int count)
{
    return hasNoRoomFor(file) ? -1 : CALL_LIBRARY(writev, file, pieces, count);
}

ssize_t pwrite64(int file, const void *bytes, size_t size, off64_t offset)
{
    return hasNoRoomFor(file) ? -1 : CALL_LIBRARY(pwrite64, file, bytes, size, offset);
}

size_t fwrite(const void *items, size_t size, size_t count, FILE *file)
{
    // fwrite returns a count of items, so failure is 0 here rather than -1.
    return hasNoRoomFor(fileno(file)) ? 0 : CALL_LIBRARY(fwrite, items, size, count, file);
}
}

namespace tour {

FullDisk::FullDisk()
{
    // One flag serves all instances: the first to be destroyed ends the effect for the others too.
    isFull = true;
}

FullDisk::~FullDisk()
{
    isFull = false;
}

} // namespace tour
