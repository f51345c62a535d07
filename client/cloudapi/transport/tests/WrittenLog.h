#pragma once

#include <Tervain/Logger.h>

#include <spdlog/sinks/ostream_sink.h>

#include <memory>
#include <sstream>
#include <string>

// Captures what the real logger writes, at every level, for as long as this object exists.
class WrittenLog
{
public:
    WrittenLog()
    {
        BramwickInitialize("test");
        (*GetLogInstance())->sinks() = {std::make_shared<spdlog::sinks::ostream_sink_mt>(m_text)};
        (*GetLogInstance())->set_level(spdlog::level::trace);
    }
    ~WrittenLog() { GetLogInstance()->reset(); }

    std::string text() const { return m_text.str(); }

private:
    std::ostringstream m_text;
};
