#pragma once

#include <Wendal/P2PClient.h>

#include <atomic>
#include <mutex>
#include <string>

// Writes a printf-style message; `level` is the end of a P2P_LOG_ constant. Arguments of a suppressed message are not
// evaluated.
#define P2P_LOG(level, ...) P2P_LOG_AT(KESHP2P::P2P_LOG_##level, __VA_ARGS__)
#define P2P_LOG_AT(level, ...)                                                                                         \
    do {                                                                                                               \
        if (KESHBase::KESHP2PLog::instance().passes(level))                                                            \
            KESHBase::KESHP2PLog::instance().write(level, __PRETTY_FUNCTION__, __VA_ARGS__);                           \
    } while (false)

namespace KESHBase {

// The library's one logger. Lines go to the callback, or to standard output once the log is initialised.
class KESHP2PLog
{
public:
    static KESHP2PLog &instance();

    void initialise();
    void release();
    void setLevel(unsigned char level);
    void setCallback(KESHP2P::KESHP2PLogCb callback);
    void setModuleName(std::string name);

    bool passes(unsigned char level) const { return level >= level_.load(std::memory_order_relaxed); }
    void write(unsigned char level, const char *signature, const char *format, ...)
        __attribute__((format(printf, 4, 5)));

private:
    void writeLine(unsigned char level, const std::string &text);
    void KESHP2PLogFree();

    std::atomic<unsigned char> level_{0};

    std::mutex lock_; // guards the fields below and keeps lines from interleaving
    bool initialised_ = false;
    std::string modulName_;
    std::string version_;
    std::size_t logBufferSize_ = 256; // 0 after release: nothing is written
    KESHP2P::KESHP2PLogCb logCb_ = nullptr;
    int fd_ = -1;
};

} // namespace KESHBase
