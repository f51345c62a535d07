#pragma once

#include <Tervain/Logger.h>

#include <spdlog/sinks/ostream_sink.h>

#include <memory>
#include <sstream>
#include <string>

// What the log says while it lives, the finest level included.
class WrittenLog
{
public:
    WrittenLog()
    {
        const auto sink = std::make_shared<spdlog::sinks::ostream_sink_mt>(m_text);
        *GetLogInstance() = std::make_shared<spdlog::logger>("test", sink);
        (*GetLogInstance())->set_level(spdlog::level::trace);
    }
    ~WrittenLog() { GetLogInstance()->reset(); }

    std::string text() const { return m_text.str(); }

private:
    std::ostringstream m_text;
};
