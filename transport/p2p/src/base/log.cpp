#include "base/log.h"

#include "base/clock.h"

#include <Secrets/Mask.h>

#include <unistd.h>

#include <cstdarg>
#include <cstdio>
#include <cstring>
#include <string_view>
#include <utility>

namespace KESHBase {

namespace {

const char *levelName(unsigned char level)
{
    static const char *const names[] = {"info", "debug", "trace", "info", "notice", "warn", "error", "fatal"};
    return level < std::size(names) ? names[level] : "info";
}

// "void a::b(int)" gives "a::b".
std::string_view qualifiedName(std::string_view signature)
{
    signature = signature.substr(0, signature.find('('));
    return signature.substr(signature.find_last_of(" *&") + 1);
}

} // namespace

KESHP2PLog &KESHP2PLog::instance()
{
    static auto *log = new KESHP2PLog; // never destroyed: static destructors still log
    return *log;
}

void KESHP2PLog::initialise()
{
    const std::lock_guard lock(lock_);
    if (std::exchange(initialised_, true))
        return;
    if (modulName_.empty()) {
        modulName_ = "WDP2P";
        version_ = "unknown";
        level_ = 0;
        fd_ = STDOUT_FILENO;
    }
    logBufferSize_ = 768;
}

void KESHP2PLog::release()
{
    std::unique_lock lock(lock_);
    const bool wasInitialised = std::exchange(initialised_, false);
    lock.unlock();
    if (wasInitialised)
        KESHP2PLogFree();
}

void KESHP2PLog::KESHP2PLogFree()
{
    const std::lock_guard lock(lock_);
    modulName_.clear();
    version_.clear();
    logBufferSize_ = 0;
}

void KESHP2PLog::setLevel(unsigned char level)
{
    if (level > 0 && level <= KESHP2P::P2P_LOG_FATAL_ERROR)
        level_ = level;
}

void KESHP2PLog::setCallback(KESHP2P::KESHP2PLogCb callback)
{
    const std::lock_guard lock(lock_);
    logCb_ = callback;
}

void KESHP2PLog::setModuleName(std::string name)
{
    const std::lock_guard lock(lock_);
    modulName_ = std::move(name);
}

void KESHP2PLog::write(unsigned char level, const char *signature, const char *format, ...)
{
    char text[1024];
    va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(text, sizeof text, format, arguments);
    va_end(arguments);
    writeLine(level, "FC=" + std::string(qualifiedName(signature)) + ";MSG=" + secrets::mask(text));
}

void KESHP2PLog::writeLine(unsigned char level, const std::string &text)
{
    const std::lock_guard lock(lock_);
    if (logBufferSize_ == 0)
        return;
    char line[1023];
    if (std::snprintf(line, sizeof line, "M=%s;V=%s;L=%s;T=%u;%.*s\n", modulName_.c_str(), version_.c_str(),
                      levelName(level), static_cast<std::uint32_t>(nowMs()), static_cast<int>(logBufferSize_ - 2),
                      text.c_str()) < 0)
        return;
    const std::size_t length = std::strlen(line);
    if (logCb_)
        logCb_(level, line, static_cast<unsigned short>(length));
    else if (fd_ > 0) [[maybe_unused]]
        const auto written = ::write(fd_, line, length);
}

} // namespace KESHBase
