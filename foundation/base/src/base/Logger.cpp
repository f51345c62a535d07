#include <Tervain/Logger.h>

#include "LogFile.h"

#include <Tervain/Paths.h>

#include <PlatformOs/Folders.h>

std::shared_ptr<spdlog::logger> *GetLogInstance()
{
    // Never destroyed: other threads and static objects still log while the program ends.
    static auto *const holder = new std::shared_ptr<spdlog::logger>;
    return holder;
}

void BramwickInitialize(std::string logName)
{
    const std::string program = Base::GetTargetAppName();
    LogFile file;
    file.folder = os::writableFolder() + "/log/" + program;
    file.name = (logName.empty() ? program : logName) + ".log";
    file.maximumSize = 30 * 1024 * 1024;
    file.pattern = "[%Y-%m-%d %H:%M:%S:%e] [" + program + "][thread %t] [%v]";
    *GetLogInstance() = openLogFile(file);
}
