/*
 * Small helpers for logging, for C files that close themselves, for checking digits and for
 * deleting files.
 */
#pragma once

#include <Ardley/VoskLog.h>

#include <cstdio>
#include <memory>
#include <string>

#define LOG_INFO(...) ::vosk::VoskLog::instance().info(__VA_ARGS__)
#define LOG_WARNING(...) ::vosk::VoskLog::instance().warn(__VA_ARGS__)
#define LOG_ERROR(...) ::vosk::VoskLog::instance().error(__VA_ARGS__)

namespace vosk {

struct FileCloser
{
    void operator()(std::FILE *file) const { std::fclose(file); }
};
using File = std::unique_ptr<std::FILE, FileCloser>;

// Signs and spaces are refused too. The limit on digits lets callers keep a later conversion
// within range.
inline bool isDecimal(const std::string &text, std::size_t maxDigits)
{
    return !text.empty() && text.size() <= maxDigits && text.find_first_not_of("0123456789") == std::string::npos;
}

// An empty path is skipped silently. A failed removal, even of a file that does not exist, is only
// logged.
inline void removeFile(const std::string &path)
{
    if (const int result = path.empty() ? 0 : std::remove(path.c_str()))
        LOG_ERROR("Error: remove %s failed, return %d\n", path.c_str(), result);
}

} // namespace vosk
