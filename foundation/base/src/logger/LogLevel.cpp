#include <Tervain/Logger.h>

void SetLogLevel(int level)
{
    if (const std::shared_ptr<spdlog::logger> logger = *GetLogInstance())
        logger->set_level(static_cast<spdlog::level::level_enum>(level));
}
