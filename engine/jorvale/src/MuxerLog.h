#pragma once

#include <Ardley/VoskLog.h>

#define MUXER_LOG(format, ...) ::vosk::VoskLog::instance().info("[VoskMuxer] %s " format, __func__, ##__VA_ARGS__)

namespace vosk {

// Logs the entry into a function and the exit from it.
class ScopeLog
{
public:
    explicit ScopeLog(const char *function) : m_function(function)
    {
        VoskLog::instance().info("[VoskMuxer]::%s enter <<<<<<\n", m_function);
    }
    ~ScopeLog() { VoskLog::instance().info("[VoskMuxer]::%s leave >>>>>>\n", m_function); }

private:
    const char *m_function;
};

} // namespace vosk
