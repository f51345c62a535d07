#include <Tervain/Logger.h>

#include "LogFile.h"

#include <PlatformOs/Folders.h>

#include <spdlog/fmt/chrono.h>

#include <chrono>
#include <filesystem>

namespace {

// "Dorvik-20240501_1002030042.log": a new file at each start, with the millisecond at its end.
std::string fileNameOfThisStart()
{
    using namespace std::chrono;
    const auto now = system_clock::now();
    const auto millisecond = duration_cast<milliseconds>(now.time_since_epoch()).count() % 1000;
    const std::string program = std::filesystem::path(os::programFile()).filename();
    return fmt::format("{}-{:%Y%m%d_%H%M%S}{:04}.log", program, fmt::localtime(system_clock::to_time_t(now)),
                       millisecond);
}

std::shared_ptr<spdlog::logger> openLogOfThisStart()
{
    LogFile file;
    file.folder = os::userDataFolder() + "/log";
    file.name = fileNameOfThisStart();
    file.maximumSize = 15 * 1024 * 1024;
    file.pattern = "[%Y-%m-%d %H:%M:%S:%e] [thread %t] [%v]";
    return openLogFile(file);
}

} // namespace

std::shared_ptr<spdlog::logger> *GetLogInstance()
{
    // Never destroyed: other threads and static objects still log while the program ends.
    static auto *const holder = new std::shared_ptr<spdlog::logger>(openLogOfThisStart());
    return holder;
}
